#include "locale/TR.h"
#include <benchmark/benchmark.h>

using namespace GameMain;

static void TextInPlayersLanguage(benchmark::State& state)
{
    LocalizationManager manager;
    LocalizationManager::Create(manager);
    std::vector<std::string> keys;
    for (int i = 0; i < 2000; ++i) keys.push_back(fmt::format("CANNOT_DO_WITHOUT_{}", i));
    size_t next = 0;
    for (auto _ : state) benchmark::DoNotOptimize(TR::LocalizeGame(keys[++next % keys.size()]));
}
BENCHMARK(TextInPlayersLanguage);
