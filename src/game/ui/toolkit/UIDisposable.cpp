#include "ui/toolkit/UIDisposable.h"
#include <algorithm>
#include <stdexcept>

namespace GameMain::UI
{
void UIDisposable::ThrowIfRunning() const
{
    if (_isRunning) throw std::logic_error("The clean-up list of a view changes while it runs");
}

void UIDisposable::Add(Entry entry)
{
    ThrowIfRunning();
    if (!_action && !_actions)
    {
        _action = std::move(entry);
        return;
    }
    constexpr size_t InitialCapacity = 8;
    if (!_actions) InitActions(InitialCapacity);
    if (_action) _actions->push_back(*std::exchange(_action, {}));
    _actions->push_back(std::move(entry));
}

void UIDisposable::RemoveEntry(const void* disposable)
{
    ThrowIfRunning();
    if (_actions)
    {
        const auto found = std::ranges::find(*_actions, disposable, &Entry::disposable);
        if (found != _actions->end()) _actions->erase(found);
    }
    else if (_action && _action->disposable == disposable)
        _action.reset();
}

void UIDisposable::ClearActions()
{
    ThrowIfRunning();
    _actions.reset();
}

void UIDisposable::InitActions(size_t capacity)
{
    ThrowIfRunning();
    _actions.emplace().reserve(capacity);
}

std::shared_ptr<Cancellation> UIDisposable::CancellationToken()
{
    if (_cancellation) return _cancellation;
    AddDisposable([this] {
        const auto cancelled = std::exchange(_cancellation, {});
        if (!cancelled) return;
        cancelled->IsCancelled = true;
        cancelled->Cancelled.RaiseGuarded("CancellationToken");
    });
    return _cancellation = std::make_shared<Cancellation>();
}

void UIDisposable::Dispose()
{
    if (_isRunning) return; // one of the actions closes the view
    _isRunning = true;
    try
    {
        Run();
    }
    catch (...)
    {
        _isRunning = false;
        throw;
    }
    _isRunning = false;
}

void UIDisposable::Run()
{
    if (_action) _action->run();
    _action.reset();
    if (!_actions) return;
    for (const Entry& entry : *_actions)
        entry.run();
    _actions->clear();
}
}
