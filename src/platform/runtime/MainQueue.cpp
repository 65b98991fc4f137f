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
    _some = true;
    return true;
}

bool MainQueue::Drain()
{
    if (!_some.load(std::memory_order_relaxed)) return false;
    {
        const std::lock_guard hold(_lock);
        std::swap(_posted, _running);
        _some = false;
    }
    for (Action& action : _running)
        Guard("Main queue", action);
    _running.clear();
    return _some;
}

void MainQueue::Close()
{
    std::vector<Action> dropped;
    const std::lock_guard hold(_lock);
    _closed = true;
    dropped.swap(_posted);
}
}
