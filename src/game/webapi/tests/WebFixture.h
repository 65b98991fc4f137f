#pragma once
#include "model/GameData.h"
#include "testing/FakeWeb.h"
#include "testing/Fakes.h"
#include "webapi/ApiDecryption.h"
#include "webapi/WebCommand.h"

namespace GameMain::API::Testing
{
using namespace Platform::Testing;

inline MallUrlParameters player;

// Replaces the application's GameData while it lives.
struct OwnGameData : GameData
{
    OwnGameData() { Create(*this); }
    ~OwnGameData()
    {
        if (before) Create(*before);
    }
    GameData* const before = Instantiated() ? &Instance() : nullptr;
};

// Fake web services that answer when the test tells them to, for a player with a signed link.
struct WebTest : SceneTest
{
    WebTest()
    {
        WebSettings::Use(
            {"http://list/api", "http://game", "http://wiki", "http://report/", "http://market/api/", "salt", "", ""});
        ApiDecryption::Initialize("abcdefghijklmnopqrstuvwxyz12");
        player = {};
        player.ServerId = 3;
        player.PlayerId = 77;
        player.Sas = "abc";
        player.EpochTime = 5;
        MallUrlParameters::Current = []() -> const MallUrlParameters* { return &player; };
    }
    ~WebTest() override { MallUrlParameters::Current = NoPlayer; }

    // Runs a command, answers it with `reply`, and returns the command.
    template<class Command, class... Args> std::shared_ptr<Command> Ask(const std::string& reply, Args... args)
    {
        const auto command = std::make_shared<Command>(args...);
        command->Finished.Add(*this, [](const auto&) { RecordEvent("finished"); });
        command->Run();
        http.Answer(reply);
        return command;
    }

    static inline const auto NoPlayer = MallUrlParameters::Current;
    FakeHttp http;
    SteppedClock clock;
    FakeDevice device;
    Lifetime Life;
};
}
