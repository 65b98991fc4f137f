#pragma once
#include "assets/Assets.h"
#include "data/Tables.h"
#include "tables/TableDatabase.h"
#include "testing/TestPlayer.h"

namespace DevServer::Testing
{
// A server that knows the game's tables, once a test gives it a world.
struct TableTest : testing::Test
{
    TableTest()
    {
        EXPECT_TRUE(Platform::Assets::Init());
        GameMain::MetaData::RegisterTables();
        EXPECT_EQ(Platform::TableDatabase::Load(*Platform::Assets::LoadNow<std::string>(GameMain::MetaData::DatabaseAddress)), std::nullopt);
    }
    ~TableTest() override
    {
        server.reset();
        Platform::TableDatabase::Unload();
    }
    std::optional<Server> server;
};
}
