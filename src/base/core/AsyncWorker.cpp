#include "core/AsyncWorker.h"

namespace VuriZaz
{
bool AsyncWorker::QueueOnSubThread(Action work, Action done)
{
    return Pool::Queue([work = std::move(work), done = std::move(done)]() mutable {
        try
        {
            if (work) work();
        }
        catch (const std::exception& e)
        {
            Log::Error("An exception occurred during the execution of the child thread, the exception information: {}", e.what());
        }
        QueueOnMainThread(std::move(done));
    });
}
}
