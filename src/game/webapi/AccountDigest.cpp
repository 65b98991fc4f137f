#include "webapi/AccountDigest.h"
#include "text/Crypto.h"
#include "text/Encoding.h"
#include "webapi/WebSettings.h"

namespace GameMain::API
{
void AccountDigest::SetLogin(std::string account, std::string_view password)
{
    _hash = CreateHash(account, password, WebSettings::Current().DigestSuffix);
    _account = std::move(account);
}

std::string AccountDigest::CreateHash(std::string_view account, std::string_view password, std::string_view suffix)
{
    std::string ascii;
    for (const std::string_view part : {account, password, suffix})
        for (const char32_t letter : ToCodePoints(part))
            ascii += letter < 128 ? char(letter) : '?'; // as the servers do
    return Upper(Hex(Md5(BytesOf(ascii))));
}
}
