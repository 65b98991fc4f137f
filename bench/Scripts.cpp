#include "filelib/TextFileLoader.h"
#include <benchmark/benchmark.h>

// A script like those of the races, 1 MB long.
static void ParseLegacyScript(benchmark::State& state)
{
    std::string script;
    constexpr size_t Size = 1 << 20;
    for (int i = 0; script.size() < Size; i++)
    {
        script += "Group Event" + std::to_string(i) +
                  "\n{\n    MotionEventType    2\n    StartingTime       0.35\n    EffectFileName     "
                  "\"effect/hit/blow_01.mde\"\n";
        script += "    EffectPosition     0.00 -12.50 35.50\n\n    FollowingEnable    1\n}\n";
    }
    for (auto _ : state)
        benchmark::DoNotOptimize(VuriZaz::TextScript::Parse(script));
    state.SetBytesProcessed(int64_t(state.iterations() * script.size()));
}
BENCHMARK(ParseLegacyScript);
