#include "machine/Credentials.h"
#include "log/Log.h"
#include <chrono>
#include <future>
#include <libsecret/secret.h>
#include <memory>
#include <thread>

namespace Platform
{
namespace
{
const SecretSchema Schema = {"corvane.client",
                             SECRET_SCHEMA_NONE,
                             {{"name", SECRET_SCHEMA_ATTRIBUTE_STRING}, {nullptr, {}}},
                             0,
                             {},
                             {},
                             {},
                             {},
                             {},
                             {},
                             {}};

CredentialStore& Memory()
{
    static auto& memory = *new CredentialStore;
    return memory;
}

struct Answer
{
    bool good;
    std::optional<std::string> secret;
};

template<class F> Answer Call(F call)
{
    GError* error = nullptr;
    Answer answer{true, call(&error)};
    if (error)
    {
        answer.good = false;
        g_error_free(error);
    }
    return answer;
}

// The desktop's secret service. After a failure, or if an answer takes longer than a second, it isn't used any more.
class SecretService final : public CredentialStore
{
public:
    std::optional<std::string> Get(const std::string& name) override
    {
        const Answer answer = Ask([name](GError** error) -> std::optional<std::string> {
            const std::unique_ptr<char, decltype(&secret_password_free)> found(
                secret_password_lookup_sync(&Schema, nullptr, error, "name", name.c_str(), nullptr),
                &secret_password_free);
            return found ? std::optional<std::string>(found.get()) : std::nullopt;
        });
        return answer.good ? answer.secret : CredentialStore::Get(name);
    }
    void Set(const std::string& name, const std::string& secret) override
    {
        const Answer answer = Ask([name, secret](GError** error) -> std::optional<std::string> {
            secret_password_store_sync(&Schema, SECRET_COLLECTION_DEFAULT, ("Corvane: " + name).c_str(), secret.c_str(),
                                       nullptr, error, "name", name.c_str(), nullptr);
            return {};
        });
        if (!answer.good) CredentialStore::Set(name, secret);
    }
    void Remove(const std::string& name) override
    {
        CredentialStore::Remove(name);
        Ask([name](GError** error) -> std::optional<std::string> {
            secret_password_clear_sync(&Schema, nullptr, error, "name", name.c_str(), nullptr);
            return {};
        });
    }

private:
    // Calls the service on a thread of its own, which is left behind if it is late: not all steps of a call can be
    // cancelled. If the call succeeds after all, for example when the player unlocks the desktop's keyring, that does
    // no harm.
    template<class F> Answer Ask(F call)
    {
        if (!_there) return {};
        std::packaged_task<Answer()> task([call] { return Call(call); });
        auto coming = task.get_future();
        std::thread(std::move(task)).detach();
        Answer answer{};
        if (coming.wait_for(std::chrono::seconds(1)) == std::future_status::ready) answer = coming.get();
        _there = answer.good;
        if (!_there)
            Log::Write(LogLevel::Warning,
                       "Credentials - no secret service: passwords are forgotten when the game ends");
        return answer;
    }
    bool _there = true;
};
}

CredentialStore*& Credentials::Store()
{
    static CredentialStore* store = &Memory();
    return store;
}

void Credentials::UseMemory()
{
    Memory() = {};
    Store() = &Memory();
}

void Credentials::UseMachine()
{
    static auto& service = *new SecretService;
    Store() = &service;
}

std::optional<std::string> CredentialStore::Get(const std::string& name)
{
    const auto found = _memory.find(name);
    return found == _memory.end() ? std::nullopt : std::optional(found->second);
}
void CredentialStore::Set(const std::string& name, const std::string& secret) { _memory[name] = secret; }
void CredentialStore::Remove(const std::string& name) { _memory.erase(name); }
}
