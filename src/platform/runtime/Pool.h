#pragma once
#include "runtime/Task.h"
#include <functional>

namespace Platform
{
// Cancels work on a pool thread. Copies share their state: the caller keeps one, the work checks another between its
// steps.
class CancelToken
{
public:
    void Cancel() const { _state->cancelled = true; }
    void CancelAfter(std::chrono::milliseconds time) const;
    bool Cancelled() const;
    void Check() const
    {
        if (Cancelled()) throw TaskCancelled();
    }

private:
    struct State
    {
        std::atomic<bool> cancelled = false;
        std::atomic<int64_t> deadline = INT64_MAX; // clock ticks
    };
    std::shared_ptr<State> _state = std::make_shared<State>();
};

// A few threads for work that blocks or takes long. Such work may use only its own values.
class Pool
{
public:
    static bool Queue(Action action); // any thread; false after shutdown
    static bool OnPoolThread();
    static bool IsIdle(); // nothing runs or waits; for tests whose game time runs faster than real time
    static void Close();  // at shutdown: waits for running work, drops the rest

    // Runs `work` on a pool thread. The task gets its result or exception. It is cancelled if the token was before the
    // work began, or if the work throws TaskCancelled, as Check() does.
    template<class F> static auto Run(F work, CancelToken token = {}) -> Task<std::invoke_result_t<F>>
    {
        using Result = std::invoke_result_t<F>;
        TaskSource<Result> source;
        const auto task = source.Task();
        Queue([work = std::move(work), token, source = std::move(source)]() mutable {
            try
            {
                token.Check();
                if constexpr (std::is_void_v<Result>)
                {
                    work();
                    source.Set();
                }
                else
                    source.Set(work());
            }
            catch (const TaskCancelled&)
            {
                source.Cancel();
            }
            catch (...)
            {
                source.Fail(std::current_exception());
            }
        });
        return task;
    }
};
}
