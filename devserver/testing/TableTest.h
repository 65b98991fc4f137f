#pragma once
#include "assets/Assets.h"
#include "data/Tables.h"
#include "tables/TableDatabase.h"
#include "testing/TestPlayer.h"

namespace DevServer::Testing
{
// Loads the game's tables. A test creates the server with a world of its own.
struct TableTest : testing::Test
{
    TableTest()
    {
        EXPECT_TRUE(Platform::Assets::Init());
        GameMain::MetaData::RegisterTables();
        EXPECT_EQ(
            Platform::TableDatabase::Load(*Platform::Assets::LoadNow<std::string>(GameMain::MetaData::DatabaseAddress)),
            std::nullopt);
    }
    ~TableTest() override
    {
        server.reset();
        Platform::TableDatabase::Unload();
    }
    std::optional<Server> server;
};
}
