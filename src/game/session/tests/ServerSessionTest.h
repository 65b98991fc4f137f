#pragma once
#include "SessionTest.h"
#include "app/Managers.h"
#include "assets/Assets.h"
#include "data/Tables.h"
#include "locale/LocalizationManager.h"
#include "model/GameData.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "net/packets/CGLogin.h"
#include "server/Server.h"
#include "tables/TableDatabase.h"
#include "testing/FakeWorld.h"
#include "testing/TestWorld.h"

namespace GameMain::Testing
{
// The session of the character Arven (account "corvane") with a development server. Tables and models are the real
// ones, the world is a fake. Tests send requests, wait for the replies and check the models. Arven begins with the gold
// and items under "start" in devserver/testing/test-world.json, such as 50 red potions (27001) in cell 0.
struct ServerSessionTest : SessionTest
{
    ServerSessionTest()
    {
        GameGuild::Create(guild);
        GameMessenger::Create(messenger);
        GameData::Create(data);
        EXPECT_TRUE(Assets::Init());
        MetaData::RegisterTables();
        const auto tables = Assets::LoadNow<std::string>(MetaData::DatabaseAddress);
        EXPECT_EQ(TableDatabase::Load(*tables), std::nullopt);
        LocalizationManager::Create(texts.emplace());
        Managers::Create(); // all others
        RecordOn(model.EventReceiveInfoMessage, "info");
    }
    ~ServerSessionTest() override
    {
        Managers::Release();
        TableDatabase::Unload();
    }
    void SetUp() override
    {
        server.GameWorld.Populate();
        for (const auto& [vid, entity] : server.GameWorld.entities)
            if (entity->ai) entity->ai->range = 0; // they stand still, so that no movement packets mix with the replies
        Login("corvane", "corvane", server.GamePort(), server.AccountPort());
        ASSERT_TRUE(WaitForPhase(Phase_Select));
        game.Send(PacketCGPlayerSelect{0});
        ASSERT_TRUE(WaitForPhase(Phase_Loading));
        connection = server.Last<DevServer::GameConnection>();
        hero.VID = connection->CurrentCharacter()->Vid();
        hero.AnswerCanAct = true;
        world.Add(hero);
        world.Main = hero;
        game.SetMainActorVID(hero.VID);
        player.SetName(connection->CurrentCharacter()->info.Name);
        game.StartGame();
        ASSERT_TRUE(WaitForPhase(Phase_Game));
        WaitForReplies();
        log.Take();
    }
    void TearDown() override { EXPECT_THAT(log.Take(), testing::IsEmpty()); }

    // Waits until the server has replied to all earlier requests, and returns the events recorded meanwhile.
    std::string WaitForReplies()
    {
        TakeEvents();
        for (int i = 0; i < 2; ++i) // the first pong follows the requests, the second one the replies to them
            DevServer::Testing::WaitForPong(*connection);
        return TakeEvents();
    }

    uint32_t NpcVid(uint32_t race) const { return server.GameWorld.FindNpc(race)->Vid(); }

    FakeMap map;
    FakeEntity hero{1}; // the player's character
    GameGuild guild;
    GameMessenger messenger;
    GameData data;
    std::optional<LocalizationManager> texts;
    DevServer::Server server{DevServer::Testing::TestWorld()};
    DevServer::GameConnection* connection = nullptr; // the server's side of the session
};
}
