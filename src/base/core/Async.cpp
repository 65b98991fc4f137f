#include "core/Async.h"
#include "runtime/Frame.h"

namespace VuriZaz
{
Task<> Async::Step()
{
    static Lifetime always;
    [[maybe_unused]] static const Token pass = Frame::OnPhase(Phase::Initialization, 0, always, &Async::Pass);
    return _waiting.emplace_back().Task();
}

void Async::Pass()
{
    std::swap(_waiting, _running);
    const Tick end = Clock::Ticks() + std::chrono::duration_cast<Tick>(std::chrono::duration<double>(ExecutionTimePerFrame));
    for (auto& step : _running)
        if (ThrottleGameLoopExecutionTime && Clock::Ticks() >= end) _waiting.push_back(std::move(step));
        else step.Set();
    _running.clear();
}
}
