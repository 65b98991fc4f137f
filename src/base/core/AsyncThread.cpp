#include "core/AsyncThread.h"
#include "runtime/Guard.h"

namespace VuriZaz
{
void AsyncThread::CreateThread()
{
    constexpr int ThreadCount = 2;
    Kill();
    _stopped = false;
    for (int i = 0; i < ThreadCount; ++i)
        _threads.emplace_back([this] { RunTasks(); });
}

void AsyncThread::Kill()
{
    {
        const std::lock_guard lock(_mutex);
        _stopped = true;
    }
    _changed.notify_all();
    for (std::thread& thread : _threads)
        thread.join();
    _threads.clear();
}

void AsyncThread::RunTasks()
{
    std::unique_lock lock(_mutex);
    for (;;)
    {
        _changed.wait(lock, [this] { return _stopped || !_tasks.empty(); });
        if (_stopped) return;
        {
            const Task task = std::move(_tasks.front());
            _tasks.pop_front();
            lock.unlock();
            RunTask(task);
        } // destroys the task before the mutex is locked again
        lock.lock();
    }
}

void AsyncThread::RunTask(const Task& task)
{
    Guard("AsyncThread", [&] {
        Action action = task();
        const std::lock_guard lock(_mutex);
        if (action) _actions.push_back(std::move(action));
    });
}

void AsyncThread::AddTask(Task task)
{
    if (!OnMainThread()) return RunTask(task);
    {
        const std::lock_guard lock(_mutex);
        _tasks.push_back(std::move(task));
    }
    _changed.notify_one();
}

void AsyncThread::RunInMainTread(Action action)
{
    if (OnMainThread()) return action();
    const std::lock_guard lock(_mutex);
    _actions.push_back(std::move(action));
}

void AsyncThread::CheckForFinishedTasks()
{
    for (;;)
    {
        Action action;
        {
            const std::lock_guard lock(_mutex);
            if (_actions.empty()) return;
            action = std::move(_actions.front());
            _actions.pop_front();
        }
        action();
    }
}
}
