#pragma once
#include "core/Log.h"
#include "runtime/Object.h"
#include "runtime/Pool.h"

namespace Platform
{
class Label;
}

namespace VuriZaz
{
// Game: the main thread. Async: threads of the pool.
ENUMERATION(ExecutionContext, int32_t, Game, Async)

class AsyncRoutine;

// How a routine continues after a step: in a given context, or after anything that a Platform::Routine can wait for.
struct AsyncInstruction
{
    enum class Wait : uint8_t { None, Condition, Routine, FixedStep, EndOfFrame };

    AsyncInstruction() = default; // same context; on the main thread in the next frame
    AsyncInstruction(ExecutionContext next) : context(next) {}
    AsyncInstruction(AsyncRoutine inner); // starts `inner` now and waits for it
    template<class T>
        requires(!std::same_as<T, AsyncInstruction>)
    AsyncInstruction(T awaited) : kind(KindOf<T>()), wait(WaitFor(std::move(awaited)))
    {
    }

    std::optional<ExecutionContext> context; // of the next step; none = unchanged
    std::shared_ptr<AsyncRoutine> inner;     // null = no routine to run first
    Wait kind = Wait::None;
    std::optional<Platform::Routine> wait; // ends when the next step may run

private:
    template<class T> static constexpr Wait KindOf()
    {
        if (std::same_as<T, RoutineHandle>) return Wait::Routine;
        if (std::same_as<T, FixedStep>) return Wait::FixedStep;
        if (std::same_as<T, EndOfFrame>) return Wait::EndOfFrame;
        return Wait::Condition;
    }
    template<class T> static Platform::Routine WaitFor(T awaited) { co_await std::move(awaited); }
};

// Long work cut into steps, which may change between the main thread and pool threads. The game itself uses Routine and
// Pool; this one also limits the time that all steps of a frame take.
//
//     AsyncRoutine BuildTiles(std::vector<Tile> tiles)
//     {
//         co_yield Async::ToAsync; // from here on, the routine may use only its own data
//         for (Tile& tile : tiles) { tile.Compress(); co_yield {}; }
//         co_yield Async::ToGame;
//         for (Tile& tile : tiles) { tile.Show(); co_yield {}; }
//     }
//     Async::Run(BuildTiles(tiles));
class [[nodiscard("run it")]] AsyncRoutine
{
public:
    struct promise_type
    {
        promise_type() = default; // otherwise it would be built from the routine's arguments
        AsyncRoutine get_return_object()
        {
            return AsyncRoutine(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() const noexcept { return {}; }
        std::suspend_always final_suspend() const noexcept { return {}; }
        std::suspend_always yield_value(AsyncInstruction instruction)
        {
            next = std::move(instruction);
            return {};
        }
        void return_void() const {}
        [[noreturn]] void unhandled_exception() const { throw; } // leaves through Step()
        void await_transform(auto&&) = delete;                   // routines wait with co_yield
        AsyncInstruction next;
    };

    AsyncRoutine(AsyncRoutine&& other) noexcept : _frame(std::exchange(other._frame, nullptr)) {}
    ~AsyncRoutine()
    {
        if (_frame) _frame.destroy();
    }

    bool Step() // runs to the next yield; false once the routine has ended
    {
        _frame.resume();
        return !_frame.done();
    }
    AsyncInstruction& Yielded() const { return _frame.promise().next; }

private:
    explicit AsyncRoutine(std::coroutine_handle<promise_type> frame) : _frame(frame) {}
    std::coroutine_handle<promise_type> _frame;
};
inline AsyncInstruction::AsyncInstruction(AsyncRoutine other)
    : inner(std::make_shared<AsyncRoutine>(std::move(other))), kind(Wait::Routine)
{
}

// Steps in the game context share a time budget per frame. Steps beyond it wait for the next frame, after those that
// are already waiting. Main thread.
class Async final : public Component
{
public:
    static constexpr ExecutionContext ToAsync = ExecutionContext::Async, ToGame = ExecutionContext::Game;

    // Runs the first step at once, or in the next frame if the budget is spent. Other routines can wait for the handle.
    static RoutineHandle Run(AsyncRoutine routine, ExecutionContext context = ExecutionContext::Game);
    // A step that is already running on a pool thread isn't interrupted.
    static void StopRoutine(RoutineHandle routine) { Stop(routine); }
    static ExecutionContext Context()
    {
        return Pool::OnPoolThread() ? ExecutionContext::Async : ExecutionContext::Game;
    }

    // Runs `body` for each element on pool threads, and ends when all are done. A failure is logged and counts as done.
    template<class T, class Body> static Task<> ParallelForEach(std::vector<T> elements, Body body)
    {
        std::vector<Task<>> running;
        for (T& element : elements)
            running.push_back(Pool::Run(
                [element = std::move(element), body]() mutable { Guard("ParallelForEach", [&] { body(element); }); }));
        for (const Task<>& task : running)
            co_await task;
    }

    static inline double ExecutionTimePerFrame = 0.025; // seconds
    static inline bool ThrottleGameLoopExecutionTime = true;
    static double FrameTimeSpent(); // seconds since this frame's update of routines began

    static std::string Counters();             // five lines
    static inline bool RenderDebugGUI = false; // shows the counters on the screen

    void Update(float) override;

private:
    static Async& Instance();
    Routine Drive(std::shared_ptr<AsyncRoutine> routine, ExecutionContext context);
    bool IsBudgetSpent() const { return ThrottleGameLoopExecutionTime && FrameTimeSpent() >= ExecutionTimePerFrame; }
    void ShowCounters();

    std::optional<Tick> _frameStart;
    std::vector<TaskSource<>> _waitingForNextFrame; // in the order in which they will continue
    int _active = 0;                                // number of routines that haven't ended
    int _waiting[5] = {};                           // number of routines by AsyncInstruction::Wait
    Ref<Label> _counters;                           // null while they are hidden
};

// Waits for seconds of game time, counted from its construction.
class WaitForSeconds
{
public:
    explicit WaitForSeconds(float seconds) : _time(Clock::Time() + double(seconds)) {}
    double ContinueTime() const { return _time; }
    bool KeepWaiting() const { return Clock::Time() < _time; }

private:
    double _time;
};
}

template<class... Args> struct std::coroutine_traits<VuriZaz::AsyncRoutine, Args...>
{
    static_assert((Platform::Detail::OutlivesWait<Args> && ...),
                  "a routine that changes threads takes its arguments by value and is no member");
    using promise_type = VuriZaz::AsyncRoutine::promise_type;
};
