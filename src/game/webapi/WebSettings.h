#pragma once
#include "core/Names.h"
#include <string>
#include <string_view>

namespace GameMain::API
{
// Where the web services are and what they share with us: assets/services.json, which each deployment replaces.
struct WebSettings
{
    std::string ListServer, GameServer, WikiServer, ReportServer, MarketServer; // addresses that the paths of requests continue
    std::string DigestSuffix;                                                   // of the account digest
    std::string PassPhrase;                                                     // of encrypted replies
    std::string WebSite;                                                        // for players and their friends; empty without one
    std::string AssetServer{};                                                  // newer assets, see AssetUpdates; empty: those of the program
    std::string LocalAccount{};                                                 // name and password on a server of one's own; empty elsewhere
    std::string CharacterDeleteCode{};                                          // seven digits that confirm each deletion; no log shows it

    static const WebSettings& Current(); // read when first asked for; `--server` puts all services on another machine
    static void Use(WebSettings settings);
    static WebSettings Read(std::string_view json, std::string_view server = {}); // throws with what is wrong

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
