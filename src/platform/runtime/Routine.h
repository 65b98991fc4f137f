// Routines: coroutines that wait for frames, seconds, tests, tasks and each other.
//
//     Routine CameraController::BlendZoom(float goal, float duration)
//     {
//         for (float time = 0; time < duration; time += co_await NextFrame{}) ...
//     }
//     Start(*this, BlendZoom(5, 0.3f));
//
// Stop() and exceptions end a routine for good; so does hiding or destroying its component's object.
#pragma once
#include "runtime/Component.h"
#include "runtime/FramePool.h"
#include "runtime/RoutineChecks.h"
#include <coroutine>
#include <exception>
#include <vector>

namespace Platform
{
// ---- what a routine can await, besides a task, another routine or a routine's handle

// The result of co_await is the frame's time step in seconds.
struct NextFrame
{
};
// Game time; waits at least one frame.
struct Seconds
{
    float seconds;
};
// Real time, which also passes while the game is paused; waits at least one frame.
struct RealSeconds
{
    float seconds;
};
struct FixedStep
{
};
struct EndOfFrame
{
};
// Both test at once, and then once a frame.
template<class Test> struct Until
{
    Test test;
    bool KeepWaiting() { return !test(); }
};
template<class Test> struct While
{
    Test test;
    bool KeepWaiting() { return test(); }
};
template<class Test> Until(Test) -> Until<Test>;
template<class Test> While(Test) -> While<Test>;
// Any object with KeepWaiting(), such as a transfer, can be awaited in the same way.
template<class T>
concept Condition = requires(T& t) {
    { t.KeepWaiting() } -> std::convertible_to<bool>;
};

struct RoutinePromise;

// A routine that isn't started yet. It runs once it is passed to Start(), or awaited by another routine.
class [[nodiscard("start it or wait for it")]] Routine
{
public:
    using promise_type = RoutinePromise;
    explicit Routine(std::coroutine_handle<RoutinePromise> frame) : _frame(frame) {}
    Routine(Routine&& other) noexcept : _frame(std::exchange(other._frame, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept
    {
        std::swap(_frame, other._frame);
        return *this;
    }
    ~Routine();

private:
    friend struct RoutineRun;
    friend struct RoutinePromise;
    std::coroutine_handle<RoutinePromise> _frame;
};

using RoutineHandle = Ref<RoutineRun>; // null once the routine has ended

// Starts a routine. The part before its first wait runs inside the call. On a hidden object nothing starts, with a
// warning.
RoutineHandle Start(Component& owner, Routine routine);
// Stops the handle's routine and starts another. The handle is set before the new one runs, which may itself call
// Restart().
void Restart(RoutineHandle& handle, Component& owner, Routine routine);
void Stop(RoutineHandle handle); // also from inside the routine: the running part finishes first
void StopAll(Component& owner);

// Where in the frame a waiting routine continues. None = at no fixed point: what it awaits calls Resume().
enum class ResumePoint : uint8_t { Frame, Fixed, End, None };

// A started routine with the inner routines that it awaits. One loop resumes them all, so that long chains don't grow
// the stack.
struct RoutineRun final : Referable
{
    RoutineRun(Component& owner, Routine routine);
    void RunToNextWait();
    void Stop();
    // Lets it continue at this point, once game time has reached `until` and `keepWaiting(condition)` returns false.
    void WaitFor(ResumePoint point, double until = 0, bool (*keepWaiting)(void*) = nullptr, void* condition = nullptr);
    void Resume() // ends its wait
    {
        WaitFor(ResumePoint::None);
        RunToNextWait();
    }

    Component* owner;
    RoutineRun *next, *previous = nullptr; // other routines of the same owner
    Routine root;
    RoutinePromise* leaf;                 // the innermost routine, which runs
    bool (*keepWaiting)(void*) = nullptr; // null = it waits for no condition
    void* condition = nullptr;            // argument of `keepWaiting`
    std::exception_ptr conditionError;    // thrown by `keepWaiting`
    std::vector<Ref<RoutineRun>> waiters; // routines that await the end of this one
    uint32_t slotIndex;                   // in Routines::_slots
    bool running = false;                 // its code is on the stack
    bool hasFinished = false;             // ended by its last line or an exception; false = it runs or was stopped

private:
    friend class Routines;
    void Free();
};

// The state of one routine's coroutine.
struct RoutinePromise
{
    RoutinePromise* outer = nullptr; // the routine that awaits this one, null for the started one
    RoutineRun* run = nullptr;       // null until it starts
    std::exception_ptr error;
    // ID of the owner whose member function this is, 0 = none. The routine never continues after the owner's death.
    int32_t ownerId = 0;

    RoutinePromise() = default;
    template<class First, class... Rest> RoutinePromise(First& first, Rest&...)
    {
        if constexpr (Owner<std::remove_cvref_t<First>>) ownerId = OwnerId(first);
    }
    static void* operator new(size_t size) { return FramePool::Allocate(size); }
    static void operator delete(void* p, size_t size) { FramePool::Free(p, size); }

    auto Frame() { return std::coroutine_handle<RoutinePromise>::from_promise(*this); }
    Routine get_return_object() { return Routine(Frame()); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    // Awaiters: await_transform, below, chooses one by the type of what the routine awaits.
    struct PointAwaiter
    {
        RoutineRun& run;
        ResumePoint point;
        double until = 0;
        bool await_ready() const noexcept { return false; }
        void await_suspend(std::coroutine_handle<>) { run.WaitFor(point, until); }
        void await_resume() const noexcept {}
    };
    struct FrameAwaiter : PointAwaiter
    {
        float await_resume() const noexcept;
    };
    template<class C> struct ConditionAwaiter
    {
        RoutineRun& run;
        C condition;
        bool testAtOnce = true;
        bool await_ready() { return testAtOnce && !condition.KeepWaiting(); }
        void await_suspend(std::coroutine_handle<>)
        {
            run.WaitFor(
                ResumePoint::Frame, 0, [](void* c) -> bool { return static_cast<C*>(c)->KeepWaiting(); }, &condition);
        }
        void await_resume()
        {
            if (run.conditionError) std::rethrow_exception(std::exchange(run.conditionError, nullptr));
        }
    };
    struct RealDeadline
    {
        double time;
        bool KeepWaiting() const;
    };
    struct InnerRoutineAwaiter
    {
        Routine inner;
        RoutinePromise& outer;
        bool await_ready() const noexcept { return false; }
        void await_suspend(std::coroutine_handle<>)
        {
            RoutinePromise& p = inner._frame.promise();
            p.outer = &outer;
            p.run = outer.run;
            outer.run->leaf = &p;
        }
        void await_resume()
        {
            if (auto e = inner._frame.promise().error) std::rethrow_exception(e);
        }
    };
    struct HandleAwaiter
    {
        RoutineRun& run;
        RoutineHandle other;
        bool await_ready() const noexcept { return !other; }
        void await_suspend(std::coroutine_handle<>)
        {
            run.WaitFor(ResumePoint::None);
            other->waiters.push_back(run);
        }
        void await_resume() const noexcept {}
    };

    FrameAwaiter await_transform(NextFrame) { return {{*run, ResumePoint::Frame}}; }
    PointAwaiter await_transform(Seconds wait);
    ConditionAwaiter<RealDeadline> await_transform(RealSeconds wait);
    PointAwaiter await_transform(FixedStep) { return {*run, ResumePoint::Fixed}; }
    PointAwaiter await_transform(EndOfFrame) { return {*run, ResumePoint::End}; }
    template<Condition C> ConditionAwaiter<C> await_transform(C condition) { return {*run, std::move(condition)}; }
    InnerRoutineAwaiter await_transform(Routine inner) { return {std::move(inner), *this}; }
    HandleAwaiter await_transform(RoutineHandle other) { return {*run, other}; }
    template<class T>
        requires requires(T t, RoutineRun& r) { t.WaitIn(r); }
    auto await_transform(T task)
    {
        return task.WaitIn(*run);
    }
};

inline Routine::~Routine()
{
    if (_frame) _frame.destroy();
}
}

template<class... Args> struct std::coroutine_traits<Platform::Routine, Args...>
{
    static_assert(Platform::Detail::HasSafeArguments<Args...>,
                  "a routine takes its arguments by value and is a member only of an owner");
    using promise_type = Platform::RoutinePromise;
};
