#include "core/AsyncThread.h"
#include "runtime/Guard.h"

namespace VuriZaz
{
void AsyncThread::CreateThread()
{
    Kill();
    _stopped = false;
    for (int i = 0; i < 2; ++i)
        _threads.emplace_back([this] { Work(); });
}

void AsyncThread::Kill()
{
    {
        const std::lock_guard hold(_lock);
        _stopped = true;
    }
    _some.notify_all();
    for (std::thread& thread : _threads)
        thread.join();
    _threads.clear();
}

void AsyncThread::Work()
{
    for (std::unique_lock hold(_lock);;)
    {
        _some.wait(hold, [this] { return _stopped || !_tasks.empty(); });
        if (_stopped) return;
        {
            const Task task = std::move(_tasks.front());
            _tasks.pop_front();
            hold.unlock();
            Handle(task);
        }
        hold.lock();
    }
}

void AsyncThread::Handle(const Task& task)
{
    Guard("AsyncThread", [&] {
        Action action = task();
        const std::lock_guard hold(_lock);
        if (action) _actions.push_back(std::move(action));
    });
}

void AsyncThread::AddTask(Task task)
{
    if (!OnMainThread()) return Handle(task);
    {
        const std::lock_guard hold(_lock);
        _tasks.push_back(std::move(task));
    }
    _some.notify_one();
}

void AsyncThread::RunInMainTread(Action action)
{
    if (OnMainThread()) return action();
    const std::lock_guard hold(_lock);
    _actions.push_back(std::move(action));
}

void AsyncThread::CheckForFinishedTasks()
{
    for (;;)
    {
        Action action;
        {
            const std::lock_guard hold(_lock);
            if (_actions.empty()) return;
            action = std::move(_actions.front());
            _actions.pop_front();
        }
        action();
    }
}
}
