#pragma once
#include <optional>
#include <string>

namespace Platform
{
// What may be asked for or shown to a browser: an absolute http or https address. Everything else doesn't parse.
struct WebAddress
{
    std::string host;
    std::string plain; // scheme, host and path: what a log may say. Queries carry keys of the player
    bool isSecure;

    static std::optional<WebAddress> Parse(const std::string& url);
};
}
