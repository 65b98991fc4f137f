#include "runtime/Frame.h"
#include "runtime/Clock.h"
#include "runtime/DestroyBatch.h"
#include "runtime/MainQueue.h"
#include "runtime/Routines.h"
#include "runtime/Steps.h"
#include "runtime/Task.h"
#include <algorithm>
#include <map>

namespace Platform
{
namespace
{
std::vector<void (*)()> work[size_t(FrameStep::Count)];
std::map<int, Signal<void()>> phases[2];
}

void Frame::Run(double realSeconds)
{
    // 1. Clocks and input
    ++Clock::_frame;
    Routines::BeginFrame();
    Clock::_unscaledDelta = float(realSeconds);
    Clock::_frameTime += realSeconds;
    const double step = std::min(realSeconds, Clock::LongestFrame) * double(Clock::TimeScale);
    const double time = Clock::_time + step;
    const auto setTime = [&] {
        Clock::_time = time;
        Clock::_delta = float(step);
    };
    setTime();
    RunStep(FrameStep::Input);

    // 2. Phase Initialization
    RunPhase(Phase::Initialization);

    // 3. Fixed steps, up to the frame's time
    constexpr double Fixed = 0.02;
    for (Clock::_delta = Clock::FixedDelta(); Clock::_fixedTime + Fixed <= time + 1e-9;)
    {
        Clock::_time = Clock::_fixedTime += Fixed;
        Steps::Run(FixedStepHook, Clock::_delta);
        RunStep(FrameStep::Triggers);
        Routines::Pass(Point::Fixed);
    }
    setTime();

    // 4. Actions from other threads, due delays and transfers
    Tick since = Clock::Ticks();
    const auto lap = [&since] {
        const Tick before = std::exchange(since, Clock::Ticks());
        return std::chrono::duration<double>(since - before).count();
    };
    MainQueue::Drain();
    _spent.queue = lap();
    EndDueDelays();
    RunStep(FrameStep::MainQueue);
    _spent.tasks = lap();

    // 5. to 9. Events for screens, updates, tweens, routines, animations
    RunStep(FrameStep::Pointer);
    Steps::Run(UpdateHook, Clock::_delta);
    RunStep(FrameStep::Tweens);
    Routines::Pass(Point::Frame);
    RunStep(FrameStep::UiAnimators);
    RunStep(FrameStep::AnimationGraphs);
    Steps::Run(LateUpdateHook, Clock::_delta);
    _spent.game = lap();

    // 10. to 12. Layout, phase Presentation, drawing
    RunStep(FrameStep::Layout);
    RunStep(FrameStep::Labels); // labels over the world make room for each other
    RunPhase(Phase::Presentation);
    RunStep(FrameStep::Drawing);

    // 13. The end: last hooks, memory, preferences
    Routines::Pass(Point::End);
    DestroyBatch::EndFrame();
    Routines::Pack();
    RunStep(FrameStep::Saving);
}

void Frame::Fill(FrameStep step, void (*function)())
{
    auto& all = work[size_t(step)];
    if (std::ranges::find(all, function) == all.end()) all.push_back(function);
}

void Frame::RunStep(FrameStep step)
{
    for (void (*function)() : work[size_t(step)])
        Guard("Frame", function);
}

Signal<void()>& Frame::PhaseSignal(Phase phase, int order) { return phases[size_t(phase)][order]; }
void Frame::RunPhase(Phase phase)
{
    for (auto& [order, signal] : phases[size_t(phase)])
        signal.RaiseGuarded("Phase");
}
}
