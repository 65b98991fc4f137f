#pragma once
#include "core/Namespaces.h"
#include "runtime/Action.h"
#include <condition_variable>
#include <deque>
#include <functional>
#include <thread>

namespace VuriZaz
{
// Runs queued tasks on two threads of its own. Each task returns an action for the thread that created this object, the
// "main thread" below, or an empty one. The game itself uses Pool.
class AsyncThread
{
public:
    using Task = std::function<Action()>;

    ~AsyncThread() { Kill(); }
    std::thread::id MainThreadId() const { return _main; }

    void CreateThread();                // starts both threads; tasks may already be queued
    void AddTask(Task task);            // on any other thread than the main thread, runs the task at once
    void RunInMainTread(Action action); // at once if called there; otherwise in CheckForFinishedTasks()
    void CheckForFinishedTasks();       // runs all queued actions; main thread
    void Kill();                        // waits for running tasks; the others stay queued

private:
    bool OnMainThread() const { return std::this_thread::get_id() == _main; }
    void RunTasks(); // the function of both threads
    void RunTask(const Task& task);

    const std::thread::id _main = std::this_thread::get_id();
    std::mutex _mutex;                // guards the members below, except `_threads`
    std::condition_variable _changed; // a task was added, or `_stopped` set
    std::deque<Task> _tasks;
    std::deque<Action> _actions;
    std::vector<std::thread> _threads;
    bool _stopped = false;
};
}
