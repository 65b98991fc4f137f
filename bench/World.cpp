#include "ContentIds.h"
#include "assets/Assets.h"
#include "data/Tables.h"
#include "tables/TableDatabase.h"
#include "testing/TestPlayer.h"
#include <benchmark/benchmark.h>

using namespace DevServer;
using namespace DevServer::Testing;

// A step of the local server, of which there are ten a second, with the given number of monsters around 20 players.
static void StepServerWorld(benchmark::State& state)
{
    Platform::Assets::Init();
    GameMain::MetaData::RegisterTables();
    Platform::TableDatabase::Load(*Platform::Assets::LoadNow<std::string>(GameMain::MetaData::DatabaseAddress));
    {
        std::string accounts; // of players with so much vitality that they survive
        for (int i = 0; i < 20; ++i)
            accounts += fmt::format(
                R"({}{{"name": "p{}", "characters": [{{"name": "P{}", "x": {}, "y": 1564, "level": 40, "vit": 90}}]}})",
                i ? "," : "", i, i, 1500 + i * 10);
        Server server(World::Read(fmt::format(R"({{"accounts": [{}]}})", accounts)));
        std::vector<std::unique_ptr<TestPlayer>> players;
        for (int i = 0; i < 20; ++i)
            players.push_back(std::make_unique<TestPlayer>(server, fmt::format("p{}", i)));
        constexpr float WanderRange = 10; // units
        for (int64_t i = 0; i < state.range(0); ++i)
            server.GameWorld.monsters.SpawnMonster(server.GameWorld, ContentIds::Wolf,
                                                   {1500 + i % 32 * 8, 1450 + i / 32 * 8}, WanderRange);
        for (auto _ : state)
        {
            state.PauseTiming();
            Platform::Clock::Skip(World::StepTime);
            state.ResumeTiming();
            server.GameWorld.Step(Now());
        }
    }
    Platform::TableDatabase::Unload();
}
BENCHMARK(StepServerWorld)->Arg(1000)->Unit(benchmark::kMicrosecond);
