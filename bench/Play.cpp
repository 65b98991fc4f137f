#include "Heap.h"
#include "drawing/ScreenPass.h"
#include "scenes/tests/PlayedScene.h"

namespace GameMain
{
namespace
{
struct Played : Testing::PlayedScene
{
    void TestBody() override {}
    Played()
    {
        EnterWorld();
        Frame::OnPhase(Phase::Initialization, -1, Life, [this] { began = Clock::RealTime(); });
        Frame::OnPhase(Phase::Initialization, 1, Life, [this] { ofServer += Clock::RealTime() - began; });
    }
    double began = 0, ofServer = 0; // seconds
};

// A player at rest in the village. Argument 0 runs the game's frame, 1 also paints its screens.
void FrameInTheVillage(benchmark::State& state)
{
    Played play;
    Painter painter;
    const auto frame = [&] {
        Frame::Run(0.016);
        if (!state.range(0)) return;
        painter.Begin(Canvas::Screen());
        PaintScreens(painter);
    };
    for (int i = 0; i < 500; ++i)
        frame();
    play.ofServer = 0;
    const Heap before;
    for (auto _ : state)
        frame();
    before.Tell(state);
    state.counters["server us"] = benchmark::Counter(play.ofServer * 1e6, benchmark::Counter::kAvgIterations);
}
BENCHMARK(FrameInTheVillage)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);
}
}
