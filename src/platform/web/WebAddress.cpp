#include "web/WebAddress.h"
#include "text/Encoding.h"
#include <algorithm>
#include <charconv>
#include <curl/curl.h>
#include <fmt/format.h>
#include <memory>

namespace Platform
{
std::optional<WebAddress> WebAddress::Parse(const std::string& url)
{
    // Programs read these characters differently, and may then see another host.
    if (std::ranges::any_of(url, [](unsigned char c) { return c <= ' ' || c == 127 || c == '\\'; })) return {};
    const std::unique_ptr<CURLU, void (*)(CURLU*)> parsed(curl_url(), curl_url_cleanup);
    if (curl_url_set(parsed.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME)) return {};
    const auto getPart = [&](CURLUPart part) {
        char* text = nullptr;
        curl_url_get(parsed.get(), part, &text, 0);
        const std::unique_ptr<char, void (*)(void*)> owner(text, curl_free);
        return std::string(text ? text : "");
    };
    const std::string scheme = getPart(CURLUPART_SCHEME), host = getPart(CURLUPART_HOST);
    if ((scheme != "http" && scheme != "https") || host.empty()) return {};
    const std::string port = getPart(CURLUPART_PORT); // empty unless the address contains one
    return WebAddress{.host = host,
                      .withoutQuery =
                          scheme + "://" + host + (port.empty() ? "" : ":" + port) + getPart(CURLUPART_PATH),
                      .isSecure = scheme == "https"};
}

// Decodes "a%20b" and "a+b" to "a b". A malformed escape stays as it is.
static std::string DecodeQuery(std::string_view text)
{
    std::string decoded;
    while (!text.empty())
    {
        uint8_t byte = 0;
        const bool isEscape =
            text[0] == '%' && text.size() > 2 && std::from_chars(&text[1], &text[1] + 2, byte, 16).ptr == &text[1] + 2;
        if (!isEscape) byte = text[0] == '+' ? ' ' : uint8_t(text[0]);
        decoded += char(byte);
        text.remove_prefix(isEscape ? 3 : 1);
    }
    return decoded;
}

std::optional<std::string> WebAddress::QueryValue(std::string_view url, std::string_view name)
{
    url = url.substr(0, url.find('#'));
    for (size_t start = url.find('?'); start != url.npos; start = url.find('&', start))
    {
        std::string_view pair = url.substr(++start);
        pair = pair.substr(0, pair.find('&'));
        if (pair.starts_with(name) && pair.substr(name.size()).starts_with('='))
            return DecodeQuery(pair.substr(name.size() + 1));
    }
    return {};
}

std::string WebAddress::EscapeQuery(std::string_view value)
{
    std::string escaped;
    for (const char c : value)
    {
        const bool isDigit = c >= '0' && c <= '9', isLetter = LowerAscii(c) >= 'a' && LowerAscii(c) <= 'z';
        if (isDigit || isLetter || std::string_view("-._~").find(c) != std::string_view::npos)
            escaped += c;
        else
            escaped += fmt::format("%{:02X}", uint8_t(c));
    }
    return escaped;
}
}
