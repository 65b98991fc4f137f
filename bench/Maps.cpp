#include "physics/Collider.h"
#include "runtime/Frame.h"
#include "runtime/Jobs.h"
#include "runtime/Layers.h"
#include "runtime/Scene.h"
#include "scenes/SceneMainUI.h"
#include "testing/FakeEntity.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"
#include "world/PathArrows.h"
#include <benchmark/benchmark.h>
#include <glm/geometric.hpp>

using namespace GameMain;

namespace
{
// A square map with hills, trees in woods and walls with gaps: three cells in ten are blocked.
const MapGrids& LargeMap()
{
    static const MapGrids map = [] {
        constexpr int Sectors = 8, Side = SectorGrids::Side;
        MapGrids made({Sectors, Sectors});
        uint32_t dice = 1;
        const auto roll = [&] { return (dice = dice * 1664525 + 1013904223) >> 16; };
        for (int sector = 0; sector < Sectors * Sectors; ++sector)
        {
            const auto grids = std::make_shared<SectorGrids>();
            for (auto& height : grids->heights)
                height = int16_t(3000 + roll() % 500);
            for (int y = 0; y < Side; ++y)
                for (int x = 0; x < Side; ++x)
                {
                    const bool isWood = (x / 64 + y / 64) % 2, isWall = x % 64 < 12 && y % 64 > 8;
                    grids->cells[size_t(y * Side + x)] = isWall || (isWood && roll() % 3 == 0);
                }
            made.SetSector({sector % Sectors, sector / Sectors}, grids);
        }
        return made;
    }();
    return map;
}

void AMillionTerrainHeights(benchmark::State& state)
{
    const MapGrids& map = LargeMap();
    for (auto _ : state)
    {
        float sum = 0;
        for (int i = 0; i < 1'000'000; ++i)
            sum += map.HeightAt(float(i % 1999) * 1.01f, float(i % 1777) * 1.1f);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(AMillionTerrainHeights)->Unit(benchmark::kMillisecond);

void DistanceFieldOfALargeMap(benchmark::State& state)
{
    int64_t blocked = 0;
    for (int y = 0; y < 2048; ++y)
        for (int x = 0; x < 2048; ++x)
            blocked += LargeMap().IsBlocked({x, y});
    size_t reached = 0;
    for (auto _ : state)
    {
        const DistanceField field = DijkstraMap(LargeMap(), {-1000, 0, 1000}, {-30, 0, 30}, {});
        state.PauseTiming();
        reached = size_t(
            std::ranges::count_if(field.steps, [](int32_t steps) { return steps != DistanceField::NotReached; }));
        state.ResumeTiming();
    }
    state.counters["blocked"] = double(blocked) / (2048 * 2048);
    state.counters["reached"] = double(reached) / (2048 * 2048);
}
BENCHMARK(DistanceFieldOfALargeMap)->Unit(benchmark::kMillisecond);

void FlowOfALargeMap(benchmark::State& state)
{
    DistanceField field = DijkstraMap(LargeMap(), {-1000, 0, 1000}, {-30, 0, 30}, {});
    for (auto _ : state)
        Platform::Jobs::Complete(Platform::Jobs::For(
            size_t(field.size.y), 16, [&field](size_t begin, size_t end) { field.MakeFlow(int(begin), int(end)); }));
}
BENCHMARK(FlowOfALargeMap)->Unit(benchmark::kMillisecond)->UseRealTime();

void PathArrowsOfLargeMap(benchmark::State& state)
{
    DistanceField field = DijkstraMap(LargeMap(), {-1000, 0, 1000}, {-30, 0, 30}, {});
    field.MakeFlow(0, field.size.y);
    std::vector<glm::vec4> cells;
    if (!field.TracePath({1000, 1000}, cells)) return state.SkipWithError("it goes in circles");
    for (auto _ : state)
        benchmark::DoNotOptimize(BuildPathArrows(cells, field, LargeMap()));
    state.counters["cells"] = double(cells.size());
}
BENCHMARK(PathArrowsOfLargeMap)->Unit(benchmark::kMillisecond);

// The map as in the client, with a wall on each field of 8 x 8 units around its middle.
struct Walkable
{
    Walkable()
    {
        const Ref<Object> host = Object::Create("Map");
        const Ref<MapConfig> config = host->Add<MapConfig>();
        config->Name = "map";
        config->Size = LargeMap().Sectors();
        for (int x = 0; x < LargeMap().Sectors().x; ++x)
            for (int y = 0; y < LargeMap().Sectors().y; ++y)
                Object::Create(fmt::format("{:06}", x * 1000 + y), host)->Add<MapHeight>()->Sector =
                    Asset<SectorGrids>(std::const_pointer_cast<SectorGrids>(LargeMap().GetSector({x, y})));
        for (int i = 0; i < 5000; ++i)
        {
            const Ref<Object> wall = Object::Create("Wall", host);
            wall->Layer = Layers::Find("Object_Terrain").value();
            wall->SetPosition({-700 - i % 71 * 8, 36, 700 + i / 71 * 8});
            wall->Add<BoxCollider>()->SetSize({3, 4, 1});
        }
        MapManager::Create(map);
        map.Create();
        Frame::Run(0.01); // starts its configuration
    }
    ~Walkable()
    {
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
    }
    MapManager map;
};

void HeightWithWhatStandsThere(benchmark::State& state)
{
    const Walkable world;
    int i = 0;
    for (auto _ : state)
    {
        ++i;
        benchmark::DoNotOptimize(world.map.GetHeight(-700.0f - float(i % 560), 700.0f + float(i / 7 % 560)));
    }
}
BENCHMARK(HeightWithWhatStandsThere);

// Finds a position for the soul of a dead player. Free ground all around is the slowest case.
void FindPlaceOfASoul(benchmark::State& state)
{
    const Walkable world;
    GameMain::Testing::FakeEntity body(7);
    body.AnswerGetPixelPosition = {-934, world.map.GetHeight(-934, 928), 928};
    float farthest = 0;
    for (auto _ : state)
        farthest = std::max(farthest, glm::distance(SceneMainUI::GetSoulPosition(body), body.AnswerGetPixelPosition));
    state.counters["away"] = farthest;
}
BENCHMARK(FindPlaceOfASoul)->Unit(benchmark::kMillisecond);
}
