#include "web/CloudConfig.h"
#include "log/Log.h"
#include "machine/Files.h"
#include "machine/Folders.h"
#include "runtime/MainQueue.h"
#include "text/Json.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
std::string path, given;
std::optional<Json> values;
bool signedIn = false;

std::string PathFor(std::string_view environment)
{
    return fmt::format("{}/cloud-{}.json", Folders::Settings(), environment);
}

// Runs `work` in the next main queue, when a real service could answer at the earliest.
template<class F> auto Later(F work)
{
    using Result = decltype(work());
    TaskSource<Result> source;
    auto task = source.Task();
    MainQueue::Post([work, source = std::move(source)]() mutable {
        if constexpr (std::is_void_v<Result>)
        {
            work();
            source.Set();
        }
        else
            source.Set(work());
    });
    return task;
}

template<class T> const T* Find(std::string_view key)
{
    const Json* value = values ? values->Find(key) : nullptr;
    return value ? value->As<T>() : nullptr;
}
template<class T> T Or(const T* value, T otherwise) { return value ? *value : otherwise; }
}

void CloudConfig::Use(std::string json) { given = std::move(json); }
bool CloudConfig::Reachable() { return !given.empty() || Files::Exists(path.empty() ? PathFor("production") : path); }

Task<> CloudConfig::Init(std::string environment)
{
    path = PathFor(environment);
    values.reset();
    return Later([] {});
}

Task<> CloudConfig::SignIn()
{
    return Later([] { signedIn = true; });
}

bool CloudConfig::SignedIn() { return signedIn; }

Task<ConfigOrigin> CloudConfig::Read()
{
    return Later([] {
        std::string error;
        const auto text = given.empty() ? Files::Read(path) : given;
        auto read = text ? Json::Parse(*text, &error) : std::nullopt;
        if (read && !read->As<Json::Object>()) error = "No object";
        if (!error.empty())
            Log::Write(LogLevel::Error, fmt::format("CloudConfig.Fetch({}) - {}", path, error));
        else if (read)
        {
            values = std::move(read);
            return ConfigOrigin::Remote;
        }
        return values ? ConfigOrigin::Cached : ConfigOrigin::Default;
    });
}

bool CloudConfig::Get(std::string_view key, bool otherwise) { return Or(Find<bool>(key), otherwise); }
int32_t CloudConfig::Get(std::string_view key, int32_t otherwise) { return Or(Find<int32_t>(key), otherwise); }
std::string CloudConfig::Get(std::string_view key, std::string otherwise)
{
    return Or(Find<std::string>(key), std::move(otherwise));
}
float CloudConfig::Get(std::string_view key, float otherwise)
{
    if (const auto* whole = Find<int32_t>(key)) return float(*whole);
    return float(Or(Find<double>(key), double(otherwise)));
}

std::string CloudConfig::GetJson(std::string_view key, std::string otherwise)
{
    const Json* value = values ? values->Find(key) : nullptr;
    return value ? value->Write() : otherwise;
}
}
