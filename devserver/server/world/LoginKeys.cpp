#include "server/world/LoginKeys.h"
#include "machine/Random.h"
#include <cstring>

namespace DevServer
{
uint32_t LoginKeys::Create(const std::string& account, const SecurityKey& securityKey)
{
    uint32_t key = 0; // which means none, so it can't be used
    while (!key || _entries.contains(key))
        std::memcpy(&key, Platform::Random::SecureBytes(sizeof key).data(), sizeof key);
    _entries[key] = {account, securityKey};
    return key;
}

bool LoginKeys::IsValid(const std::string& account, uint32_t loginKey, const SecurityKey& securityKey) const
{
    const auto found = _entries.find(loginKey);
    return found != _entries.end() && found->second.account == account && found->second.securityKey == securityKey;
}
}
