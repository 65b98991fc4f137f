#pragma once
#include "core/Namespaces.h"
#include <string>
#include <string_view>

namespace GameMain::API
{
// The addresses of the web services and the secrets that they share with the client, from assets/services.json. Each
// deployment has its own file. `Fields` lists what is read from it: see JsonRecord.h.
struct WebSettings
{
    std::string ListServer, GameServer, WikiServer, ReportServer, MarketServer; // base addresses of the requests
    std::string DigestSuffix;                                                   // see AccountDigest::CreateHash()
    std::string PassPhrase;            // of encrypted replies, see ApiDecryption
    std::string WebSite;               // for players and their friends; empty without one
    std::string AssetServer{};         // newer assets, see AssetUpdates; empty = only the program's own
    std::string LocalAccount{};        // both name and password on a local server; empty elsewhere
    std::string CharacterDeleteCode{}; // seven digits that confirm each deletion; no log shows it

    static const WebSettings& Current();   // read on demand; `--server` moves all services to another machine
    static void Use(WebSettings settings); // for tests and previews
    // `server`, such as "127.0.0.1:12000", replaces the machine in the base addresses of the requests. Throws if a
    // setting can't be read.
    static WebSettings Read(std::string_view json, std::string_view server = {});

    static void Fields(auto& self, auto&& json)
    {
        json("list", self.ListServer);
        json("game", self.GameServer);
        json("wiki", self.WikiServer);
        json("report", self.ReportServer);
        json("market", self.MarketServer);
        json("digestSuffix", self.DigestSuffix);
        json("passPhrase", self.PassPhrase);
        json.IfGiven("site", self.WebSite);
        json.IfGiven("assets", self.AssetServer);
        json.IfGiven("localAccount", self.LocalAccount);
        json.IfGiven("characterDeleteCode", self.CharacterDeleteCode);
    }
};
}
