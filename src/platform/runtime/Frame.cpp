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
std::vector<void (*)()> stepFunctions[size_t(FrameStep::Count)];
std::map<int, Signal<void()>> phases[2]; // by Phase; each with its handlers by order
}

void Frame::Run(double realSeconds) // NOLINT(readability-function-size): the whole order of a frame in one place
{
    // 1. Clocks and input
    ++Clock::_frame;
    Routines::BeginFrame();
    Clock::_unscaledDelta = float(realSeconds);
    Clock::_unscaledTime += realSeconds;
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
    constexpr double FixedStep = 0.02; // Clock::FixedDelta() as a double, so that no rounding errors add up
    constexpr double Tolerance = 1e-9; // for sums of frame times that should be a whole step
    Clock::_delta = Clock::FixedDelta();
    while (Clock::_fixedTime + FixedStep <= time + Tolerance)
    {
        Clock::_fixedTime += FixedStep;
        Clock::_time = Clock::_fixedTime;
        Steps::Run(FixedStepHook, Clock::_delta);
        RunStep(FrameStep::Triggers);
        Routines::ResumeDue(ResumePoint::Fixed);
    }
    setTime(); // the fixed steps have changed it

    // 4. Actions from other threads, due delays and transfers
    Tick lastCall = Clock::Ticks();
    const auto secondsSinceLastCall = [&lastCall] {
        const Tick before = std::exchange(lastCall, Clock::Ticks());
        return std::chrono::duration<double>(lastCall - before).count();
    };
    MainQueue::Drain();
    _spent.queue = secondsSinceLastCall();
    EndDueDelays();
    RunStep(FrameStep::MainQueue);
    _spent.tasks = secondsSinceLastCall();

    // 5. to 9. Events for screens, updates, tweens, routines, animations
    RunStep(FrameStep::Pointer);
    Steps::Run(UpdateHook, Clock::_delta);
    RunStep(FrameStep::Tweens);
    Routines::ResumeDue(ResumePoint::Frame);
    RunStep(FrameStep::UiAnimators);
    RunStep(FrameStep::AnimationGraphs);
    Steps::Run(LateUpdateHook, Clock::_delta);
    _spent.game = secondsSinceLastCall();

    // 10. to 12. Layout, phase Presentation, drawing
    RunStep(FrameStep::Layout);
    RunStep(FrameStep::Labels); // labels over the world make room for each other
    RunPhase(Phase::Presentation);
    RunStep(FrameStep::Drawing);

    // 13. The end: last hooks, memory, preferences
    Routines::ResumeDue(ResumePoint::End);
    DestroyBatch::EndFrame();
    Routines::RemoveEnded();
    RunStep(FrameStep::Saving);
}

void Frame::AddToStep(FrameStep step, void (*function)())
{
    auto& functions = stepFunctions[size_t(step)];
    if (std::ranges::find(functions, function) == functions.end()) functions.push_back(function);
}

void Frame::RunStep(FrameStep step)
{
    for (void (*function)() : stepFunctions[size_t(step)])
        Guard("Frame", function);
}

Signal<void()>& Frame::PhaseSignal(Phase phase, int order) { return phases[size_t(phase)][order]; }
void Frame::RunPhase(Phase phase)
{
    for (auto& [order, signal] : phases[size_t(phase)])
        signal.RaiseGuarded("Phase");
}
}
