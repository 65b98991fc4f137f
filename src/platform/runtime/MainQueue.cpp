#include "runtime/MainQueue.h"
#include "runtime/Guard.h"

namespace Platform
{
namespace
{
const std::thread::id mainThread = std::this_thread::get_id();
}

bool MainQueue::OnMainThread() { return std::this_thread::get_id() == mainThread; }

bool MainQueue::Post(Action action)
{
    const std::lock_guard hold(_lock);
    if (_closed) return false;
    _posted.push_back(std::move(action));
    _hasPosted = true;
    return true;
}

bool MainQueue::Drain()
{
    if (!_hasPosted.load(std::memory_order_relaxed)) return false;
    {
        const std::lock_guard hold(_lock);
        std::swap(_posted, _running);
        _hasPosted = false;
    }
    for (Action& action : _running)
        Guard("Main queue", action);
    _running.clear();
    return _hasPosted;
}

void MainQueue::Close()
{
    std::vector<Action> dropped; // destroyed after unlocking: destructors of captured values may call Post
    const std::lock_guard hold(_lock);
    _closed = true;
    dropped.swap(_posted);
}
}
