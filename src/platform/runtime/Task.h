// Tasks: results that come later, from any thread.
#pragma once
#include "runtime/Clock.h"
#include "runtime/Guard.h"
#include "runtime/MainQueue.h"
#include "runtime/Routine.h"
#include <optional>
#include <variant>

namespace Platform
{
enum class TaskStatus : uint8_t { Running, Done, Faulted, Cancelled };

namespace Detail
{
// A callback for the end of a task.
struct Waiter
{
    void (*resume)(void* target, int32_t ownerId);
    void* target;
    int32_t ownerId; // `resume` must do nothing if this owner is dead; 0 = no owner
    bool onPool;     // resume on a pool thread, where it began to wait; false = on the main thread
};

struct TaskState
{
    std::atomic<TaskStatus> status = TaskStatus::Running;
    std::atomic<bool> isObserved = false; // the result was requested, so a failure needn't be logged
    std::mutex lock;
    std::vector<std::exception_ptr> failures; // one if the task is Faulted, else none
    std::vector<Waiter> waiters;

    ~TaskState();
    bool Ended() const { return status.load(std::memory_order_acquire) != TaskStatus::Running; }
    bool Wait(Waiter waiter); // returns false, and ignores the waiter, if the task has ended already
    void ThrowIfFailed();     // or if it was cancelled
    static void Resume(const std::vector<Waiter>& waiters);

    // Ends the task and resumes its waiters; `storeResult` runs under the lock. Returns false if it had ended already.
    template<class F> bool End(TaskStatus result, F storeResult)
    {
        std::vector<Waiter> resumed;
        {
            const std::lock_guard hold(lock);
            if (Ended()) return false;
            storeResult();
            status.store(result, std::memory_order_release);
            resumed.swap(waiters);
        }
        Resume(resumed);
        return true;
    }
};
template<class T> struct ValueState : TaskState
{
    std::optional<T> value;
};
template<> struct ValueState<void> : TaskState
{
    std::optional<std::monostate> value;
};
template<class T> struct TaskPromise;
}

// A result that comes later. Waiters resume inside the call that ends the task if that is on the main thread, else in
// the main queue. A coroutine that waits on a pool thread resumes in the pool. A task coroutine that is a member of an
// owner is cancelled when it would go on after the owner's death. A failure is logged if nothing requests the result.
template<class T = void> class [[nodiscard]] Task
{
public:
    using promise_type = Detail::TaskPromise<T>;
    using State = Detail::ValueState<T>;
    explicit Task(std::shared_ptr<State> state) : _state(std::move(state)) {}

    TaskStatus Status() const { return _state->status; }
    bool Ended() const { return _state->Ended(); }
    std::vector<std::exception_ptr> Failures() const
    {
        const std::lock_guard hold(_state->lock);
        _state->isObserved = true;
        return _state->failures;
    }
    T Result() const // throws the exception with which the task has failed; call it only when the task has ended
    {
        _state->ThrowIfFailed();
        if constexpr (!std::is_void_v<T>) return *_state->value;
    }
    // Calls the handler with the task; at once if it has ended.
    template<Owner O, class F> void OnEnd(const O& owner, F handler) const
    {
        struct Call
        {
            F handler;
            Task task;
        };
        auto* call = new Call{std::move(handler), *this};
        const auto run = [](void* target, int32_t ownerId) {
            const std::unique_ptr<Call> owned(static_cast<Call*>(target));
            if (IsAlive(ownerId)) owned->handler(owned->task);
        };
        const bool isWaiting =
            _state->Wait({.resume = run, .target = call, .ownerId = OwnerId(owner), .onPool = false});
        if (!isWaiting) run(call, OwnerId(owner));
    }

    // Lets a routine await the task.
    struct RoutineAwaiter
    {
        std::shared_ptr<State> state;
        RoutineRun& run;
        bool await_ready() const { return state->Ended(); }
        bool await_suspend(std::coroutine_handle<>)
        {
            const auto resume = [](void* target, int32_t id) {
                if (IsAlive(id)) static_cast<RoutineRun*>(target)->Resume();
            };
            run.WaitFor(ResumePoint::None);
            return state->Wait({.resume = resume, .target = &run, .ownerId = run.Id(), .onPool = false});
        }
        T await_resume() const { return Task(state).Result(); }
    };
    RoutineAwaiter WaitIn(RoutineRun& run) const { return {_state, run}; }

private:
    template<class> friend struct Detail::TaskPromise;
    std::shared_ptr<State> _state;
};

// Ends a task. The first result counts; later calls return false. Destroying a source without a result cancels its
// task.
template<class T = void> class TaskSource
{
public:
    TaskSource() = default;
    TaskSource(TaskSource&&) = default;
    TaskSource& operator=(TaskSource&& other) noexcept
    {
        std::swap(_state, other._state);
        return *this;
    }
    ~TaskSource()
    {
        if (_state) Cancel();
    }
    Platform::Task<T> Task() const { return Platform::Task<T>(_state); }
    template<class... V> bool Set(V... value)
    {
        return _state->End(TaskStatus::Done, [&] { _state->value.emplace(std::move(value)...); });
    }
    bool Fail(std::exception_ptr e)
    {
        return _state->End(TaskStatus::Faulted, [&] { _state->failures.push_back(e); });
    }
    bool Cancel()
    {
        return _state->End(TaskStatus::Cancelled, [] {});
    }

private:
    std::shared_ptr<Detail::ValueState<T>> _state = std::make_shared<Detail::ValueState<T>>();
};

template<class T> Task<std::decay_t<T>> Completed(T value)
{
    TaskSource<std::decay_t<T>> source;
    source.Set(std::move(value));
    return source.Task();
}

Task<> Delay(double seconds); // real time; ends right after a frame's main queue
void EndDueDelays();          // for the frame loop

// ---- what a task coroutine can await, besides another task

// Continues in the next frame's main queue; on a pool thread, later in the pool.
struct Yield
{
};
// Continue on another thread, or at once if this is the right one.
struct SwitchToPool
{
};
struct SwitchToMain
{
};

namespace Detail
{
bool OnPoolThread();
void ResumeOnThread(void (*resume)(void*, int32_t), void* target, bool onPool);

// A promise has either return_value or return_void, which can't be chosen in one class.
template<class T> struct ReturnValue
{
    template<class V> void return_value(V&& v) { result.emplace(std::forward<V>(v)); }
    std::optional<T> result;
};
template<> struct ReturnValue<void>
{
    void return_void() {}
};

// The state of a task coroutine.
template<class T> struct TaskPromise : ReturnValue<T>
{
    std::shared_ptr<ValueState<T>> state = std::make_shared<ValueState<T>>();
    std::exception_ptr error;
    // ID of the owner whose member function this is, 0 = none. The coroutine never continues after the owner's death.
    int32_t ownerId = 0;

    TaskPromise() = default;
    template<class First, class... Rest> TaskPromise(First& first, Rest&...)
    {
        if constexpr (Owner<std::remove_cvref_t<First>>) ownerId = OwnerId(first);
    }
    static void* operator new(size_t size) { return FramePool::Allocate(size); }
    static void operator delete(void* p, size_t size) { FramePool::Free(p, size); }
    Task<T> get_return_object() { return Task<T>(state); }
    std::suspend_never initial_suspend() noexcept { return {}; }
    void unhandled_exception() { error = std::current_exception(); }

    // Ends the task. Frees the coroutine's frame before that, because a waiter may run for long.
    struct FinalStep
    {
        bool await_ready() const noexcept { return false; }
        void await_suspend(std::coroutine_handle<TaskPromise> h) noexcept
        {
            TaskPromise& p = h.promise();
            auto state = std::move(p.state);
            auto error = std::move(p.error);
            if constexpr (std::is_void_v<T>)
            {
                h.destroy();
                if (!error) return void(state->End(TaskStatus::Done, [] {}));
            }
            else
            {
                auto result = std::move(p.result);
                h.destroy();
                if (!error) return void(state->End(TaskStatus::Done, [&] { state->value = std::move(result); }));
            }
            try
            {
                std::rethrow_exception(error);
            }
            catch (const TaskCancelled&)
            {
                state->End(TaskStatus::Cancelled, [] {});
            }
            catch (...)
            {
                state->End(TaskStatus::Faulted, [&] { state->failures.push_back(error); });
            }
        }
        void await_resume() const noexcept {}
    };
    FinalStep final_suspend() noexcept { return {}; }

    static void Resume(void* frame, int32_t)
    {
        const auto h = std::coroutine_handle<TaskPromise>::from_address(frame);
        const int32_t ownerId = h.promise().ownerId;
        // On a pool thread it continues, and is cancelled when it returns to the main thread.
        if (!ownerId || OnPoolThread() || IsAlive(ownerId)) return h.resume();
        const auto state = std::move(h.promise().state);
        h.destroy();
        state->End(TaskStatus::Cancelled, [] {});
    }

    template<class U> struct TaskAwaiter
    {
        Task<U> task;
        std::shared_ptr<ValueState<U>> state;
        bool await_ready() const { return state->Ended(); }
        bool await_suspend(std::coroutine_handle<TaskPromise> h)
        {
            // Another thread may resume and end the coroutine, and so destroy this object, before Wait returns.
            const auto kept = state;
            return kept->Wait({.resume = &Resume, .target = h.address(), .ownerId = 0, .onPool = OnPoolThread()});
        }
        U await_resume() const { return task.Result(); }
    };
    // Continues in the pool or in the main queue.
    struct SwitchThread
    {
        bool toPool;
        bool always; // false: continues at once if it is on such a thread already
        bool await_ready() const { return !always && toPool == OnPoolThread(); }
        void await_suspend(std::coroutine_handle<TaskPromise> h) const { ResumeOnThread(&Resume, h.address(), toPool); }
        void await_resume() const noexcept {}
    };
    template<class U> TaskAwaiter<U> await_transform(Task<U> task)
    {
        auto inner = task._state;
        return {std::move(task), std::move(inner)};
    }
    SwitchThread await_transform(Yield) { return {.toPool = OnPoolThread(), .always = true}; }
    SwitchThread await_transform(SwitchToPool) { return {.toPool = true, .always = false}; }
    SwitchThread await_transform(SwitchToMain) { return {.toPool = false, .always = false}; }
};
}

// Returns the index of the first task that ends.
template<class T> Task<size_t> WhenAny(const std::vector<Task<T>>& tasks)
{
    struct First
    {
        TaskSource<size_t> source;
        Lifetime Life;
    };
    auto first = std::make_shared<First>();
    for (size_t i = 0; i < tasks.size(); ++i)
        tasks[i].OnEnd(*first, [first, i](const Task<T>&) { first->source.Set(i); });
    return first->source.Task();
}
}

template<class T, class... Args> struct std::coroutine_traits<Platform::Task<T>, Args...>
{
    static_assert(Platform::Detail::HasSafeArguments<Args...>,
                  "a task coroutine takes its arguments by value and is a member only of an owner");
    using promise_type = Platform::Detail::TaskPromise<T>;
};
