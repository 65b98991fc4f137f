#pragma once
#include "core/Namespaces.h"
#include <string>
#include <string_view>

namespace GameMain::API
{
// Proves the account to the report and market servers. The session sets the login; only a digest of the password is
// kept.
class AccountDigest
{
public:
    static void SetLogin(std::string account, std::string_view password);
    static const std::string& Account() { return _account; }
    static const std::string& Hash() { return _hash; }
    static std::string CreateHash(std::string_view account, std::string_view password, std::string_view suffix);

private:
    static inline std::string _account, _hash;
};
}
