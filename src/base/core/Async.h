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
ENUMERATION(ExecutionContext, int32_t, Game, Async)

class AsyncRoutine;

// How a routine goes on behind a step: in a context, or when something is over that a Platform::Routine can wait for.
struct AsyncInstruction
{
    enum class Wait : uint8_t { None, Condition, Routine, FixedStep, EndOfFrame };

    AsyncInstruction() = default; // as before, in the next frame
    AsyncInstruction(ExecutionContext next) : context(next) {}
    AsyncInstruction(AsyncRoutine inner); // which starts now
    template<class T>
        requires(!std::same_as<T, AsyncInstruction>)
    AsyncInstruction(T what) : kind(KindOf<T>()), wait(WaitFor(std::move(what)))
    {
    }

    std::optional<ExecutionContext> context;
    std::shared_ptr<AsyncRoutine> inner;
    Wait kind = Wait::None;
    std::optional<Platform::Routine> wait;

private:
    template<class T> static constexpr Wait KindOf()
    {
        if (std::same_as<T, RoutineHandle>) return Wait::Routine;
        return std::same_as<T, FixedStep> ? Wait::FixedStep : std::same_as<T, EndOfFrame> ? Wait::EndOfFrame : Wait::Condition;
    }
    template<class T> static Platform::Routine WaitFor(T what) { co_await std::move(what); }
};

// Long work cut into steps, which may change between the main thread and pool threads:
//
//     AsyncRoutine BuildTiles(std::vector<Tile> tiles)
//     {
//         co_yield Async::ToAsync; // from here on it touches only what is its own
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
        promise_type() = default; // else it would be made from the arguments
        AsyncRoutine get_return_object() { return AsyncRoutine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() const noexcept { return {}; }
        std::suspend_always final_suspend() const noexcept { return {}; }
        std::suspend_always yield_value(AsyncInstruction instruction)
        {
            next = std::move(instruction);
            return {};
        }
        void return_void() const {}
        [[noreturn]] void unhandled_exception() const { throw; } // out of Step
        void await_transform(auto&&) = delete;                   // it yields what it waits for
        AsyncInstruction next;
    };
    AsyncRoutine(AsyncRoutine&& other) noexcept : _frame(std::exchange(other._frame, nullptr)) {}
    ~AsyncRoutine()
    {
        if (_frame) _frame.destroy();
    }

    bool Step() // to the next yield; false: it has ended
    {
        _frame.resume();
        return !_frame.done();
    }
    AsyncInstruction& Yielded() const { return _frame.promise().next; }

private:
    explicit AsyncRoutine(std::coroutine_handle<promise_type> frame) : _frame(frame) {}
    std::coroutine_handle<promise_type> _frame;
};
inline AsyncInstruction::AsyncInstruction(AsyncRoutine other) : inner(std::make_shared<AsyncRoutine>(std::move(other))), kind(Wait::Routine) {}

// Steps in the game context share a budget in each frame. What it doesn't cover waits for the next frame, behind who is
// waiting already. Main thread.
class Async final : public Component
{
public:
    static constexpr ExecutionContext ToAsync = ExecutionContext::Async, ToGame = ExecutionContext::Game;

    // Makes the first step at once, on a pool thread if the context says so. Anything may wait for the handle.
    static RoutineHandle Run(AsyncRoutine routine, ExecutionContext context = ExecutionContext::Game);
    static void StopRoutine(RoutineHandle routine) { Stop(routine); } // a step that a pool thread is making is its last
    static ExecutionContext Context() { return Pool::OnPoolThread() ? ExecutionContext::Async : ExecutionContext::Game; }

    // The body for each element on pool threads; ends when all are done. One that fails is logged and counts as done.
    template<class T, class Body> static Task<> ParallelForEach(std::vector<T> elements, Body body)
    {
        std::vector<Task<>> running;
        for (T& element : elements)
            running.push_back(Pool::Run([element = std::move(element), body]() mutable { Guard("ParallelForEach", [&] { body(element); }); }));
        for (const Task<>& one : running) co_await one;
    }

    static inline double ExecutionTimePerFrame = 0.025; // seconds
    static inline bool ThrottleGameLoopExecutionTime = true;
    static double FrameTimeSpent(); // seconds since the steps of this frame began

    static std::string Counters();             // five lines
    static inline bool RenderDebugGUI = false; // shows them on the screen

    void Update(float) override;

private:
    static Async& Instance();
    Routine Drive(std::shared_ptr<AsyncRoutine> routine, ExecutionContext context);
    bool IsSpent() const { return ThrottleGameLoopExecutionTime && FrameTimeSpent() >= ExecutionTimePerFrame; }
    void ShowCounters();

    std::optional<Tick> _began;
    std::vector<TaskSource<>> _turns;
    int _active = 0, _waiting[5] = {}; // by AsyncInstruction::Wait
    Ref<Label> _counters;
};

// Game time, counted from its making.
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
    static_assert((Platform::Detail::OutlivesWait<Args> && ...), "a routine that changes threads takes its arguments by value and is no member");
    using promise_type = VuriZaz::AsyncRoutine::promise_type;
};
