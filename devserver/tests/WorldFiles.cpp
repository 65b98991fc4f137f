#include "server/world/World.h"
#include <gmock/gmock.h>

using namespace DevServer;

TEST(WorldFiles, CharactersWithoutPositionStartInTheirEmpire)
{
    const World world = World::Read(R"({"accounts": [
        {"name": "a", "empire": "EMPIRE_A", "characters": [{"name": "Arven"}, {"name": "Brakka", "x": 4100, "y": 1030}]},
        {"name": "b", "empire": "EMPIRE_B", "characters": [{"name": "Ilveth"}]}]})");
    const auto positionOf = [&](size_t account, size_t slot) {
        const SimplePlayerInformation& info = world.accounts[account].characters[slot].info;
        return glm::ivec2(info.X, info.Y);
    };
    EXPECT_EQ(positionOf(0, 0), glm::ivec2(world.atlas.Find("map_a1/start-a")->position));
    EXPECT_EQ(positionOf(0, 1), glm::ivec2(4100, 1030));
    EXPECT_EQ(world.atlas.MapAt(positionOf(1, 0)), world.atlas.MapAt({4608, 1536})) << "on Amberfall";
}

TEST(WorldFiles, RefusePositionsWithoutMap)
{
    for (const char* json :
         {R"({"accounts": [{"name": "a", "characters": [{"name": "Arven", "x": 3200, "y": 3200}]}]})",
          R"({"offlineShops": [{"Info": {"OwnerId": 5, "Name": "Leftovers"}, "X": 2048, "Y": 1500}]})"})
        EXPECT_THAT([&] { World::Read(json); },
                    testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("where there is no map")))
            << json;
}

// The saved game couldn't be read again.
TEST(WorldFiles, RefuseTwinAccountsAndFullMalls)
{
    const std::string_view account = R"({"name": "a", "mall": []})", item = R"({"Vnum": 10})";
    std::string items;
    for (int i = 0; i <= Inventory_Page_Size; ++i)
        items += (i ? ", " : "") + std::string(item);
    for (const std::string& accounts :
         {fmt::format("{}, {}", account, account), fmt::format(R"({{"name": "a", "mall": [{}]}})", items)})
        EXPECT_THROW(World::Read(fmt::format(R"({{"accounts": [{}]}})", accounts)), std::runtime_error) << accounts;
}
