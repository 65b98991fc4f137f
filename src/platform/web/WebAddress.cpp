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
    const auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(parsed.get(), which, &text, 0);
        const std::unique_ptr<char, void (*)(void*)> hold(text, curl_free);
        return std::string(text ? text : "");
    };
    const std::string scheme = part(CURLUPART_SCHEME), host = part(CURLUPART_HOST), port = part(CURLUPART_PORT);
    if ((scheme != "http" && scheme != "https") || host.empty()) return {};
    return WebAddress{host, scheme + "://" + host + (port.empty() ? "" : ":" + port) + part(CURLUPART_PATH),
                      scheme == "https"};
}

std::optional<std::string> WebAddress::QueryValue(std::string_view url, std::string_view name)
{
    url = url.substr(0, url.find('#'));
    for (size_t start = url.find('?'); start != url.npos; start = url.find('&', start))
    {
        std::string_view pair = url.substr(++start);
        pair = pair.substr(0, pair.find('&'));
        if (!pair.starts_with(name) || !pair.substr(name.size()).starts_with('=')) continue;
        std::string value;
        for (std::string_view rest = pair.substr(name.size() + 1); !rest.empty(); rest.remove_prefix(1))
        {
            uint8_t byte = 0;
            if (rest[0] == '%' && rest.size() > 2 &&
                std::from_chars(&rest[1], &rest[1] + 2, byte, 16).ptr == &rest[1] + 2)
                rest.remove_prefix(2);
            else
                byte = rest[0] == '+' ? ' ' : uint8_t(rest[0]);
            value += char(byte);
        }
        return value;
    }
    return {};
}

std::string WebAddress::EscapeQuery(std::string_view value)
{
    std::string escaped;
    for (const char c : value)
        if ((c >= '0' && c <= '9') || (LowerAscii(c) >= 'a' && LowerAscii(c) <= 'z') ||
            std::string_view("-._~").find(c) != std::string_view::npos)
            escaped += c;
        else
            escaped += fmt::format("%{:02X}", uint8_t(c));
    return escaped;
}
}
