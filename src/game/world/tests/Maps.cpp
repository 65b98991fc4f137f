#include "drawing/CameraShots.h"
#include "drawing/InstancedDraw.h"
#include "drawing/ShaderValues.h"
#include "effects/AudioEventManager.h"
#include "effects/EffectManager.h"
#include "entities/GroundItemManager.h"
#include "model/GameData.h"
#include "model/events/SceneEvents.h"
#include "physics/Queries.h"
#include "testing/FakeWorld.h"
#include "testing/GameTables.h"
#include "testing/Memory.h"
#include "world/Components.h"
#include "world/GameSceneManager.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"
#include "world/Pathfinding.h"
#include <glm/geometric.hpp>

using namespace GameMain;
using namespace GameMain::Testing;
using testing::ElementsAre;

namespace
{
constexpr auto AtlasInfo = R"(name,MapName,BaseX,BaseY,SizeX,SizeY
1,map_b,1024,1024,4,4
2,map_a,1536,1536,1,1
3,map_none,9000,0,1,1
4,map_trent,0,0,1,1
5,map_n_snowm_01,256,0,1,1
6,map_n_desert_01,512,0,1,1
7,ruvek2_map_deviltower1,768,0,1,1
)";
// Positions on these maps, as the server counts them.
constexpr glm::ivec2 OnMapA{1600, 1600}, OnMapB{1034, 1044}, OnMapWithoutScene{9001, 3}, OnMapWithoutNight{1, 1},
    OnSnowMap{257, 1}, OnDesertMap{513, 1}, InTower{769, 1};

struct Maps : SceneTest
{
    Maps()
    {
        RegisterWorldComponents();
        GameData::Create(data);
        SceneEvents::Create(events);
        RegisterComponent<Weather>("Weather");
        GameSceneManager::Create(scenes);
        MapManager::Create(maps);
        events.EventOnMapEnter.Add(*this, [this] { RecordEvent("enter:" + maps.GetMapName()); });
        events.EventOnMapLeave.Add(*this, [] { RecordEvent("leave"); });
        events.EventSceneLoadComplete.Add(*this, [](bool result) { RecordEvent(result ? "loaded" : "failed"); });
        for (const char* map : {"map_a", "map_b", "map_trent", "map_n_snowm_01", "map_n_desert_01", "map_deviltower1"})
            tables.Add(
                fmt::format("{0}/{0}.scene", map), "scene",
                fmt::format(R"(<scene><object name="Sun"><Weather Intensity="0.9" ToSun="0,1,0" FogStart="12"/></object>
                           <object name="{0}"><MapConfig Name="{0}" Size="2,1"/>
                           <object name="001000"><MapHeight Sector="1.sector"/></object></object></scene>)",
                            map));
        tables.Add("1.sector", "sector", MakeSector().Write());
        tables.Use();
        log.Take();
    }
    ~Maps() override
    {
        maps.Destroy();
        Frames(5, 0); // until its scene has gone
    }

    // The second sector of each map: flat ground at a height of 10 units, with a little pool.
    static SectorGrids MakeSector()
    {
        SectorGrids grids;
        std::ranges::fill(grids.heights, int16_t(1000));
        grids.cells[0] = 2 << 4 | uint8_t(AttrFlags::Block); // area 2
        constexpr int Row = 10, Column = 24;                 // x from 304 to 306, z from 20 to 22
        grids.water[Row * SectorGrids::WaterCellsPerRow + Column] = 0;
        grids.waterLevels = {1030};
        return grids;
    }
    void Enter(glm::ivec2 position) { WaitFor(maps.Warp(position.x, position.y)); }
    static size_t CountLoadedMaps() { return Scene::FindAll<MapConfig>().size(); }

    GameTables tables{{{"AtlasInfo", AtlasInfo}}};
    GameData data;
    SceneEvents events;
    FakeCharacters characters;
    FakeEntity hero{7};
    GameSceneManager scenes;
    MapManager maps;
    Lifetime Life;
};
}

TEST_F(Maps, PositionsBelongToMapsOfTable)
{
    const auto mapAt = [&](int x, int y) {
        const MapInfo* map = maps.GlobalPositionToMapInfo(x, y);
        return map ? map->Name : "";
    };
    EXPECT_EQ(mapAt(1024, 1024), "map_b");
    EXPECT_EQ(mapAt(1600, 1600), "map_a") << "of two maps, the first by name should win";
    EXPECT_EQ(mapAt(2047, 1500), "map_b");
    EXPECT_EQ(mapAt(2048, 1500), "");
    EXPECT_EQ(mapAt(-1, 1500), "");
}

TEST_F(Maps, SoundsInDifferentPlacesPlayTogether)
{
    const Ref<Object> camera = Object::Create("Camera");
    camera->Add<Camera>();
    camera->SetPosition({-300, 0, 20});
    const Ref<AudioEventManager> sounds = Object::Create("Sounds")->Add<AudioEventManager>();
    const auto clip = Asset<Sound>::Make(Sound{.rate = 100, .channels = 1, .samples = std::vector<int16_t>(500)});
    maps.Create();
    Enter(OnMapB);
    Frames(1, 0.01);
    // Outside the grid, both would share a cell, which refuses a second sound so soon.
    for (const float x : {-300.0f, -320.0f})
    {
        const auto actorId = int32_t(x); // another one for each sound
        sounds->RequestAudioEvent({x, 0, 20}, clip, /*volume=*/1, /*pitch=*/1, actorId, /*isMovementSound=*/false,
                                  /*isMainActor=*/false);
    }
    Frames(1, 0.01);
    EXPECT_EQ(sounds->CountPlaying(), 2u);
}

TEST_F(Maps, MapIsCreatedAndDestroyed)
{
    maps.Create();
    EXPECT_TRUE(maps.IsMapOutdoor());
    maps.Create(); // destroys the map; only the next call would create another one
    EXPECT_FALSE(maps.IsMapOutdoor());
    EXPECT_EQ(maps.GetHeight(1, 2), 0);
    EXPECT_FALSE(maps.IsAttrOn(0, 0, AttrFlags::Block));
    EXPECT_THAT(log.Take(),
                ElementsAre(testing::HasSubstr("MapManager.GetHeight(1, 2) - Accessing in a not initialized map")));
}

TEST_F(Maps, WarpEntersMapAtPosition)
{
    maps.Create();
    Enter(OnMapB);
    EXPECT_EQ(TakeEvents(), "leave loaded enter:map_b");
    EXPECT_EQ(maps.GlobalToLocalPosition({1034, 1044}), glm::vec2(-10, 20));
    EXPECT_EQ(maps.LocalToGlobalPosition({-10, 20}), glm::vec2(1034, 1044));
    EXPECT_EQ(maps.GetHeight(-300, 20), 10);
    EXPECT_EQ(maps.GetTerrainHeight(-20, 20), 0) << "there is no such sector";
    EXPECT_TRUE(maps.IsAttrOn(-20, 20, AttrFlags::Block));
    EXPECT_TRUE(maps.IsAttrOn(-256, 0, AttrFlags(2 << 4))) << "area 2";
    EXPECT_FALSE(maps.IsAttrOn(-257, 0, AttrFlags::Block));
    EXPECT_TRUE(maps.IsAttrOn(-512, 0, AttrFlags::Block)) << "outside of the map";
    EXPECT_FALSE(maps.GetAttr(-512, 0) || maps.GetWaterHeight(-300, 0));

    const GameMap& map = *maps.GetMap(); // it has 2 x 1 sectors
    EXPECT_EQ(map.ConvertToTerrainCoord(-1, -1), glm::ivec2(-1, 0));
    EXPECT_EQ(map.GetCoordinate(255.5f, 254.5f), glm::ivec2(1, 0));
    for (const auto& [sectorX, isValid] : {std::pair(1, true), {2, true}, {3, false}}) // 2 is accepted, too
    {
        uint8_t index = 0;
        EXPECT_EQ(map.GetTerrainNumFromCoord(sectorX, 0, index), isValid) << sectorX;
        EXPECT_EQ(index, sectorX);
    }
    EXPECT_EQ(map.GetTerrainIndexOfCell({511, 255}), 1);
    EXPECT_EQ(map.GetTerrainIndexOfCell({512, 0}), 255);

    std::array<RayHit, 1> hits;
    ASSERT_TRUE(RayCast({-300, 13, 20}, {0, -0.6f, 0.8f}, 9, {1u << *Layers::Find("Object_HeightMap")}, hits));
    EXPECT_LT(glm::distance(hits[0].point, glm::vec3(-300, 10, 24)), 0.001f);

    const Ref<Object> shed = Object::Create("Shed"),
                      roof = Object::Create("Roof", Object::Create("Parts", Object::Create("House", shed)));
    roof->Layer = *Layers::Find("Object_Terrain");
    roof->SetPosition({-300, 11.5f, 20});
    roof->Add<BoxCollider>()->SetSize({2, 3, 2});
    EXPECT_EQ(maps.GetHeight(-300, 20), 13);
    EXPECT_EQ(maps.GetTerrainHeight(-300, 20), 10);
    EXPECT_EQ(maps.GetStandingObject(-300, 20), shed);
    EXPECT_EQ(maps.GetStandingObject(-303, 20), nullptr);
    EXPECT_FALSE(maps.UnloadMap("map_b"));
    EXPECT_TRUE(maps.UnloadMap("map_a")); // unloads map_b, because it has another name
    ASSERT_TRUE(FramesUntil([&] { return CountLoadedMaps() == 0; }));
}

TEST_F(Maps, OnlyLatestOfTwoWarpsStays)
{
    const auto startWarp = [&](glm::ivec2 position) {
        maps.Destroy();
        maps.Create();
        return maps.Warp(position.x, position.y);
    };
    const Task<> first = startWarp(OnMapB);
    Frames(1);
    const Task<> second = startWarp(OnMapA);
    WaitFor(first);
    WaitFor(second);
    ASSERT_TRUE(FramesUntil([&] { return CountLoadedMaps() == 1; }));
    Frames(5);
    EXPECT_THAT(TakeEvents(),
                testing::AllOf(testing::EndsWith("enter:map_a"), testing::Not(testing::HasSubstr("enter:map_b"))));
    EXPECT_EQ(Scene::FindAll<MapConfig>().front()->Name, "map_a");
    EXPECT_EQ(maps.GetMapConfig(), Scene::FindAll<MapConfig>().front());
}

TEST_F(Maps, MissingMapsAreLogged)
{
    maps.Create();
    WaitFor(maps.Warp(-1, 1500));
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr("NOT_FOUND_GLOBAL_POSITION(-1, 1500)")));
    Enter(OnMapWithoutScene);
    EXPECT_FALSE(maps.IsMapReady());
    EXPECT_EQ(TakeEvents(), "leave failed");
    const auto lines = log.Take();
    ASSERT_GE(lines.size(), 2u);
    EXPECT_THAT(lines[lines.size() - 2], testing::HasSubstr("MapManager.LoadMap() Map Load Failed"));
    EXPECT_THAT(lines.back(), testing::HasSubstr("LoadMap Failed(map_none, 9001, 3)"));
}

TEST_F(Maps, TargetMarksStandOnGround)
{
    struct Mark final : IParticleEffect
    {
        bool IsAlive() const override { return true; }
        void SetTRS(glm::vec3 place, glm::quat, float) override
        {
            RecordEvent(fmt::format("to {},{},{}", place.x, place.y, place.z));
        }
        bool HasObjectPool() const override { return false; }
        void Hide() override {}
        void Show() override {}
    } mark;
    struct Effects final : EffectManager
    {
        Ref<IParticleEffect> CreateEffect(const std::string& file, glm::vec3 place, glm::quat,
                                          bool isDestroyOnEnd) override
        {
            RecordEvent(fmt::format("{} {},{},{} {}", file, place.x, place.y, place.z, isDestroyOnEnd));
            return {mark, mark->Life};
        }
        bool DestroyEffectInstance(Ref<IParticleEffect> effect) override
        {
            RecordEvent(effect ? "gone" : "none");
            return true;
        }
        IParticleEffect* mark = nullptr;
    };
    Object::Create("Effects")->Add<Effects>()->mark = &mark;
    maps.Create();
    Enter(OnMapB);
    TakeEvents();
    constexpr uint32_t Id = 7, Target = 900;
    maps.CreateTargetEffect(Id, glm::vec2(1324, 1030)); // ignored: the mark isn't registered yet
    maps.CreateTargetEffect(Id, Target);
    maps.CreateTargetEffect(Id, glm::vec2(1324, 1030));
    maps.CreateTargetEffect(Id, glm::vec2(1030, 1030)); // ignored: there is no ground
    maps.CreateTargetEffect(Id, glm::vec2(1325, 1030));
    maps.DeleteTargetEffect(Id);
    maps.DeleteTargetEffect(Id);
    EXPECT_EQ(TakeEvents(), "effect/etc/direction/direction_land.mse -300,10,6 false to -301,10,6 gone");
}

TEST_F(Maps, DayReturnsAfterNight)
{
    Object::Create("Camera")->Add<Camera>();
    maps.Create();
    Enter(OnMapA);
    const Daylight day = World::Light;
    EXPECT_EQ(day.intensity, 0.9f);
    EXPECT_TRUE(maps.GetMapConfig()->ToggleDayMode(true)) << "should also work before the map shows its light";
    maps.SetNight(true);
    Frames(8); // 0.8 s: a map applies night, snow and fog 0.5 s after its start
    EXPECT_EQ(World::Light.intensity, 0.05f);
    EXPECT_FALSE(World::Light.hasFog);
    EXPECT_EQ(World::Light.sky[0], Colour(0, 0, 0));
    EXPECT_FALSE(maps.GetMapConfig()->ToggleDayMode(false));
    EXPECT_EQ(World::Light.intensity, day.intensity);
    EXPECT_TRUE(World::Light.hasFog);
    EXPECT_EQ(World::Light.sky[5], day.sky[5]);
    EXPECT_EQ(World::Light.ambient, day.ambient);
    EXPECT_NEAR(maps.GetMapConfig()->GetLightTransform()->Forward().y, -1, 1e-4f);

    Enter(OnMapWithoutNight);
    EXPECT_FALSE(maps.IsNight()) << "each map should begin by day";
    EXPECT_FALSE(maps.GetMapConfig()->ToggleDayMode(true)) << "this map should have no night";
    EXPECT_EQ(World::Light.intensity, 0.9f);
    Frames(8);
}

TEST_F(Maps, CharactersArePutOnNewGround)
{
    characters.Add(hero);
    maps.Create();
    Enter(OnMapA);
    TakeEvents();
    Frames(8); // 0.8 s: the map does it 0.5 s after its start
    EXPECT_THAT(TakeEvents(), testing::HasSubstr("SetPixelPosition"));
    EXPECT_EQ(std::get<float>(*ShaderValues::Find("_FogStart")), 12);
}

TEST_F(Maps, IntroKeepsItsSky)
{
    const Ref<Camera> camera = Object::Create("Camera")->Add<Camera>();
    camera->Background = Colour(1, 2, 3);
    maps.Create();
    maps.SetNight(true);
    World::Light = {.fogStart = 33};
    Object::Create("Map")->Add<MapConfig>()->Name = "Intro";
    Frames(8); // as above
    EXPECT_TRUE(maps.IsMapReady());
    EXPECT_EQ(camera->Background, Colour(1, 2, 3));
    EXPECT_EQ(World::Light.intensity, 1);
    EXPECT_EQ(std::get<float>(*ShaderValues::Find("_FogStart")), 33) << "its fog should be published all the same";
}

TEST_F(Maps, SnowFallsOnlyWhereAllowed)
{
    Object::Create("Camera")->Add<Camera>();
    const Ref<Object> rig = Object::Create("Rig"), snow = Object::Create("SnowParticle", rig, false),
                      fireflies = Object::Create("Fireflies", rig, false);
    rig->Add<Shot>();
    const auto isSnowing = [&](glm::ivec2 position, bool isSnowMode) {
        Enter(position);
        maps.GetMapConfig()->ToggleSnowMode(isSnowMode);
        EXPECT_EQ(std::get<float>(*ShaderValues::Find("_Snow")), snow->Active() ? 1 : 0)
            << "the ground should be white while snow falls";
        return snow->Active();
    };
    maps.Create();
    EXPECT_TRUE(isSnowing(OnMapWithoutNight, true));
    EXPECT_FALSE(isSnowing(OnMapWithoutNight, false));
    EXPECT_TRUE(isSnowing(OnSnowMap, false)) << "this map should always have snow";
    EXPECT_FALSE(isSnowing(OnDesertMap, true)) << "a desert should never have snow";
    EXPECT_FALSE(fireflies->Active()) << "no fireflies should be where nothing grows";
    Enter(OnMapA);
    maps.GetMapConfig()->ToggleSnowMode(false);
    EXPECT_TRUE(fireflies->Active()) << "fireflies should be over meadows";
}

TEST_F(Maps, ViewRangeDependsOnMap)
{
    const size_t layer = size_t(*Layers::Find("GameEntity"));
    const Ref<Camera> camera = Object::Create("Camera")->Add<Camera>();
    maps.Create();
    Enter(OnMapWithoutNight);
    EXPECT_EQ(camera->CullDistances[layer], 128); // MapManager::ViewRange()
    Enter(InTower);
    EXPECT_EQ(camera->CullDistances[layer], 64); // half as far, because the tower is crowded
    EXPECT_EQ(maps.GetMapName(), "map_deviltower1") << "the map should have the name of its scene";
}

TEST_F(Maps, ArrowsShowWayToGoal)
{
    hero.AnswerGetPixelPosition = {-290, 0, 20};
    characters.Add(hero);
    characters.Main = hero;
    maps.Create();
    Enter(OnMapB);
    CustomPathfinding path(Asset<Material>::Make(Material{}));
    const auto finishSearch = [&] {
        for (int i = 0; i < 500 && !path.IsSearched(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        path.LateUpdate();
    };
    const auto update = [&](int count) { // one stage per frame
        for (int i = 0; i < count; ++i)
        {
            Frames(1, 0.01);
            path.LateUpdate();
        }
    };
    path.OnCreatePath({-290, 0, 20}, {-305.5f, 0, 20}, 3);
    EXPECT_EQ(path.CurrentTargetId(), 3u);
    finishSearch();
    update(2);
    EXPECT_FALSE(path.IsPathActive());
    update(1);
    EXPECT_TRUE(path.IsPathActive());
    constexpr size_t Corners = 4, Indices = 6;            // of an arrow
    ASSERT_EQ(path.Ribbon().Shown().size(), 3 * Corners); // an arrow every 4 units of 15, but none at its ends
    EXPECT_EQ(path.Ribbon().Indices().size(), 3 * Indices);
    EXPECT_FLOAT_EQ(path.Ribbon().Shown()[0].position.y, 10.1f);
    EXPECT_FLOAT_EQ(path.Ribbon().Shown()[3].position.y, 10.4f) << "an arrow should lie on the water";
    EXPECT_EQ(path.Ribbon().Shown()[3].uv, glm::vec4(1, 1, 2, 0)); // see PathVertex
    const Ref<Object> ground = Object::Create("GroundItems");
    ground->Add<GroundItemManager>();
    const Ref<Group> labels = Object::Create("Labels", ground)->Add<Group>();
    for (const bool isFighting : {false, true})
    {
        Frames(1, 0.01);
        labels->Alpha = isFighting ? 0 : 1;
        path.LateUpdate();
        EXPECT_EQ(InstancedDraw::All().empty(), isFighting) << "the arrows should be hidden during a fight";
        EXPECT_TRUE(path.IsPathActive());
    }
    Destroy(ground);

    hero.AnswerGetPixelPosition = {-296, 0, 20};
    Frames(12); // 1.2 s: the arrows are updated once a second
    path.LateUpdate();
    path.HidePath();
    update(3);
    EXPECT_FALSE(path.IsPathActive()) << "arrows that were hidden during an update should stay hidden";
    // On the 9 units that are left, a second arrow would be too near the player.
    EXPECT_EQ(path.Ribbon().Shown().size(), 1 * Corners) << "the arrows should begin at the current position";

    for (int stage = 0; stage < 4; ++stage)
    {
        path.OnCreatePath({-290, 0, 20}, {-305.5f, 0, 20}, 3);
        finishSearch();
        update(stage);
        path.OnDeletePath();
        update(5);
        EXPECT_FALSE(path.IsPathActive() || path.CurrentTargetId()) << stage;
    }
    path.OnCreatePath({-290, 0, 20}, {-100, 0, 20}, 4); // there is no ground
    finishSearch();
    update(3);
    EXPECT_TRUE(path.Ribbon().Shown().empty());
}

TEST_F(Maps, MapChangesLeaveNoMemoryBehind)
{
    const auto change = [&](int times) {
        for (int i = 0; i < times; ++i)
        {
            maps.Destroy();
            maps.Create();
            Enter(i % 2 ? OnMapB : OnSnowMap);
            EXPECT_TRUE(maps.IsMapReady());
        }
        Frames(3);
        return BytesInUse();
    };
    const double before = change(20);
    if (before == 0) GTEST_SKIP() << "memory isn't counted under a sanitizer";
    EXPECT_LT(std::abs(change(200) / before - 1), 0.01);
}
