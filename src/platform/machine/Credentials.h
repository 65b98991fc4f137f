#pragma once
#include <map>
#include <optional>
#include <string>

namespace Platform
{
// Keeps secrets as long as the process lives, never in a file.
struct CredentialStore
{
    virtual ~CredentialStore() = default;
    virtual std::optional<std::string> Get(const std::string& name);
    virtual void Set(const std::string& name, const std::string& secret);
    virtual void Remove(const std::string& name);

private:
    std::map<std::string, std::string> _secrets; // by name
};

// Passwords, by name. They are kept in the desktop's secret service after `UseMachine`, otherwise (or without a
// service) in memory only.
class Credentials
{
public:
    static std::optional<std::string> Get(const std::string& name) { return Store()->Get(name); }
    static void Set(const std::string& name, const std::string& secret) { Store()->Set(name, secret); }
    static void Remove(const std::string& name) { Store()->Remove(name); }

    static void Use(CredentialStore& store) { Store() = &store; }
    static void UseMemory();
    static void UseMachine();

private:
    static CredentialStore*& Store();
};
}
