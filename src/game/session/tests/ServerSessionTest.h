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
// The character Arven of the account "corvane" on a development server, with the real tables and models.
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
        server.Data.Settle();
        for (const auto& [vid, creature] : server.Data.entities)
            if (creature->ai) creature->ai->range = 0; // nobody moves, so that no movement packets mix with the answers
        Login("corvane", "corvane", server.GamePort(), server.AccountPort());
        ASSERT_TRUE(WaitForPhase(Phase_Select));
        game.Send(PacketCGPlayerSelect{0});
        ASSERT_TRUE(WaitForPhase(Phase_Loading));
        connection = server.Last<DevServer::GameConnection>();
        hero.VID = connection->Playing()->Vid();
        hero.AnswerCanAct = true;
        world.Add(hero);
        world.Main = hero;
        game.SetMainActorVID(hero.VID);
        player.SetName(connection->Playing()->info.Name);
        game.StartGame();
        ASSERT_TRUE(WaitForPhase(Phase_Game));
        WaitForReplies();
        log.Take();
    }
    void TearDown() override { EXPECT_THAT(log.Take(), testing::IsEmpty()); }

    // Waits until the server has answered all earlier requests, and returns what was heard meanwhile.
    std::string WaitForReplies()
    {
        TakeEvents();
        connection->Leave<PacketCGPong>();
        for (int way = 0; way < 2; ++way) // there, and back
        {
            connection->Ping();
            DevServer::Testing::NextRequest<PacketCGPong>(*connection);
        }
        return TakeEvents();
    }

    uint32_t Person(uint32_t race) const { return server.Data.FindNpc(race)->Vid(); }

    FakeMap map;
    FakeEntity hero{1};
    GameGuild guild;
    GameMessenger messenger;
    GameData data;
    std::optional<LocalizationManager> texts;
    DevServer::Server server{DevServer::Testing::TestWorld()};
    DevServer::GameConnection* connection = nullptr;
};
}
