#pragma once
#include "core/Namespaces.h"
#include "runtime/Action.h"
#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

namespace VuriZaz
{
// Runs queued tasks on two threads of its own. Each task returns an action for the thread that created this object, or
// an empty one.
class AsyncThread
{
public:
    using Task = std::function<Action()>;

    ~AsyncThread() { Kill(); }
    std::thread::id MainThreadId() const { return _main; }

    void CreateThread();                // starts the threads; tasks may already be queued
    void AddTask(Task task);            // if called on another thread, the task runs there at once
    void RunInMainTread(Action action); // called on that thread: at once; otherwise in CheckForFinishedTasks()
    void CheckForFinishedTasks();       // runs their actions until none is left
    void Kill();                        // waits for running tasks; the others stay queued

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
