#include "runtime/Pool.h"
#include "runtime/Clock.h"
#include "runtime/Guard.h"
#include <condition_variable>
#include <deque>
#include <thread>

namespace Platform
{
namespace
{
struct Workers
{
    std::mutex lock;
    std::condition_variable changed;
    std::deque<Action> actions;
    std::vector<std::thread> threads;
    size_t running = 0;
    bool closed = false;

    void Work();
};
Workers& workers = *new Workers; // never freed: a thread may still look at it while the process ends
thread_local bool isPoolThread = false;

void Workers::Work()
{
    isPoolThread = true;
    for (std::unique_lock hold(lock);;)
    {
        changed.wait(hold, [&] { return closed || !actions.empty(); });
        if (closed) return;
        {
            Action action = std::move(actions.front()); // ends before `lock` is taken: its values may call Queue()
            actions.pop_front();
            ++running;
            hold.unlock();
            Guard("Pool", action);
        }
        hold.lock();
        --running;
    }
}
}

bool Pool::OnPoolThread() { return isPoolThread; }

bool Pool::Queue(Action action)
{
    const std::lock_guard hold(workers.lock);
    if (workers.closed) return false;
    if (workers.threads.empty())
        for (unsigned i = 0; i < std::clamp(std::thread::hardware_concurrency() / 2, 2u, 4u); ++i)
            workers.threads.emplace_back([] { workers.Work(); });
    workers.actions.push_back(std::move(action));
    workers.changed.notify_one();
    return true;
}

bool Pool::IsIdle()
{
    const std::lock_guard hold(workers.lock);
    return !workers.running && workers.actions.empty();
}

void Pool::Close()
{
    std::deque<Action> dropped; // destroyed after unlocking: destructors of captured values may call us
    {
        const std::lock_guard hold(workers.lock);
        workers.closed = true;
        dropped.swap(workers.actions);
    }
    workers.changed.notify_all();
    for (std::thread& thread : workers.threads)
        thread.join();
    workers.threads.clear();
}

void CancelToken::CancelAfter(std::chrono::milliseconds time) const
{
    _state->deadline = (Clock::Ticks() + time).count();
}
bool CancelToken::Cancelled() const { return _state->cancelled || Clock::Ticks().count() >= _state->deadline; }
}
