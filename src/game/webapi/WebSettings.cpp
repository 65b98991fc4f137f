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
void MoveTo(std::string_view server, std::string& address)
{
    const size_t path = address.find('/', address.find("://") + 3);
    address = (server.find("://") == server.npos ? "http://" : "") + std::string(server) +
              (path == address.npos ? "" : address.substr(path));
}
}

WebSettings WebSettings::Read(std::string_view json, std::string_view server)
{
    std::string error;
    const auto file = Json::Parse(json, &error);
    if (!file) throw std::runtime_error(error);
    WebSettings read;
    Fields(read, JsonRecord(*file));
    if (!read.MarketServer.ends_with('/')) read.MarketServer += '/'; // addresses of further pages begin with it
    if (!server.empty())
        for (std::string* address :
             {&read.ListServer, &read.GameServer, &read.WikiServer, &read.ReportServer, &read.MarketServer})
            MoveTo(server, *address);
    if (!server.empty() && server.find("127.0.0.1") == server.npos)
        read.LocalAccount.clear(); // other servers have other accounts
    return read;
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
