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
// Each secret has one attribute, its name.
const SecretSchema Schema = [] {
    SecretSchema schema{};
    schema.name = "corvane.client";
    schema.flags = SECRET_SCHEMA_NONE;
    schema.attributes[0] = {"name", SECRET_SCHEMA_ATTRIBUTE_STRING};
    return schema;
}();

CredentialStore& Memory()
{
    static auto& memory = *new CredentialStore; // never freed, as other statics may still use it at exit
    return memory;
}

struct ServiceReply
{
    bool succeeded = false;
    std::optional<std::string> secret{};
};

template<class F> ServiceReply CallService(F call)
{
    GError* error = nullptr;
    std::optional<std::string> secret = call(&error);
    if (!error) return {.succeeded = true, .secret = std::move(secret)};
    g_error_free(error);
    return {};
}

// The desktop's secret service. After a failure, or if an answer takes longer than a second, it isn't used any more:
// the secrets are kept in memory instead.
class SecretService final : public CredentialStore
{
public:
    std::optional<std::string> Get(const std::string& name) override
    {
        const ServiceReply reply = CallInTime([name](GError** error) -> std::optional<std::string> {
            const std::unique_ptr<char, decltype(&secret_password_free)> found(
                secret_password_lookup_sync(&Schema, nullptr, error, "name", name.c_str(), nullptr),
                &secret_password_free);
            return found ? std::optional<std::string>(found.get()) : std::nullopt;
        });
        return reply.succeeded ? reply.secret : CredentialStore::Get(name);
    }
    void Set(const std::string& name, const std::string& secret) override
    {
        const ServiceReply reply = CallInTime([name, secret](GError** error) -> std::optional<std::string> {
            secret_password_store_sync(&Schema, SECRET_COLLECTION_DEFAULT, ("Corvane: " + name).c_str(), secret.c_str(),
                                       nullptr, error, "name", name.c_str(), nullptr);
            return {};
        });
        if (!reply.succeeded) CredentialStore::Set(name, secret);
    }
    void Remove(const std::string& name) override
    {
        CredentialStore::Remove(name);
        CallInTime([name](GError** error) -> std::optional<std::string> {
            secret_password_clear_sync(&Schema, nullptr, error, "name", name.c_str(), nullptr);
            return {};
        });
    }

private:
    // Calls the service on a thread of its own, which is left behind if it is late: not all steps of a call can be
    // cancelled. If the call succeeds after all, for example when the player unlocks the desktop's keyring, that does
    // no harm.
    template<class F> ServiceReply CallInTime(F call)
    {
        constexpr std::chrono::seconds MaxWait(1);
        if (!_isAvailable) return {};
        std::packaged_task<ServiceReply()> task([call] { return CallService(call); });
        auto future = task.get_future();
        std::thread(std::move(task)).detach();
        ServiceReply reply;
        if (future.wait_for(MaxWait) == std::future_status::ready) reply = future.get();
        _isAvailable = reply.succeeded;
        if (!_isAvailable)
            Log::Write(LogLevel::Warning,
                       "Credentials - no secret service: passwords are forgotten when the game ends");
        return reply;
    }
    bool _isAvailable = true;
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
    const auto found = _secrets.find(name);
    return found == _secrets.end() ? std::nullopt : std::optional(found->second);
}
void CredentialStore::Set(const std::string& name, const std::string& secret) { _secrets[name] = secret; }
void CredentialStore::Remove(const std::string& name) { _secrets.erase(name); }
}
