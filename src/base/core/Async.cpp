#include "core/Async.h"
#include "ui/Canvas.h"
#include "ui/Label.h"

namespace VuriZaz
{
namespace
{
Ref<Async> instance;

// Raises a counter while this object lives.
struct ScopedCount
{
    explicit ScopedCount(int& count_) : count(count_) { ++count; }
    ScopedCount(const ScopedCount&) = delete;
    ~ScopedCount() { --count; }
    int& count;
};

// Runs steps on the pool until one has to wait or asks for the main thread. Returns false once the routine has ended.
Task<bool> StepOnPool(std::shared_ptr<AsyncRoutine> routine)
{
    co_await SwitchToPool{};
    while (routine->Step())
    {
        const AsyncInstruction& next = routine->Yielded();
        if (next.kind != AsyncInstruction::Wait::None || next.context == ExecutionContext::Game) co_return true;
        co_await Yield{};
        const bool isStopped = routine.use_count() == 1; // only this function still holds it
        if (isStopped) break;
    }
    co_return false;
}
}

Async& Async::Instance()
{
    if (!instance)
    {
        const auto host = Object::Create("Async");
        host->SetPersistent();
        instance = host->Add<Async>();
    }
    return *instance;
}

RoutineHandle Async::Run(AsyncRoutine routine, ExecutionContext context)
{
    Async& async = Instance();
    return Start(async, async.Drive(std::make_shared<AsyncRoutine>(std::move(routine)), context));
}

double Async::FrameTimeSpent()
{
    if (!instance || !instance->_frameStart) return 0;
    return std::chrono::duration<double>(Clock::Ticks() - *instance->_frameStart).count();
}

Routine Async::Drive(std::shared_ptr<AsyncRoutine> routine, ExecutionContext context)
{
    using Wait = AsyncInstruction::Wait;
    const ScopedCount active(_active);
    bool canBePostponed = true; // false for a step that belongs to a certain moment of the frame
    for (;;)
    {
        if (context == ExecutionContext::Async)
        {
            if (!co_await StepOnPool(routine)) co_return;
        }
        else
        {
            while (canBePostponed && IsBudgetSpent())
                co_await _waitingForNextFrame.emplace_back().Task();
            if (!routine->Step()) co_return;
        }

        AsyncInstruction next = std::exchange(routine->Yielded(), {});
        if (next.kind == Wait::EndOfFrame && context == ExecutionContext::Async)
        {
            Platform::Log::Write(LogLevel::Error, "Cannot wait for end of frame from an async context.");
            co_await While{[] { return true; }}; // never continues
        }
        canBePostponed = next.kind != Wait::FixedStep && next.kind != Wait::EndOfFrame;
        if (!canBePostponed) context = ExecutionContext::Game; // these waits end on the main thread
        if (next.context) context = *next.context;

        const ScopedCount waiting(_waiting[size_t(next.kind)]);
        if (next.inner)
            co_await Run(std::move(*next.inner), context);
        else if (next.wait)
            co_await std::move(*next.wait);
        else if (context == ExecutionContext::Game)
            co_await _waitingForNextFrame.emplace_back().Task();
    }
}

void Async::Update(float)
{
    _frameStart = Clock::Ticks();
    for (TaskSource<>& routine : std::exchange(_waitingForNextFrame, {}))
        routine.Set(); // continues it
    if (RenderDebugGUI || _counters) ShowCounters();
}

std::string Async::Counters()
{
    const Async* async = instance ? instance.Get() : nullptr;
    const auto waiting = [&](AsyncInstruction::Wait kind) { return async ? async->_waiting[size_t(kind)] : 0; };
    return fmt::format("Active routines: {}\nActive game loop: {}\nWaiting for condition: {}\nWaiting for other "
                       "routines: {}\nWaiting for fixed update: {}",
                       async ? async->_active : 0, async ? async->_waitingForNextFrame.size() : 0,
                       waiting(AsyncInstruction::Wait::Condition), waiting(AsyncInstruction::Wait::Routine),
                       waiting(AsyncInstruction::Wait::FixedStep));
}

void Async::ShowCounters()
{
    if (!RenderDebugGUI) return Destroy(_counters->Host()->Parent());
    if (!_counters)
    {
        const auto screen = Object::Create("Counters", Host());
        screen->Add<Canvas>()->SortingOrder = INT16_MAX;
        const auto text = Object::Create("Text", screen);
        _counters = text->Add<Label>();
        _counters->SetStyle("tiny");
        Rectangle::Of(*text)->Read("top left 12 12 400x120");
    }
    _counters->SetText(Counters());
}
}
