#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace Platform
{
// What may be asked for or shown to a browser: an absolute http or https address. Everything else doesn't parse.
struct WebAddress
{
    std::string host;
    std::string plain; // scheme, host and path: what a log may say. Queries carry keys of the player
    bool isSecure;

    static std::optional<WebAddress> Parse(const std::string& url);

    // The first parameter of that name in the query, decoded. None if it is missing.
    static std::optional<std::string> QueryValue(std::string_view url, std::string_view name);
    static std::string EscapeQuery(std::string_view value); // all but letters, digits and -._~
};
}
