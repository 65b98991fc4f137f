#include "runtime/Jobs.h"
#include "world/DistanceField.h"
#include <benchmark/benchmark.h>

using namespace GameMain;

namespace
{
// Square, with hills, trunks in woods and walls with gaps: three cells in ten are blocked.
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
            for (auto& height : grids->heights) height = int16_t(3000 + roll() % 500);
            for (int y = 0; y < Side; ++y)
                for (int x = 0; x < Side; ++x)
                {
                    const bool isWood = (x / 64 + y / 64) % 2, isWall = x % 64 < 12 && y % 64 > 8;
                    grids->cells[size_t(y * Side + x)] = isWall || (isWood && roll() % 3 == 0);
                }
            made.Put({sector % Sectors, sector / Sectors}, grids);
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
        for (int i = 0; i < 1'000'000; ++i) sum += map.HeightAt(float(i % 1999) * 1.01f, float(i % 1777) * 1.1f);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(AMillionTerrainHeights)->Unit(benchmark::kMillisecond);

void DistanceFieldOfALargeMap(benchmark::State& state)
{
    int64_t blocked = 0;
    for (int y = 0; y < 2048; ++y)
        for (int x = 0; x < 2048; ++x) blocked += LargeMap().IsBlocked({x, y});
    size_t reached = 0;
    for (auto _ : state)
    {
        const DistanceField field = DijkstraMap(LargeMap(), {-1000, 0, 1000}, {-30, 0, 30}, {});
        state.PauseTiming();
        reached = size_t(std::ranges::count_if(field.steps, [](int32_t steps) { return steps != DistanceField::NotReached; }));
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
        Platform::Jobs::Complete(Platform::Jobs::For(size_t(field.size.y), 16, [&field](size_t begin, size_t end) { field.MakeFlow(int(begin), int(end)); }));
}
BENCHMARK(FlowOfALargeMap)->Unit(benchmark::kMillisecond)->UseRealTime();
}
