#pragma once
#include "app/Components.h"
#include "entities/CharacterManager.h"
#include "entities/EntityManager.h"
#include "entities/GroundItemManager.h"
#include "model/GameEventToInGame.h"
#include "model/GamePlayer.h"
#include "model/events/LoginEvents.h"
#include "server/GameVisitor.h"
#include "server/Server.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "testing/GameApplication.h"
#include "ui/Widgets.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"

namespace GameMain::Testing
{
// The whole client in the world of the development server, without a screen: with its maps, and with everybody who is there.
struct PlaysInWorld : GameApplication
{
    void SetUp() override
    {
        RegisterWidgets();
        RegisterAppComponents();
        Start();
        Object::Create("Map")->Add<MapConfig>()->Name = "Intro"; // the first character comes when a map is ready
        const Ref<Object> application = MainApplication::Instance().Host();
        Object::Create("Entities", application)->Add<EntityManager>();
        Object::Create("GroundItems", application)->Add<GroundItemManager>();
        // As the main screen does
        GameEventToInGame::Instance().EventMyCharacterLogin.Add(*this, [](int32_t, int32_t) { GamePlayer::Instance().ClearSkillData(true); });
        LoginEvents::Instance().EventOnLoading.Add(*this, [] {
            GameNetworkStream& game = GameNetworkStream::Instance();
            game.SendSelectCharacterPacket(game.GetCharacterSlot());
        });
        ASSERT_NO_FATAL_FAILURE(Enter("corvane"));
    }
    // Until the player's character stands there.
    void Enter(const std::string& account)
    {
        GameNetworkStream& game = GameNetworkStream::Instance();
        game.SetLoginInfo(account, account);
        AccountConnector::Instance().SetLoginInfo(account, account);
        AccountConnector::Instance().Connect("127.0.0.1", server.GamePort(), "127.0.0.1", server.AccountPort());
        ASSERT_TRUE(Reaches(Phase_Select));
        game.SendSelectCharacterPacket(0);
        ASSERT_TRUE(Reaches(Phase_Game));
        ASSERT_TRUE(FramesUntil([] { return CharacterManager::Instance().GetMainEntity() != nullptr; }));
    }
    static bool Reaches(EnumPhaseNetwork phase)
    {
        return FramesUntil([phase] { return GameNetworkStream::Instance().GetPhase() == phase; });
    }
    DevServer::GameVisitor& Visitor() const { return *server.Last<DevServer::GameVisitor>(); }

    static std::string Map() { return MapManager::Instance().GetMapName(); }
    static bool IsThere() { return GameNetworkStream::Instance().GetPhase() == Phase_Game && CharacterManager::Instance().GetMainEntity(); }

    DevServer::Server server{DevServer::World::Load("devserver/world.json")};
    Lifetime Life;
};
}
