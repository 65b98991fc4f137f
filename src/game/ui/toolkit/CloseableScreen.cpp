#include "ui/toolkit/CloseableScreen.h"

namespace GameMain::UI
{
namespace
{
// Returns the first screen that passes the test, from `screen` on backwards; null = none.
template<class Test> Ref<IScreen> FindPrevious(Ref<IScreen> screen, Test test)
{
    while (screen && !test(*screen))
        screen = screen->PreviousScreen();
    return screen;
}
}

// Takes this screen out of the chain of previous screens: the screen after it now leads to the one before it. Returns
// the screen after it; null = none.
Ref<IScreen> CloseableScreenBase::RemoveFromChain()
{
    const Ref<IScreen> self = *this;
    const auto leadsHere = [&](const IScreen& screen) { return screen.PreviousScreen() == self; };
    const Ref<IScreen> next = FindPrevious(UIManager::Screen(), leadsHere);
    if (next) next->SetPreviousScreen(_link.previous);
    return next;
}

void CloseableScreenBase::SetState(EnumScreenState state)
{
    _link.root = state == EnumScreenState::Root;
    _link.queued = state != EnumScreenState::Temporary;
    if (_link.root) return;
    Ref<IScreen> previous = UIManager::Screen();
    if (previous == Ref<IScreen>(*this)) previous = _link.previous;
    if (!QueuePreviousScreen()) // skips temporary screens
        previous = FindPrevious(previous, [](const IScreen& screen) { return screen.Queued(); });
    _link.previous = previous;
    for (Ref<IScreen> older = previous; older; older = older->PreviousScreen())
        if (older->ScreenType() == _type) older->SetDisabled(true);
}

void CloseableScreenBase::QueueScreen(EnumScreenState state)
{
    RemoveFromChain();
    SetState(state);
    UIManager::SetScreen(*this);
}

void CloseableScreenBase::SetClosed(bool isClosed)
{
    if (std::exchange(_isClosed, isClosed) == isClosed) return;
    if (isClosed)
        OnClose();
    else
        OnShow();
}

void CloseableScreenBase::SetCurrentScreen()
{
    if (const Ref<UIScreen> registered = UIManager::TryGetScreen(_type)) _screen = ConnectView(registered);
}

void CloseableScreenBase::OpenScreen()
{
    SetClosed(false);
    RunShowAction();
}

Task<bool> CloseableScreenBase::ShowScreenAsync(EnumScreenState state, bool forced)
{
    const Ref<IScreen> self = *this;
    if (UIManager::Screen() == self) co_return true;
    const Link oldLink = _link;
    const Ref<IScreen> next = RemoveFromChain();
    SetState(state);
    if (!co_await CloseCurrentScreen(forced))
    {
        _link = oldLink; // restores the chain; screens that SetState() has disabled stay so
        if (next) next->SetPreviousScreen(self);
        co_return false;
    }
    UIManager::SetScreen(self);
    SetCurrentScreen();
    OpenScreen();
    co_await DisplayView();
    co_return true;
}

Task<bool> CloseableScreenBase::CloseCurrentScreen(bool forced)
{
    const Ref<IScreen> current = UIManager::Screen();
    return !current || current->Closed() ? Completed(true) : current->CloseSelf(forced);
}

Task<bool> CloseableScreenBase::CloseScreen(bool forced, EnumScreenOrder order)
{
    const bool moveForward = order == EnumScreenOrder::None;
    const bool isClosing = _pendingClose && !_pendingClose->Task().Ended();
    if (forced && isClosing) _pendingClose->Set(false);
    if (!forced)
    {
        if (isClosing) co_return false;
        // Waits until the screen allows or refuses the close, or until a forced close replaces this one.
        const auto pendingClose = std::make_shared<TaskSource<bool>>();
        _pendingClose = pendingClose;
        const Task<bool> permission = CloseScreenInterruption(moveForward), replacement = pendingClose->Task();
        co_await WhenAny(std::vector{permission, replacement});
        if (replacement.Ended()) co_return false;
        pendingClose->Set(permission.Status() == TaskStatus::Done && permission.Result());
        if (!permission.Result()) co_return false;
    }
    if (!_isClosed)
    {
        if (_screen) _screen->Close();
        CloseAction(moveForward);
    }
    SetClosed(true);
    GoBack(order);
    co_return true;
}

void CloseableScreenBase::GoBack(EnumScreenOrder order)
{
    if (order == EnumScreenOrder::None) return;
    const Ref<IScreen> target = Root() ? Ref<IScreen>() : GetScreen(order);
    if (target)
        target->ShowScreenAsPrevious();
    else
        UIManager::SetScreen({});
}

Ref<IScreen> CloseableScreenBase::GetScreen(EnumScreenOrder order)
{
    if (order == EnumScreenOrder::None) return {};
    if (Root()) return *this;
    return FindPrevious(_link.previous, [order](const IScreen& screen) {
        return order == EnumScreenOrder::Any || screen.Root() || (order == EnumScreenOrder::Key && screen.KeyScreen());
    });
}

void CloseableScreenBase::ShowScreenAsPrevious()
{
    const Ref<IScreen> self = *this;
    if (UIManager::Screen() == self) return;
    if (_isDisabled) // replaced for good by a newer screen of its type
    {
        if (_link.previous)
            _link.previous->ShowScreenAsPrevious();
        else
            UIManager::SetScreen({});
        return;
    }
    SetCurrentScreen();
    OpenScreen();
    HandleExceptions(DisplayView());
    UIManager::SetScreen(self);
}

void CloseableScreenBase::RestoreScreen()
{
    if (UIManager::Screen() == Ref<IScreen>(*this)) return;
    HandleExceptions(CloseCurrentScreen(/*forced=*/true));
    ShowScreenAsPrevious();
}
}
