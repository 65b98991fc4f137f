#include "runtime/Task.h"
#include "runtime/Pool.h"
#include <algorithm>

namespace Platform
{
namespace Detail
{
bool OnPoolThread() { return Pool::OnPoolThread(); }

void ResumeOnThread(void (*resume)(void*, int32_t), void* target, bool onPool)
{
    const auto action = [resume, target] { resume(target, 0); }; // 0 = no owner
    if (onPool)
        Pool::Queue(action);
    else
        MainQueue::Post(action);
}

TaskState::~TaskState()
{
    if (status == TaskStatus::Faulted && !isObserved)
        Guard("A failure nobody awaited", [this] { std::rethrow_exception(failures.front()); });
}

bool TaskState::Wait(Waiter waiter)
{
    const std::lock_guard hold(lock);
    if (Ended()) return false;
    waiters.push_back(waiter);
    return true;
}

void TaskState::ThrowIfFailed()
{
    isObserved = true;
    if (status == TaskStatus::Faulted) std::rethrow_exception(failures.front());
    if (status == TaskStatus::Cancelled) throw TaskCancelled();
}

void TaskState::Resume(const std::vector<Waiter>& waiters)
{
    for (const Waiter& w : waiters)
    {
        const auto resume = [w] { w.resume(w.target, w.ownerId); };
        if (w.onPool)
            Pool::Queue(resume);
        else if (MainQueue::OnMainThread())
            Guard("Task", resume);
        else
            MainQueue::Post(resume);
    }
}
}

// ---- delays

namespace
{
struct Timer
{
    double due; // Clock::RealTime()
    TaskSource<> source;
};
std::mutex timersLock;
std::vector<Timer>& timers = *new std::vector<Timer>; // never freed: that would resume waiters at exit
}

Task<> Delay(double seconds)
{
    Timer timer{Clock::RealTime() + seconds, {}};
    const Task<> task = timer.source.Task();
    const std::lock_guard hold(timersLock);
    timers.push_back(std::move(timer));
    return task;
}

void EndDueDelays()
{
    std::vector<TaskSource<>> due;
    {
        const std::lock_guard hold(timersLock);
        const double now = timers.empty() ? 0 : Clock::RealTime();
        for (Timer& timer : timers)
            if (timer.due <= now) due.push_back(std::move(timer.source));
        if (!due.empty()) std::erase_if(timers, [now](const Timer& timer) { return timer.due <= now; });
    }
    for (TaskSource<>& source : due)
        source.Set();
}
}
