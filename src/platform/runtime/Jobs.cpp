#include "runtime/Jobs.h"
#include "runtime/Guard.h"
#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace Platform
{
namespace
{
void Pause() // a short wait in a spin loop; yielding the core would cost a time slice
{
#if defined(__x86_64__)
    __builtin_ia32_pause();
#elif defined(__aarch64__)
    asm volatile("yield");
#endif
}

// A spin lock. It is nearly always held for a few instructions only, so spinning costs less than sleeping.
class ShortLock
{
public:
    void lock()
    {
        for (int tries = 0; _taken.test_and_set(std::memory_order_acquire); ++tries)
            if (tries % 64 < 63)
                Pause();
            else
                std::this_thread::yield(); // every 64th time: the thread that holds the lock may not be running
    }
    void unlock() { _taken.clear(std::memory_order_release); }

private:
    std::atomic_flag _taken;
};

struct Job
{
    alignas(std::max_align_t) std::byte function[Jobs::MaxFunctionSize]; // the caller's function object
    Jobs::Calls calls;                                                   // what can be done with it
    size_t count = 0;                                                    // number of indices to work on
    size_t batch = 1;                 // number of indices that a thread takes at once: a piece
    std::atomic<size_t> next = 0;     // first index that no thread has taken; not below `count` once all are taken
    uint32_t running = 0;             // number of threads that work on it
    uint32_t blockedBy = 0;           // number of unfinished jobs that must end first
    uint32_t generation = 1;          // grows when it ends, because the entry is used again: see JobHandle
    std::vector<uint32_t> dependents; // jobs that wait for this one
};

// A thread holds the lock while it joins or leaves a job; in between it takes pieces without the lock.
struct Scheduler
{
    ShortLock lock;
    std::condition_variable_any changed;
    std::deque<Job> jobs;              // entries are reused
    std::vector<uint32_t> free, ready; // indices in `jobs`: unused ones; those with pieces that a thread may take
    std::vector<std::thread> threads;
    std::optional<unsigned> wantedThreads; // see SetWorkers()
    std::atomic<uint32_t> changeCount = 0; // grows when a job becomes ready or ends
    uint32_t sleepingThreads = 0;
    bool stop = false;

    bool IsDone(JobHandle job) const { return job.generation == 0 || jobs[job.index].generation != job.generation; }

    void NotifyChange()
    {
        ++changeCount;
        if (sleepingThreads) changed.notify_all();
    }
    // Waits for a change of `changeCount`. Spins at first: jobs often follow each other, and waking a thread takes
    // longer than a small job.
    void WaitForChange(std::unique_lock<ShortLock>& hold)
    {
        constexpr std::chrono::microseconds SpinTime(50);
        const uint32_t seen = changeCount;
        hold.unlock();
        for (const auto end = std::chrono::steady_clock::now() + SpinTime;
             changeCount == seen && std::chrono::steady_clock::now() < end;)
            for (int i = 0; i < 100 && changeCount == seen; ++i)
                Pause(); // reading the clock takes long on some machines
        hold.lock();
        ++sleepingThreads;
        changed.wait(hold, [&] { return changeCount != seen; });
        --sleepingThreads;
    }
    void MakeReady(uint32_t index)
    {
        if (!jobs[index].count) return Finish(index);
        ready.push_back(index);
        NotifyChange();
    }
    void Finish(uint32_t index)
    {
        Job& job = jobs[index];
        job.calls.end(job.function);
        ++job.generation;
        for (const uint32_t other : job.dependents)
            if (--jobs[other].blockedBy == 0) MakeReady(other);
        job.dependents.clear();
        free.push_back(index);
        NotifyChange();
    }
    // Takes pieces of a job until there are none left, or `maxPieces`. The lock is released while they run.
    void Run(std::unique_lock<ShortLock>& hold, uint32_t index, size_t maxPieces)
    {
        Job& job = jobs[index];
        ++job.running;
        hold.unlock();
        for (size_t pieces = 0; pieces < maxPieces; ++pieces)
        {
            const size_t begin = job.next.fetch_add(job.batch);
            if (begin >= job.count) break;
            Guard("Job", [&] { job.calls.run(job.function, begin, std::min(begin + job.batch, job.count)); });
        }
        hold.lock();
        const bool areAllTaken = job.next >= job.count;
        if (areAllTaken) std::erase(ready, index);
        if (--job.running == 0 && areAllTaken) Finish(index);
    }
    void RunWorker()
    {
        for (std::unique_lock hold(lock); !stop;)
            if (ready.empty())
                WaitForChange(hold);
            else
                Run(hold, ready.back(), SIZE_MAX);
    }
    void EnsureThreads()
    {
        const unsigned count = wantedThreads.value_or(std::max(2u, std::thread::hardware_concurrency()) - 1);
        while (threads.size() < count)
            threads.emplace_back([this] { RunWorker(); });
    }
};
Scheduler& scheduler = *new Scheduler; // never freed: workers may still wait on it while the process ends
}

JobHandle Jobs::Schedule(size_t count, size_t batch, std::initializer_list<JobHandle> after, void* fn, Calls calls)
{
    const std::lock_guard hold(scheduler.lock);
    scheduler.EnsureThreads();
    if (scheduler.free.empty())
    {
        scheduler.free.push_back(uint32_t(scheduler.jobs.size()));
        scheduler.jobs.emplace_back();
    }
    const uint32_t index = scheduler.free.back();
    scheduler.free.pop_back();
    Job& job = scheduler.jobs[index];
    const JobHandle handle{index, job.generation};
    job.calls = calls;
    job.calls.move(job.function, fn);
    job.count = count;
    job.batch = std::clamp<size_t>(batch, 1, std::max<size_t>(count, 1));
    job.next = 0;
    for (const JobHandle& other : after)
        if (!scheduler.IsDone(other))
        {
            scheduler.jobs[other.index].dependents.push_back(index);
            ++job.blockedBy;
        }
    if (job.blockedBy == 0) scheduler.MakeReady(index);
    return handle;
}

bool Jobs::IsDone(JobHandle job)
{
    const std::lock_guard hold(scheduler.lock);
    return scheduler.IsDone(job);
}

void Jobs::Complete(JobHandle job)
{
    std::unique_lock hold(scheduler.lock);
    while (!scheduler.IsDone(job))
        if (std::ranges::find(scheduler.ready, job.index) != scheduler.ready.end())
            scheduler.Run(hold, job.index, SIZE_MAX);
        else if (!scheduler.ready.empty())
            scheduler.Run(hold, scheduler.ready.back(), 1); // another job's piece: perhaps ours waits for that job
        else
            scheduler.WaitForChange(hold);
}

void Jobs::SetWorkers(std::optional<unsigned> count)
{
    {
        const std::lock_guard hold(scheduler.lock);
        scheduler.stop = true;
        scheduler.NotifyChange();
    }
    for (std::thread& thread : scheduler.threads)
        thread.join();
    scheduler.threads.clear();
    scheduler.stop = false;
    scheduler.wantedThreads = count;
}
}
