#include "runtime/Frame.h"
#include "webapi/WebService.h"
#include <benchmark/benchmark.h>

using namespace GameMain::API;

// A frame that starts a hundred web requests at once. No server answers them.
static void StartRequests(benchmark::State& state)
{
    constexpr int Count = 100;
    int endedCount = 0;
    for (auto _ : state)
    {
        for (int i = 0; i < Count; ++i)
            WebService::Instance().SendPost("http://127.0.0.1:9/mailbox/3/77/read/5", R"({"sas":"abc","epochTime":5})",
                                            5, [&](const std::string&) { ++endedCount; }, {});
        state.PauseTiming();
        while (endedCount < Count)
            Platform::Frame::Run(0.001);
        endedCount = 0;
        state.ResumeTiming();
    }
}
BENCHMARK(StartRequests)->Unit(benchmark::kMillisecond);
