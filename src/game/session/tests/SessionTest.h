#pragma once
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/GamePlayer.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "testing/FakeWorld.h"
#include "testing/Fakes.h"
#include "testing/Script.h"

namespace GameMain::Testing
{
using namespace Platform::Testing;

// Account and game connection with all that they need: a player, an empty world, and a screen that records its events.
struct SessionTest : testing::Test
{
    SessionTest()
    {
        GameEventUIToUI::Create(screens);
        GameEventToUI::Create(model);
        AccountConnector::Create(account);
        GameNetworkStream::Create(game);
        Timer::Create(timer);
        GamePlayer::Create(player);
        Frame::OnPhase(Phase::Presentation, 0, *this, [this] { game.Update(); });

        const auto say = [this](const Delegate<>& event, const char* what) {
            const_cast<Delegate<>&>(event).Add(*this, [what] { Say(what); });
        };
        say(screens.EventOnConnectFailure, "account-failure");
        say(screens.EventOnExit, "exit");
        say(screens.EventOnLoginSuccess, "success");
        say(screens.EventOnHandShake, "handshake");
        say(screens.EventOnLoginStart, "login");
        say(screens.EventOnCharacterSelect, "characters");
        say(screens.EventOnEmpireSelect, "empires");
        say(model.EventConnectFailure, "game-failure");
        screens.EventOnLoginFailure.Add(*this,
                                        [](const std::string& code, bool, const std::string&, uint32_t) { Say(code); });
        model.EventDisconnect.Add(*this, [](bool isRemote, bool) { Say(isRemote ? "lost" : "left"); });
    }
    ~SessionTest() override { Seen(); }

    void Login(const std::string& name, const std::string& password, uint16_t gamePort, uint16_t accountPort)
    {
        game.SetLoginInfo(name, password);
        account.SetLoginInfo(name, password);
        account.Connect("127.0.0.1", gamePort, "127.0.0.1", accountPort);
    }
    bool Reaches(EnumPhaseNetwork phase)
    {
        return FramesUntil([&] { return game.GetPhase() == phase; });
    }
    std::string Hears(std::string_view word) // waits for the word, and returns all that was heard until then
    {
        FramesUntil([&] { return seen.find(word) != std::string::npos; });
        return Seen();
    }
    // Records the event as the word and its payload, such as "party:7:Ilveth".
    template<class... Args> void SayAt(Delegate<Args...>& event, const char* word)
    {
        event.Add(*this, [word](const Args&... payload) {
            std::string all = word;
            ((all += fmt::format(":{}", payload)), ...);
            Say(all);
        });
    }
    template<class Record> void Arrives(Record record, uint8_t header = Record::Header)
    {
        auto packet = std::make_unique<ArrivedPacket<Record>>(header);
        packet->record = std::move(record);
        game.ProcessPacket(std::move(packet));
    }
    template<class Record> std::string After(Record record) // handles the packet, and returns what is heard
    {
        Arrives(std::move(record));
        game.Update();
        return Seen();
    }

    CapturedLog log;
    GameEventUIToUI screens;
    GameEventToUI model;
    Timer timer;
    FakeCharacters world;
    GamePlayer player;
    AccountConnector account;
    GameNetworkStream game;
    Lifetime Life;
};
}
