#pragma once
#include "runtime/Action.h"
#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

namespace Platform
{
// Work that other threads hand to the main thread: first in, first out, once a frame. Posted during the drain = next
// frame. An action that throws is logged, and the next one runs.
class MainQueue
{
public:
    static bool Post(Action action); // any thread; false after shutdown
    static bool Drain();             // whether more was posted meanwhile
    static void Close();             // what still waits is dropped
    static bool OnMainThread();

private:
    static inline std::mutex _lock;
    static inline std::atomic<bool> _some = false, _closed = false;
    static inline std::vector<Action> _posted, _running;
};
}
