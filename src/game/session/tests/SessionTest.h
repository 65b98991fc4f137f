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

// The connections to the account and the game server with all that they need: a player, an empty world, and handlers
// that record the most important events.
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

        RecordOn(screens.EventOnConnectFailure, "account-failure");
        RecordOn(screens.EventOnExit, "exit");
        RecordOn(screens.EventOnLoginSuccess, "success");
        RecordOn(screens.EventOnHandShake, "handshake");
        RecordOn(screens.EventOnLoginStart, "login");
        RecordOn(screens.EventOnCharacterSelect, "characters");
        RecordOn(screens.EventOnEmpireSelect, "empires");
        RecordOn(model.EventConnectFailure, "game-failure");
        screens.EventOnLoginFailure.Add(
            *this, [](const std::string& code, bool, const std::string&, uint32_t) { RecordEvent(code); });
        model.EventDisconnect.Add(*this, [](bool isRemote, bool) { RecordEvent(isRemote ? "lost" : "left"); });
    }
    ~SessionTest() override { TakeEvents(); }

    void Login(const std::string& name, const std::string& password, uint16_t gamePort, uint16_t accountPort)
    {
        game.SetLoginInfo(name, password);
        account.SetLoginInfo(name, password);
        account.Connect("127.0.0.1", gamePort, "127.0.0.1", accountPort);
    }
    bool WaitForPhase(EnumPhaseNetwork phase)
    {
        return FramesUntil([&] { return game.GetPhase() == phase; });
    }
    std::string WaitForEvent(std::string_view name) // returns all events recorded until then
    {
        FramesUntil([&] { return recordedEvents.find(name) != std::string::npos; });
        return TakeEvents();
    }
    // Records each raised event with its arguments, such as "party:7:Ilveth".
    template<class... Args> void RecordOn(Delegate<Args...>& event, const char* name)
    {
        event.Add(*this, [name](const Args&... arguments) {
            std::string text = name;
            ((text += fmt::format(":{}", arguments)), ...);
            RecordEvent(text);
        });
    }
    // Passes the packet to the game session as if it had arrived. The next update handles it.
    template<class Packet> void QueuePacket(Packet packet, uint8_t header = Packet::Header)
    {
        auto arrived = std::make_unique<TypedIncomingPacket<Packet>>(header);
        arrived->record = std::move(packet);
        game.ProcessPacket(std::move(arrived));
    }
    // Lets the game session handle the packet, and returns the recorded events.
    template<class Packet> std::string Receive(Packet packet)
    {
        QueuePacket(std::move(packet));
        game.Update();
        return TakeEvents();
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
