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
// Returns a square map with hills, trees in woods and walls with gaps: three cells in ten are blocked.
const MapGrids& GetLargeMap()
{
    static const MapGrids map = [] {
        constexpr int Sectors = 8, Side = SectorGrids::Side;
        MapGrids grids({Sectors, Sectors});
        uint32_t seed = 1;
        const auto random = [&] { return (seed = seed * 1664525 + 1013904223) >> 16; };
        for (int sector = 0; sector < Sectors * Sectors; ++sector)
        {
            const auto sectorGrids = std::make_shared<SectorGrids>();
            for (auto& height : sectorGrids->heights)
                height = int16_t(3000 + random() % 500);
            for (int y = 0; y < Side; ++y)
                for (int x = 0; x < Side; ++x)
                {
                    const bool isWood = (x / 64 + y / 64) % 2, isWall = x % 64 < 12 && y % 64 > 8;
                    sectorGrids->cells[size_t(y * Side + x)] = isWall || (isWood && random() % 3 == 0);
                }
            grids.SetSector({sector % Sectors, sector / Sectors}, sectorGrids);
        }
        return grids;
    }();
    return map;
}

void MillionTerrainHeights(benchmark::State& state)
{
    const MapGrids& map = GetLargeMap();
    for (auto _ : state)
    {
        float sum = 0;
        for (int i = 0; i < 1'000'000; ++i)
            sum += map.HeightAt(float(i % 1999) * 1.01f, float(i % 1777) * 1.1f);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(MillionTerrainHeights)->Unit(benchmark::kMillisecond);

void DistanceFieldOfLargeMap(benchmark::State& state)
{
    int64_t blocked = 0;
    for (int y = 0; y < 2048; ++y)
        for (int x = 0; x < 2048; ++x)
            blocked += GetLargeMap().IsBlocked({x, y});
    size_t reached = 0;
    for (auto _ : state)
    {
        // Between the middle of the map and its corner.
        const DistanceField field = DijkstraMap(GetLargeMap(), {-1000, 0, 1000}, {-30, 0, 30}, {});
        state.PauseTiming();
        reached = size_t(
            std::ranges::count_if(field.steps, [](int32_t steps) { return steps != DistanceField::NotReached; }));
        state.ResumeTiming();
    }
    state.counters["blocked"] = double(blocked) / (2048 * 2048);
    state.counters["reached"] = double(reached) / (2048 * 2048);
}
BENCHMARK(DistanceFieldOfLargeMap)->Unit(benchmark::kMillisecond);

void FlowOfLargeMap(benchmark::State& state)
{
    DistanceField field = DijkstraMap(GetLargeMap(), {-1000, 0, 1000}, {-30, 0, 30}, {});
    for (auto _ : state)
        Platform::Jobs::Complete(Platform::Jobs::For(
            size_t(field.size.y), 16, [&field](size_t begin, size_t end) { field.MakeFlow(int(begin), int(end)); }));
}
BENCHMARK(FlowOfLargeMap)->Unit(benchmark::kMillisecond)->UseRealTime();

void PathArrowsOfLargeMap(benchmark::State& state)
{
    DistanceField field = DijkstraMap(GetLargeMap(), {-1000, 0, 1000}, {-30, 0, 30}, {});
    field.MakeFlow(0, field.size.y);
    std::vector<glm::vec4> cells;
    if (!field.TracePath({1000, 1000}, cells)) return state.SkipWithError("the path goes in circles");
    for (auto _ : state)
        benchmark::DoNotOptimize(BuildPathArrows(cells, field, GetLargeMap()));
    state.counters["cells"] = double(cells.size());
}
BENCHMARK(PathArrowsOfLargeMap)->Unit(benchmark::kMillisecond);

// The map as in the client. Around its centre there is a wall in each square of 8 x 8 units.
struct MapFixture
{
    MapFixture()
    {
        const Ref<Object> host = Object::Create("Map");
        const Ref<MapConfig> config = host->Add<MapConfig>();
        config->Name = "map";
        config->Size = GetLargeMap().Sectors();
        // Sectors are named by column and row, three digits each.
        for (int x = 0; x < GetLargeMap().Sectors().x; ++x)
            for (int y = 0; y < GetLargeMap().Sectors().y; ++y)
                Object::Create(fmt::format("{:06}", x * 1000 + y), host)->Add<MapHeight>()->Sector =
                    Asset<SectorGrids>(std::const_pointer_cast<SectorGrids>(GetLargeMap().GetSector({x, y})));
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
    ~MapFixture()
    {
        for (Scene* scene : Scene::All())
            scene->DestroyRoots();
    }
    MapManager map;
};

void HeightWithObjects(benchmark::State& state)
{
    const MapFixture fixture;
    int i = 0;
    for (auto _ : state)
    {
        ++i;
        benchmark::DoNotOptimize(fixture.map.GetHeight(-700.0f - float(i % 560), 700.0f + float(i / 7 % 560)));
    }
}
BENCHMARK(HeightWithObjects);

// Finds a position for the soul of a dead character. Free ground all around is the slowest case.
void FindSoulPosition(benchmark::State& state)
{
    const MapFixture fixture;
    GameMain::Testing::FakeEntity body(7);
    body.AnswerGetPixelPosition = {-934, fixture.map.GetHeight(-934, 928), 928}; // the middle of a clearing
    float maxDistance = 0;
    for (auto _ : state)
        maxDistance =
            std::max(maxDistance, glm::distance(SceneMainUI::GetSoulPosition(body), body.AnswerGetPixelPosition));
    state.counters["distance"] = maxDistance;
}
BENCHMARK(FindSoulPosition)->Unit(benchmark::kMillisecond);
}
