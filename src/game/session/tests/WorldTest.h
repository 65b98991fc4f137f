#pragma once
#include "app/Components.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "entities/EntityManager.h"
#include "entities/GroundItemManager.h"
#include "model/GameEventToInGame.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/GameQuest.h"
#include "model/events/LoginEvents.h"
#include "server/Server.h"
#include "server/connections/GameConnection.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "testing/GameApplication.h"
#include "ui/Widgets.h"
#include "webapi/RemoteConfig.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"

namespace GameMain::Testing
{
// The whole client with its maps, but without a screen. It can play on any development server.
struct WorldClientTest : GameApplication
{
    void StartClient()
    {
        RegisterWidgets();
        RegisterAppComponents();
        API::RemoteConfig::Create(remoteConfig);
        Start();
        Object::Create("Map")->Add<MapConfig>()->Name = "Intro"; // the first character appears only when a map is ready
        VuriZaz::Start(MainApplication::Instance(), CommonEffects::Register());
        const Ref<Object> application = MainApplication::Instance().Host();
        Object::Create("Entities", application)->Add<EntityManager>();
        Object::Create("GroundItems", application)->Add<GroundItemManager>();
        // The main screen handles both events in the same way. The second one comes after a move to another server, as
        // for a change of maps: that server asks for the character again.
        GameEventToInGame::Instance().EventMyCharacterLogin.Add(
            *this, [](int32_t, int32_t) { GamePlayer::Instance().ClearSkillData(true); });
        LoginEvents::Instance().EventOnLoading.Add(*this, [] {
            GameNetworkStream& game = GameNetworkStream::Instance();
            game.SendSelectCharacterPacket(game.GetCharacterSlot());
        });
    }
    static void Connect(const std::string& account, uint16_t gamePort, uint16_t accountPort)
    {
        GameNetworkStream::Instance().SetLoginInfo(account, account); // test accounts have their name as the password
        AccountConnector::Instance().SetLoginInfo(account, account);
        AccountConnector::Instance().Connect("127.0.0.1", gamePort, "127.0.0.1", accountPort);
    }
    // Logs in with the account's first character and waits until it has appeared.
    void EnterGame(const std::string& account, uint16_t gamePort, uint16_t accountPort)
    {
        GameNetworkStream& game = GameNetworkStream::Instance();
        Connect(account, gamePort, accountPort);
        ASSERT_TRUE(WaitForPhase(Phase_Select));
        game.SendSelectCharacterPacket(0);
        ASSERT_TRUE(WaitForPhase(Phase_Game));
        ASSERT_TRUE(FramesUntil([] { return CharacterManager::Instance().GetMainEntity() != nullptr; }));
    }
    static void LeaveGame() // and forgets all that the main screen forgets then
    {
        GameNetworkStream& game = GameNetworkStream::Instance();
        game.Disconnect();
        game.SetPhaseOffline();
        GameQuest::Instance().Clear();
        GameGuild::Instance().Clear();
        GameMessenger::Instance().Clear();
        GameOfflineShop::Instance().Clear();
        GamePlayer::Instance().ClearPlayerStatus();
        GamePlayer::Instance().ExitParty();
        GamePlayer::Instance().ForgetEntities();
        CharacterManager::Instance().DestroyAll();
        game.ClearNetworkActorManager();
    }
    static bool WaitForPhase(EnumPhaseNetwork phase)
    {
        return FramesUntil([phase] { return GameNetworkStream::Instance().GetPhase() == phase; });
    }
    static std::string CurrentMap() { return MapManager::Instance().GetMapName(); }
    static bool IsInGame()
    {
        return GameNetworkStream::Instance().GetPhase() == Phase_Game && CharacterManager::Instance().GetMainEntity();
    }

    API::RemoteConfig remoteConfig;
    Lifetime Life;
};

// The client with the character Arven, on a development server of its own.
struct WorldTest : WorldClientTest
{
    void SetUp() override
    {
        StartClient();
        ASSERT_NO_FATAL_FAILURE(EnterGame("corvane"));
    }
    void EnterGame(const std::string& account)
    {
        WorldClientTest::EnterGame(account, server.GamePort(), server.AccountPort());
    }
    DevServer::GameConnection& ServerPlayer() const // the server's side of the player's connection
    {
        return *server.Last<DevServer::GameConnection>();
    }
    void GiveItem(uint32_t id) // into the bag
    {
        ServerPlayer().inventory.Put(id);
        ASSERT_TRUE(FramesUntil([&] { return GamePlayer::Instance().IsAnyItemById(id); }));
    }
    static void UseItem(uint32_t id) // the first one in the bag
    {
        GameNetworkStream::Instance().SendItemUsePacket(GamePlayer::Instance().GetItemById(id).first);
    }

    DevServer::Server server{DevServer::World::Load("devserver/world.json")};
};
}
