#include "webapi/WebSettings.h"
#include "assets/OwnFile.h"
#include "core/Log.h"
#include "machine/Options.h"
#include "webapi/JsonRecord.h"

namespace GameMain::API
{
namespace
{
std::optional<WebSettings> current;

// Replaces everything before the path by `server`, such as "127.0.0.1:12000" or "https://test.corvane.example".
void ReplaceServer(std::string_view server, std::string& address)
{
    constexpr std::string_view SchemeEnd = "://";
    const size_t path = address.find('/', address.find(SchemeEnd) + SchemeEnd.size());
    const bool hasScheme = server.find(SchemeEnd) != server.npos;
    address = (hasScheme ? "" : "http://") + std::string(server) + (path == address.npos ? "" : address.substr(path));
}
}

WebSettings WebSettings::Read(std::string_view json, std::string_view server)
{
    std::string error;
    const auto file = Json::Parse(json, &error);
    if (!file) throw std::runtime_error(error);
    WebSettings settings;
    Fields(settings, JsonRecord(*file));
    if (!settings.MarketServer.ends_with('/')) settings.MarketServer += '/'; // addresses of further pages begin with it
    if (!server.empty())
        for (std::string* address : {&settings.ListServer, &settings.GameServer, &settings.WikiServer,
                                     &settings.ReportServer, &settings.MarketServer})
            ReplaceServer(server, *address);
    if (!server.empty() && server.find("127.0.0.1") == server.npos)
        settings.LocalAccount.clear(); // other servers have other accounts
    return settings;
}

const WebSettings& WebSettings::Current()
{
    if (current) return *current;
    const auto file = LoadOwnFile("services.json");
    try
    {
        return current.emplace(Read(file ? *file : "{}", Options::Given.server));
    }
    catch (const std::exception& fault)
    {
        Log::Error("WebSettings.Current - services.json: {}", fault.what());
        return current.emplace();
    }
}

void WebSettings::Use(WebSettings settings) { current = std::move(settings); }
}
