// Routines: coroutines that wait for frames, seconds, tests, tasks and each other.
//
//     Routine CameraController::BlendZoom(float goal, float duration)
//     {
//         for (float time = 0; time < duration; time += co_await NextFrame{}) ...
//     }
//     Start(*this, BlendZoom(5, 0.3f));
//
// A routine ends for good by Stop, an exception, or when its component's object is hidden or destroyed.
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

struct NextFrame
{
}; // co_await returns the frame's time step in seconds
struct Seconds
{
    float seconds;
}; // game time, at least one frame
struct RealSeconds
{
    float seconds;
}; // real time, also while the game is paused; at least one frame
struct FixedStep
{
};
struct EndOfFrame
{
};
template<class Test> struct Until
{
    Test test;
    bool KeepWaiting() { return !test(); }
}; // tested at once, then once a frame
template<class Test> struct While
{
    Test test;
    bool KeepWaiting() { return test(); }
};
template<class Test> Until(Test) -> Until<Test>;
template<class Test> While(Test) -> While<Test>;
template<class T>
concept Condition = requires(T& t) {
    { t.KeepWaiting() } -> std::convertible_to<bool>;
};

struct RoutinePromise;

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

// Where in the frame a waiting routine goes on. None = at no fixed point: what it awaits wakes it.
enum class ResumePoint : uint8_t { Frame, Fixed, End, None };

// A started routine with the inner routines that it awaits. One loop resumes them all, so that long chains don't grow
// the stack.
struct RoutineRun final : Referable
{
    RoutineRun(Component& owner, Routine routine);
    void Go(); // runs it up to its next wait
    void Stop();
    // Lets it go on at this point, once game time has reached `until` and `keepWaiting(condition)` returns false.
    void WaitFor(ResumePoint point, double until = 0, bool (*keepWaiting)(void*) = nullptr, void* condition = nullptr);
    void Wake() // ends its wait, and runs it up to the next one
    {
        WaitFor(ResumePoint::None);
        Go();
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
    bool endedItself = false;             // false = it was stopped

private:
    friend class Routines;
    void Free();
};

struct RoutinePromise
{
    RoutinePromise* outer = nullptr; // the routine that awaits this one, null for the started one
    RoutineRun* run = nullptr;
    std::exception_ptr error;
    int32_t self = 0; // ID of the object whose member function this is; the routine never goes on after its death

    RoutinePromise() = default;
    template<class First, class... Rest> RoutinePromise(First& first, Rest&...)
    {
        if constexpr (Owner<std::remove_cvref_t<First>>) self = OwnerId(first);
    }
    static void* operator new(size_t size) { return FramePool::Take(size); }
    static void operator delete(void* p, size_t size) { FramePool::Give(p, size); }

    auto Frame() { return std::coroutine_handle<RoutinePromise>::from_promise(*this); }
    Routine get_return_object() { return Routine(Frame()); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    struct AtPoint
    {
        RoutineRun& run;
        ResumePoint point;
        double until = 0;
        bool await_ready() const noexcept { return false; }
        void await_suspend(std::coroutine_handle<>) { run.WaitFor(point, until); }
        void await_resume() const noexcept {}
    };
    struct ForFrame : AtPoint
    {
        float await_resume() const noexcept;
    };
    template<class C> struct ForCondition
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
    struct ForInner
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
    struct ForRun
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

    ForFrame await_transform(NextFrame) { return {{*run, ResumePoint::Frame}}; }
    AtPoint await_transform(Seconds wait);
    ForCondition<RealDeadline> await_transform(RealSeconds wait);
    AtPoint await_transform(FixedStep) { return {*run, ResumePoint::Fixed}; }
    AtPoint await_transform(EndOfFrame) { return {*run, ResumePoint::End}; }
    template<Condition C> ForCondition<C> await_transform(C condition) { return {*run, std::move(condition)}; }
    ForInner await_transform(Routine inner) { return {std::move(inner), *this}; }
    ForRun await_transform(RoutineHandle other) { return {*run, other}; }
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
    static_assert(Platform::Detail::GoodArguments<Args...>,
                  "a routine takes its arguments by value and is a member only of an owner");
    using promise_type = Platform::RoutinePromise;
};
