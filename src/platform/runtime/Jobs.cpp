#include "runtime/Jobs.h"
#include "runtime/Guard.h"
#include <algorithm>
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
struct Job
{
    alignas(std::max_align_t) std::byte room[Jobs::Room];
    Jobs::Calls calls;
    size_t count = 0, batch = 1, next = 0;
    uint32_t running = 0, blockedBy = 0, generation = 1;
    std::vector<uint32_t> blocks; // who waits for this one
};

// One lock for all bookkeeping; batches are meant to be far longer than it is held.
struct Scheduler
{
    std::mutex lock;
    std::condition_variable changed;
    std::deque<Job> jobs; // records are used again
    std::vector<uint32_t> free, ready;
    std::vector<std::thread> threads;
    std::optional<unsigned> wanted;
    bool stop = false;

    bool IsDone(JobHandle job) const { return job.generation == 0 || jobs[job.index].generation != job.generation; }

    void Unblock(uint32_t index)
    {
        if (jobs[index].count) ready.push_back(index);
        else End(index);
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
        changed.notify_all();
    }
    void RunBatch(std::unique_lock<std::mutex>& hold)
    {
        const uint32_t index = ready.back();
        Job& job = jobs[index];
        const size_t begin = job.next, end = std::min(begin + job.batch, job.count);
        job.next = end;
        ++job.running;
        if (end == job.count) ready.pop_back();
        hold.unlock();
        Guard("Job", [&] { job.calls.run(job.room, begin, end); });
        hold.lock();
        if (--job.running == 0 && job.next == job.count) End(index);
    }
    void Work()
    {
        for (std::unique_lock hold(lock);;)
        {
            changed.wait(hold, [&] { return stop || !ready.empty(); });
            if (stop) return;
            RunBatch(hold);
        }
    }
    void EnsureThreads()
    {
        const unsigned count = wanted.value_or(std::max(1u, std::thread::hardware_concurrency() - 1));
        while (threads.size() < count) threads.emplace_back([this] { Work(); });
    }
};
Scheduler& scheduler = *new Scheduler; // workers may still wait on it while the process ends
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
    job.batch = std::max<size_t>(batch, 1);
    job.next = 0;
    for (const JobHandle& other : after)
        if (!scheduler.IsDone(other))
        {
            scheduler.jobs[other.index].blocks.push_back(index);
            ++job.blockedBy;
        }
    if (job.blockedBy == 0) scheduler.Unblock(index);
    scheduler.changed.notify_all();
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
        if (!scheduler.ready.empty()) scheduler.RunBatch(hold);
        else scheduler.changed.wait(hold);
}

void Jobs::SetWorkers(unsigned count)
{
    {
        const std::lock_guard hold(scheduler.lock);
        scheduler.stop = true;
    }
    scheduler.changed.notify_all();
    for (std::thread& thread : scheduler.threads) thread.join();
    scheduler.threads.clear();
    scheduler.stop = false;
    scheduler.wanted = count;
}
}
