#include "core/AsyncWorker.h"

namespace VuriZaz
{
static void LogFailure(std::string_view reason)
{
    Log::Error("An exception occurred during the execution of the child thread, the child thread method: unnamed, the "
               "exception information: {}",
               reason);
}

bool AsyncWorker::QueueOnSubThread(Action work, Action done)
{
    return Pool::Queue([work = std::move(work), done = std::move(done)]() mutable {
        try
        {
            if (work) work();
        }
        catch (const std::exception& e)
        {
            LogFailure(e.what());
        }
        catch (...)
        {
            LogFailure("unknown");
        }
        QueueOnMainThread(std::move(done));
    });
}
}
