#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace Platform
{
// An absolute http or https address, which may be requested or shown in a browser. Everything else doesn't parse.
struct WebAddress
{
    std::string host;
    std::string withoutQuery; // scheme, host and path, for logs: queries contain keys of the player
    bool isSecure;

    static std::optional<WebAddress> Parse(const std::string& url); // none if it isn't absolute, http or https

    // Returns the first parameter of that name in the query, decoded; none if it is missing.
    static std::optional<std::string> QueryValue(std::string_view url, std::string_view name);
    static std::string EscapeQuery(std::string_view value); // escapes all but letters, digits and -._~
};
}
