#pragma once
#include "core/Log.h"
#include "runtime/MainQueue.h"
#include "runtime/Pool.h"

namespace VuriZaz
{
// The road of other threads to the main thread, that of every received packet: in order, once a frame.
class AsyncWorker
{
public:
    static void QueueOnMainThread(Action action)
    {
        if (action) MainQueue::Post(std::move(action));
    }

    // Works on a pool thread; `done` follows on the main thread, also behind a failure. False after shutdown.
    static bool QueueOnSubThread(Action work, Action done);
    template<class Work, class State> static bool QueueOnSubThread(Work work, State state, Action done) // `work` gets the state
    {
        return QueueOnSubThread([work = std::move(work), state = std::move(state)]() mutable { work(state); }, std::move(done));
    }
};
}
