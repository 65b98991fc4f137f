#pragma once
#include "core/Namespaces.h"
#include <string>
#include <string_view>

namespace GameMain::API
{
// Proves to the report and market servers which account the player has: requests contain the account's name and a
// digest of name and password. The session sets the login; the password itself isn't kept.
class AccountDigest
{
public:
    static void SetLogin(std::string account, std::string_view password);
    static const std::string& Account() { return _account; }
    static const std::string& Hash() { return _hash; }
    // The MD5 hash of all three texts, in upper case. `suffix` is a secret that the servers share.
    static std::string CreateHash(std::string_view account, std::string_view password, std::string_view suffix);

private:
    static inline std::string _account, _hash;
};
}
