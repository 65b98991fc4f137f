#include "HeapMeter.h"
#include "drawing/ScreenPass.h"
#include "scenes/tests/PlayedScene.h"

namespace GameMain
{
namespace
{
struct VillageFixture : Testing::PlayedScene
{
    void TestBody() override {} // PlayedScene is made for tests
    VillageFixture()
    {
        EnterWorld();
        // The server runs in this phase, with the order 0.
        Frame::OnPhase(Phase::Initialization, -1, Life, [this] { startTime = Clock::RealTime(); });
        Frame::OnPhase(Phase::Initialization, 1, Life, [this] { serverTime += Clock::RealTime() - startTime; });
    }
    double startTime = 0, serverTime = 0; // seconds; the second is the sum of all frames
};

// A player at rest in the village. Argument 0 runs the game's frame, 1 also paints its screens.
void FrameInTheVillage(benchmark::State& state)
{
    VillageFixture village;
    Painter painter;
    const auto runFrame = [&] {
        Frame::Run(0.016);
        if (!state.range(0)) return;
        painter.Begin(Canvas::Screen());
        PaintScreens(painter);
    };
    for (int i = 0; i < 500; ++i)
        runFrame();
    village.serverTime = 0;
    const HeapMeter heap;
    for (auto _ : state)
        runFrame();
    heap.ReportAllocations(state);
    state.counters["server us"] = benchmark::Counter(village.serverTime * 1e6, benchmark::Counter::kAvgIterations);
}
BENCHMARK(FrameInTheVillage)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
}
}
