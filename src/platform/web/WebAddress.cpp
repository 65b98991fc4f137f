#include "web/WebAddress.h"
#include <algorithm>
#include <curl/curl.h>
#include <memory>

namespace Platform
{
std::optional<WebAddress> WebAddress::Parse(const std::string& url)
{
    // Programs disagree about these, and with them about the host.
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
    return WebAddress{host, scheme + "://" + host + (port.empty() ? "" : ":" + port) + part(CURLUPART_PATH), scheme == "https"};
}
}
