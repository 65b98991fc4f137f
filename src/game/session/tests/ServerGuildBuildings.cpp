#include "ServerSessionTest.h"
#include "model/GameQuest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Smithy = 14043, Stone = 90010, Beam = 90011;

struct PlayedBuildings : ServerSessionTest
{
    std::string Builds(std::string_view words) // returns what the player is told
    {
        game.SendChatPacket("/build " + std::string(words), CHAT_TYPE_TALKING);
        return WaitForReplies();
    }
    glm::vec2 Land(const char* name) const
    {
        return server.Data.atlas.Find(name)->at - server.Data.atlas.BaseAt(server.Data.atlas.Find(name)->at);
    }
    std::string At(glm::vec2 place) const
    {
        return fmt::format("{} {} 0 0 91", int(place.x) * 100, int(place.y) * 100);
    }
};
}

TEST_F(PlayedBuildings, GuildsBuildOnTheirOwnLand)
{
    const glm::vec2 own = Land("map_a1/guild-1"), free = Land("map_a1/guild-2");
    ASSERT_EQ(guild.GetLands().size(), 2u);
    EXPECT_EQ(guild.GetGuildArea(-int32_t(own.x), int32_t(own.y))->GuildId, guild.GetGuildId());
    EXPECT_EQ(Builds("c 14043 " + At(free)), "info:This isn't your guild's land.");
    EXPECT_EQ(Builds("c 14013 " + At(own)), "info:You don't have enough gold.");
    EXPECT_EQ(Builds("c 14201 " + At(own)), "info:Nobody knows how to build this.");
    connection->Body().Stand(server.Data.atlas.Find("map_a1/guild-1")->at);
    Builds(fmt::format("c {} {}", Smithy, At(own)));
    EXPECT_EQ(player.GetItemCountById(Stone) + player.GetItemCountById(Beam), 0u);
    EXPECT_EQ(player.GetGoldAmount(), 50'000);
    EXPECT_EQ(Builds(fmt::format("c {} {}", Smithy, At(own))), "info:Another building stands there.");

    const auto& creatures = server.Data.entities;
    const auto built =
        std::ranges::find_if(creatures, [](const auto& one) { return one.second->type == TYPE_BUILDING; });
    ASSERT_NE(built, creatures.end());
    EXPECT_EQ(built->second->facing, 91);
    EXPECT_TRUE(connection->Sees(*built->second));
    EXPECT_GT(glm::distance(connection->Body().Goal(), built->second->Goal()), 5)
        << "the player should not be walled in";
    EXPECT_EQ(Builds("d 1"), "info:Your guild has no such building.");
    const uint32_t vid = built->first;
    Builds(fmt::format("d {}", vid));
    EXPECT_FALSE(server.Data.FindEntity(vid));

    server.Data.GuildOf(connection->Id())->Info.MasterPID = 501;
    EXPECT_EQ(Builds("c 14043 " + At(own)), "info:Only the master of a guild decides this.");
}
