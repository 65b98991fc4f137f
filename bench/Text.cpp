#include "text/Crypto.h"
#include "text/Expression.h"
#include <benchmark/benchmark.h>

using namespace Platform;

static void EncryptKilobytes(benchmark::State& state)
{
    Aes128Ctr cipher({}, {});
    std::vector<uint8_t> kilobyte(1024);
    for (auto _ : state)
        cipher.Process(kilobyte);
    state.SetBytesProcessed(int64_t(state.iterations() * kilobyte.size()));
}
BENCHMARK(EncryptKilobytes);

static void EvaluateSkillFormula(benchmark::State& state)
{
    for (auto _ : state)
    {
        Expression formula("(300 + 1.5 * atk + 4 * lv) / 100 * (0.8 + 0.6 * k) + iq * 3");
        for (const std::string& name : formula.Variables())
            formula.Bind(name, 12.34);
        benchmark::DoNotOptimize(formula.Evaluate());
    }
}
BENCHMARK(EvaluateSkillFormula);
