#include "runtime/Jobs.h"
#include "runtime/Guard.h"
#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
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

// A spin lock. It is held for a few instructions only, so that spinning costs less than sleeping.
class ShortLock
{
public:
    void lock()
    {
        for (int tries = 0; _taken.test_and_set(std::memory_order_acquire); ++tries)
            if (tries % 64 < 63)
                Pause();
            else
                std::this_thread::yield(); // the holder may not be running
    }
    void unlock() { _taken.clear(std::memory_order_release); }

private:
    std::atomic_flag _taken;
};

struct Job
{
    alignas(std::max_align_t) std::byte room[Jobs::Room];
    Jobs::Calls calls;
    size_t count = 0, batch = 1;
    std::atomic<size_t> next = 0; // first index that no thread has taken; not below `count` once all are taken
    uint32_t running = 0, blockedBy = 0, generation = 1;
    std::vector<uint32_t> blocks; // jobs that wait for this one
};

// A thread holds the lock while it joins or leaves a job; in between it takes pieces without the lock.
struct Scheduler
{
    ShortLock lock;
    std::condition_variable_any changed;
    std::deque<Job> jobs; // entries are reused
    std::vector<uint32_t> free, ready;
    std::vector<std::thread> threads;
    std::optional<unsigned> wanted;
    std::atomic<uint32_t> news = 0; // grows when a job becomes ready or ends
    uint32_t asleep = 0;
    bool stop = false;

    bool IsDone(JobHandle job) const { return job.generation == 0 || jobs[job.index].generation != job.generation; }

    void Tell()
    {
        ++news;
        if (asleep) changed.notify_all();
    }
    // Waits for a change of `news`. Spins at first: jobs often follow each other, and waking a thread takes longer than
    // a small job.
    void Rest(std::unique_lock<ShortLock>& hold)
    {
        constexpr std::chrono::microseconds Awake(50);
        const uint32_t seen = news;
        hold.unlock();
        for (const auto end = std::chrono::steady_clock::now() + Awake;
             news == seen && std::chrono::steady_clock::now() < end;)
            for (int i = 0; i < 100 && news == seen; ++i)
                Pause(); // reading the clock takes long on some machines
        hold.lock();
        ++asleep;
        changed.wait(hold, [&] { return news != seen; });
        --asleep;
    }
    void Unblock(uint32_t index)
    {
        if (!jobs[index].count) return End(index);
        ready.push_back(index);
        Tell();
    }
    void End(uint32_t index)
    {
        Job& job = jobs[index];
        job.calls.end(job.room);
        ++job.generation;
        for (const uint32_t other : job.blocks)
            if (--jobs[other].blockedBy == 0) Unblock(other);
        job.blocks.clear();
        free.push_back(index);
        Tell();
    }
    void Run(std::unique_lock<ShortLock>& hold, uint32_t index, size_t mostPieces)
    {
        Job& job = jobs[index];
        ++job.running;
        hold.unlock();
        for (size_t begin; mostPieces-- > 0 && (begin = job.next.fetch_add(job.batch)) < job.count;)
            Guard("Job", [&] { job.calls.run(job.room, begin, std::min(begin + job.batch, job.count)); });
        hold.lock();
        const bool isTaken = job.next >= job.count;
        if (isTaken) std::erase(ready, index);
        if (--job.running == 0 && isTaken) End(index);
    }
    void Work()
    {
        for (std::unique_lock hold(lock); !stop;)
            if (ready.empty())
                Rest(hold);
            else
                Run(hold, ready.back(), SIZE_MAX);
    }
    void EnsureThreads()
    {
        const unsigned count = wanted.value_or(std::max(1u, std::thread::hardware_concurrency() - 1));
        while (threads.size() < count)
            threads.emplace_back([this] { Work(); });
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
    job.calls.move(job.room, fn);
    job.count = count;
    job.batch = std::clamp<size_t>(batch, 1, std::max<size_t>(count, 1));
    job.next = 0;
    for (const JobHandle& other : after)
        if (!scheduler.IsDone(other))
        {
            scheduler.jobs[other.index].blocks.push_back(index);
            ++job.blockedBy;
        }
    if (job.blockedBy == 0) scheduler.Unblock(index);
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
            scheduler.Run(hold, scheduler.ready.back(), 1); // perhaps ours waits for this one
        else
            scheduler.Rest(hold);
}

void Jobs::SetWorkers(unsigned count)
{
    {
        const std::lock_guard hold(scheduler.lock);
        scheduler.stop = true;
        scheduler.Tell();
    }
    for (std::thread& thread : scheduler.threads)
        thread.join();
    scheduler.threads.clear();
    scheduler.stop = false;
    scheduler.wanted = count;
}
}
