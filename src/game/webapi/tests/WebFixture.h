#pragma once
#include "model/GameData.h"
#include "testing/FakeWeb.h"
#include "testing/Fakes.h"
#include "webapi/ApiDecryption.h"
#include "webapi/WebCommand.h"

namespace GameMain::API::Testing
{
using namespace Platform::Testing;

inline MallUrlParameters playerLink; // signs requests

// Replaces the application's GameData while it lives.
struct OwnGameData : GameData
{
    OwnGameData() { Create(*this); }
    ~OwnGameData()
    {
        if (previous) Create(*previous);
    }
    GameData* const previous = Instantiated() ? &Instance() : nullptr;
};

// Fake web services that answer when the test tells them to, for a player with a signed link.
struct WebTest : SceneTest
{
    WebTest()
    {
        WebSettings::Use({.ListServer = "http://list/api",
                          .GameServer = "http://game",
                          .WikiServer = "http://wiki",
                          .ReportServer = "http://report/",
                          .MarketServer = "http://market/api/",
                          .DigestSuffix = "salt",
                          .PassPhrase = "",
                          .WebSite = ""});
        ApiDecryption::Initialize("abcdefghijklmnopqrstuvwxyz12");
        playerLink = {};
        playerLink.ServerId = 3;
        playerLink.PlayerId = 77;
        playerLink.Sas = "abc";
        playerLink.EpochTime = 5;
        MallUrlParameters::Current = []() -> const MallUrlParameters* { return &playerLink; };
    }
    ~WebTest() override { MallUrlParameters::Current = NoPlayer; }

    // Runs a command, lets the service reply, and returns the finished command.
    template<class Command, class... Args> std::shared_ptr<Command> RunWithReply(const std::string& reply, Args... args)
    {
        const auto command = std::make_shared<Command>(args...);
        command->Finished.Add(*this, [](const auto&) { RecordEvent("finished"); });
        command->Run();
        http.Answer(reply);
        return command;
    }

    static inline const auto NoPlayer = MallUrlParameters::Current; // as long as no player has a link
    FakeHttp http; // records each request as an event, such as "GET:http://list/api/count"
    SteppedClock clock;
    FakeDevice device;
    Lifetime Life;
};
}
