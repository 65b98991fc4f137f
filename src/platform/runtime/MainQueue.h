#pragma once
#include "runtime/Action.h"
#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

namespace Platform
{
// Actions that other threads hand to the main thread. They run once a frame, first in, first out; those posted
// meanwhile wait for the next frame. An action that throws is logged, and the next one runs.
class MainQueue
{
public:
    static bool Post(Action action); // any thread; false after shutdown
    static bool Drain();             // runs the posted actions; returns true if more were posted meanwhile
    static void Close();             // at shutdown: drops the pending actions
    static bool OnMainThread();

private:
    static inline std::mutex _lock;
    static inline std::atomic<bool> _hasPosted = false, _closed = false;
    static inline std::vector<Action> _posted, _running;
};
}
