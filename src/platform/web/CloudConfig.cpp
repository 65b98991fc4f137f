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
std::string path;           // of the environment's file; empty before Init()
std::string givenJson;      // used instead of the file; empty = none
std::optional<Json> values; // an object; none before the first successful Fetch()
bool signedIn = false;

std::string PathFor(std::string_view environment)
{
    return fmt::format("{}/cloud-{}.json", Folders::Settings(), environment);
}

// Runs `work` in the next main queue, when a real service could answer at the earliest.
template<class F> auto RunLater(F work)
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

const Json* FindValue(std::string_view key) { return values ? values->Find(key) : nullptr; }

template<class T> T GetValue(std::string_view key, T byDefault)
{
    const Json* value = FindValue(key);
    const T* typed = value ? value->As<T>() : nullptr;
    return typed ? *typed : byDefault;
}
}

void CloudConfig::Use(std::string json) { givenJson = std::move(json); }
bool CloudConfig::Reachable()
{
    return !givenJson.empty() || Files::Exists(path.empty() ? PathFor("production") : path);
}

Task<> CloudConfig::Init(std::string environment)
{
    path = PathFor(environment);
    values.reset();
    return RunLater([] {});
}

Task<> CloudConfig::SignIn()
{
    return RunLater([] { signedIn = true; });
}

bool CloudConfig::SignedIn() { return signedIn; }

Task<ConfigOrigin> CloudConfig::Read()
{
    return RunLater([] {
        std::string error;
        const auto text = givenJson.empty() ? Files::Read(path) : givenJson;
        auto json = text ? Json::Parse(*text, &error) : std::nullopt;
        if (json && !json->As<Json::Object>()) error = "No object";
        if (!error.empty())
            Log::Write(LogLevel::Error, fmt::format("CloudConfig.Fetch({}) - {}", path, error));
        else if (json)
        {
            values = std::move(json);
            return ConfigOrigin::Remote;
        }
        return values ? ConfigOrigin::Cached : ConfigOrigin::Default;
    });
}

bool CloudConfig::Get(std::string_view key, bool byDefault) { return GetValue(key, byDefault); }
int32_t CloudConfig::Get(std::string_view key, int32_t byDefault) { return GetValue(key, byDefault); }
std::string CloudConfig::Get(std::string_view key, std::string byDefault)
{
    return GetValue(key, std::move(byDefault));
}
float CloudConfig::Get(std::string_view key, float byDefault)
{
    const Json* value = FindValue(key);
    const int32_t* whole = value ? value->As<int32_t>() : nullptr; // "2" instead of "2.0"
    return whole ? float(*whole) : float(GetValue(key, double(byDefault)));
}

std::string CloudConfig::GetJson(std::string_view key, std::string byDefault)
{
    const Json* value = FindValue(key);
    return value ? value->Write() : byDefault;
}
}
