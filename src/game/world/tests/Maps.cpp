#include "model/GameData.h"
#include "model/events/SceneEvents.h"
#include "testing/GameTables.h"
#include "world/Components.h"
#include "world/GameSceneManager.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"
#include "world/MapUtil.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::ElementsAre;

namespace
{
constexpr auto Atlas = "name,MapName,BaseX,BaseY,SizeX,SizeY\n1,map_b,1024,1024,4,4\n2,map_a,1536,1536,1,1\n3,map_c,2048,1024,1,1\n4,map_none,9000,0,1,1\n";

struct Maps : SceneTest
{
    Maps()
    {
        RegisterWorldComponents();
        GameData::Create(data);
        SceneEvents::Create(events);
        GameSceneManager::Create(scenes);
        MapManager::Create(maps);
        events.EventOnMapEnter.Add(*this, [this] { Say("enter:" + maps.GetMapName()); });
        events.EventOnMapLeave.Add(*this, [] { Say("leave"); });
        events.EventSceneLoadComplete.Add(*this, [](bool result) { Say(result ? "loaded" : "failed"); });
        SectorGrids grids;
        std::ranges::fill(grids.heights, int16_t(1000));
        grids.cells[0] = 0x21;
        for (const char* map : {"map_a", "map_b", "map_c"})
            tables.Add(fmt::format("{0}/{0}.scene", map), "scene",
                       fmt::format(R"(<scene><object name="{0}"><MapConfig Name="{0}" Size="2,1"/>
                           <object name="001000"><MapHeight Sector="1.sector"/></object></object></scene>)",
                                   map));
        tables.Add("1.sector", "sector", grids.Write());
        tables.Add("2.sector", "sector", "LAND");
        tables.Use();
        log.Take();
    }
    size_t Shown() const { return Scene::FindAll<MapConfig>().size(); }

    GameTables tables{{{"AtlasInfo", Atlas}}};
    GameData data;
    SceneEvents events;
    GameSceneManager scenes;
    MapManager maps;
    Lifetime Life;
};
}

TEST_F(Maps, LieWhereTheTableSays)
{
    const auto at = [&](int x, int y) { return maps.GlobalPositionToMapInfo(x, y) ? maps.GlobalPositionToMapInfo(x, y)->Name : ""; };
    EXPECT_EQ(at(1024, 1024), "map_b");
    EXPECT_EQ(at(1600, 1600), "map_a") << "the first name wins";
    EXPECT_EQ(at(2047, 1500), "map_b");
    EXPECT_EQ(at(2048, 1500), "");
    EXPECT_EQ(at(-1, 1500), "");
}

TEST_F(Maps, AreMadeAndGo)
{
    maps.Create();
    EXPECT_TRUE(maps.IsMapOutdoor());
    maps.Create();
    EXPECT_FALSE(maps.IsMapOutdoor());
    EXPECT_EQ(maps.GetHeight(1, 2), 0);
    EXPECT_FALSE(maps.IsAttrOn(0, 0, AttrFlags::Block));
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr("MapManager.GetHeight(1, 2) - Accessing in a not initialized map")));
}

TEST_F(Maps, AreEnteredByPlace)
{
    maps.Create();
    WaitFor(maps.Warp(1034, 1044));
    EXPECT_EQ(Seen(), "leave loaded enter:map_b");
    EXPECT_EQ(maps.GlobalToLocalPosition({1034, 1044}), glm::vec2(-10, 20));
    EXPECT_EQ(maps.LocalToGlobalPosition({-10, 20}), glm::vec2(1034, 1044));
    EXPECT_EQ(maps.GetHeight(-300, 20), 10);
    EXPECT_EQ(maps.GetTerrainHeight(-20, 20), 0) << "there is no such sector";
    EXPECT_TRUE(maps.IsAttrOn(-20, 20, AttrFlags::Block));
    EXPECT_TRUE(maps.IsAttrOn(-256, 0, AttrFlags(32)));
    EXPECT_FALSE(maps.IsAttrOn(-257, 0, AttrFlags::Block));
    EXPECT_TRUE(maps.IsAttrOn(-512, 0, AttrFlags::Block)) << "outside";
    EXPECT_FALSE(maps.GetAttr(-512, 0) || maps.GetWaterHeight(-300, 0));
    EXPECT_FALSE(maps.UnloadMap("map_b"));
    EXPECT_TRUE(maps.UnloadMap("map_a"));
    ASSERT_TRUE(FramesUntil([&] { return Shown() == 0; }));
}

TEST_F(Maps, OnlyTheLastOfTwoStays)
{
    const auto warp = [&](int x) {
        maps.Destroy();
        maps.Create();
        return maps.Warp(x, 1600);
    };
    const Task<> first = warp(1025);
    Frames(1);
    const Task<> second = warp(1600);
    WaitFor(first), WaitFor(second);
    ASSERT_TRUE(FramesUntil([&] { return Shown() == 1; }));
    Frames(5);
    EXPECT_EQ(Seen(), "leave leave loaded enter:map_a");
    EXPECT_EQ(Scene::FindAll<MapConfig>().front()->Name, "map_a");
    EXPECT_EQ(maps.GetMapConfig(), Scene::FindAll<MapConfig>().front());
}

TEST_F(Maps, SayWhenTheyAreMissing)
{
    maps.Create();
    WaitFor(maps.Warp(-1, 1500));
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr("NOT_FOUND_GLOBAL_POSITION(-1, 1500)")));
    WaitFor(maps.Warp(9001, 3));
    EXPECT_FALSE(maps.IsMapReady());
    EXPECT_EQ(Seen(), "leave failed");
    const auto lines = log.Take();
    ASSERT_GE(lines.size(), 2u);
    EXPECT_THAT(lines[lines.size() - 2], testing::HasSubstr("MapManager.LoadMap() Map Load Failed"));
    EXPECT_THAT(lines.back(), testing::HasSubstr("LoadMap Failed(map_none, 9001, 3)"));
}

TEST_F(Maps, MarkTargetsOnTheirGround)
{
    GameMap::ShowMark = [](uint32_t id, glm::vec3 place) { Say(fmt::format("{}:{},{},{}", id, place.x, place.y, place.z)); };
    GameMap::RemoveMark = [](uint32_t id) { Say(fmt::format("-{}", id)); };
    maps.Create();
    WaitFor(maps.Warp(1024, 1024));
    Seen();
    maps.CreateTargetEffect(7, glm::vec2(1324, 1030)); // nobody has registered it
    maps.CreateTargetEffect(7, 900u);
    maps.CreateTargetEffect(7, glm::vec2(1324, 1030));
    maps.CreateTargetEffect(7, glm::vec2(1030, 1030)); // no ground
    maps.DeleteTargetEffect(7);
    maps.DeleteTargetEffect(7);
    EXPECT_EQ(Seen(), "7:-300,10,6 -7");
    GameMap::ShowMark = [](uint32_t, glm::vec3) {}, GameMap::RemoveMark = [](uint32_t) {};
}

TEST(Dungeons, KnowTheirRooms)
{
    EXPECT_EQ(MapUtil::GetDevilTowerFloor(200, 400), 2);
    EXPECT_EQ(MapUtil::GetDevilTowerFloor(200, 250), 0) << "on the edge";
    EXPECT_EQ(MapUtil::GetDevilTowerFloor(300, 200), 6);
    EXPECT_EQ(MapUtil::GetDevilTowerFloor(200, 200), 3) << "the third is asked first";
    EXPECT_EQ(MapUtil::GetDevilBase(100, 1100), 7);
    EXPECT_EQ(MapUtil::GetDevilBase(600, 600), 0);
}
