#pragma once
#include "core/Names.h"
#include "runtime/Action.h"
#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

namespace VuriZaz
{
// Two threads of its own that work off tasks. Each task answers an action, or an empty one, for the thread that made us.
class AsyncThread
{
public:
    using Task = std::function<Action()>;

    ~AsyncThread() { Kill(); }
    std::thread::id MainThreadId() const { return _main; }

    void CreateThread();                // tasks may be waiting already
    void AddTask(Task task);            // on any other thread it runs at once, there
    void RunInMainTread(Action action); // on that thread at once, else with the finished tasks
    void CheckForFinishedTasks();       // runs their actions, until there are none
    void Kill();                        // waits for running tasks; the others stay

private:
    bool OnMainThread() const { return std::this_thread::get_id() == _main; }
    void Work();
    void Handle(const Task& task);

    const std::thread::id _main = std::this_thread::get_id();
    std::mutex _lock;
    std::condition_variable _some;
    std::deque<Task> _tasks;
    std::deque<Action> _actions;
    std::vector<std::thread> _threads;
    bool _stopped = false;
};
}
