#include "ServerSessionTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct ServerGuildBuildings : ServerSessionTest
{
    static constexpr uint32_t GuildHall = 14013, Smithy = 14043, UnknownBuilding = 14201; // races
    static constexpr uint32_t Stone = 90010, Beam = 90011;                                // materials
    static constexpr int32_t Rotation = 91;

    glm::vec2 Land(const char* name) const // relative to its map
    {
        const DevServer::Atlas& atlas = server.GameWorld.atlas;
        const glm::vec2 position = atlas.Find(name)->position;
        return position - atlas.MapOriginAt(position);
    }
    std::string Build(uint32_t race, glm::vec2 position)
    {
        constexpr int Hundredths = 100;
        GameRequests::SendCommand(fmt::format("/build c {} {} {} 0 0 {}", race, int(position.x) * Hundredths,
                                              int(position.y) * Hundredths, Rotation));
        return WaitForReplies();
    }
    std::string Demolish(uint32_t vid)
    {
        GameRequests::SendCommand(fmt::format("/build d {}", vid));
        return WaitForReplies();
    }
};
}

TEST_F(ServerGuildBuildings, GuildsBuildOnTheirOwnLand)
{
    const glm::vec2 ownLand = Land("map_a1/guild-1"), freeLand = Land("map_a1/guild-2");
    ASSERT_EQ(guild.GetLands().size(), 2u);
    // GetGuildArea() takes a position in the scene, whose x runs against that of the land.
    EXPECT_EQ(guild.GetGuildArea(-int32_t(ownLand.x), int32_t(ownLand.y))->GuildId, guild.GetGuildId());
    EXPECT_EQ(Build(Smithy, freeLand), "info:This isn't your guild's land.");
    EXPECT_EQ(Build(GuildHall, ownLand), "info:You don't have enough gold.");
    EXPECT_EQ(Build(UnknownBuilding, ownLand), "info:Nobody knows how to build this.");

    connection->Body().SetPosition(server.GameWorld.atlas.Find("map_a1/guild-1")->position);
    Build(Smithy, ownLand);
    // The bag had exactly the materials for one smithy.
    EXPECT_EQ(player.GetItemCountById(Stone), 0u);
    EXPECT_EQ(player.GetItemCountById(Beam), 0u);
    EXPECT_EQ(player.GetGoldAmount(), 50'000); // the smithy costs 200,000
    EXPECT_EQ(Build(Smithy, ownLand), "info:Another building stands there.");

    const auto found = std::ranges::find_if(server.GameWorld.entities,
                                            [](const auto& entry) { return entry.second->type == TYPE_BUILDING; });
    ASSERT_NE(found, server.GameWorld.entities.end());
    const DevServer::WorldEntity& smithy = *found->second;
    EXPECT_EQ(smithy.fixedAngle, Rotation);
    EXPECT_TRUE(connection->view.Sees(smithy));
    EXPECT_GT(glm::distance(connection->Body().Destination(), smithy.Destination()), 5)
        << "the player should not be walled in";

    EXPECT_EQ(Demolish(1), "info:Your guild has no such building.");
    const uint32_t vid = smithy.Vid();
    Demolish(vid);
    EXPECT_FALSE(server.GameWorld.FindEntity(vid));

    constexpr uint32_t Ilveth = 501; // a companion
    server.GameWorld.guilds.Of(connection->Id())->Info.MasterPID = Ilveth;
    EXPECT_EQ(Build(Smithy, ownLand), "info:Only the master of a guild decides this.");
}
