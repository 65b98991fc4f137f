#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <string>

namespace DevServer
{
// Keys with which players who have logged in at the account server enter the game servers.
class LoginKeys
{
public:
    using SecurityKey = std::array<uint32_t, 4>; // chosen by the client; both logins have to send the same

    uint32_t Create(const std::string& account, const SecurityKey& securityKey);
    bool IsValid(const std::string& account, uint32_t loginKey, const SecurityKey& securityKey) const;

private:
    struct Entry
    {
        std::string account;
        SecurityKey securityKey;
    };
    std::map<uint32_t, Entry> _entries; // by login key
};
}
