#pragma once
#include "core/Log.h"
#include "runtime/MainQueue.h"
#include "runtime/Pool.h"

namespace VuriZaz
{
// Passes actions from other threads to the main thread, which runs them in order, once a frame. The game itself uses
// MainQueue and Pool.
class AsyncWorker
{
public:
    static void QueueOnMainThread(Action action)
    {
        if (action) MainQueue::Post(std::move(action));
    }

    // Runs `work` on a pool thread, then `done` on the main thread, even after a failure. Returns false after shutdown.
    static bool QueueOnSubThread(Action work, Action done);
    // The same for a `work` that is called with `state`.
    template<class Work, class State> static bool QueueOnSubThread(Work work, State state, Action done)
    {
        return QueueOnSubThread([work = std::move(work), state = std::move(state)]() mutable { work(state); },
                                std::move(done));
    }
};
}
