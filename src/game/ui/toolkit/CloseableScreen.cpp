#include "ui/toolkit/CloseableScreen.h"

namespace GameMain::UI
{
namespace
{
template<class Test> Ref<IScreen> WalkBack(Ref<IScreen> from, Test test)
{
    while (from && !test(*from))
        from = from->PreviousScreen();
    return from;
}
}

// Takes this screen out of the chain: the screen above it now leads to the one behind it. Returns the screen above;
// null = none.
Ref<IScreen> CloseableScreenBase::LeaveChain()
{
    const Ref<IScreen> self = *this, above = WalkBack(UIManager::Screen(), [&](const IScreen& screen) {
                                         return screen.PreviousScreen() == self;
                                     });
    if (above) above->SetPreviousScreen(_link.previous);
    return above;
}

void CloseableScreenBase::SetState(EnumScreenState state)
{
    _link.root = state == EnumScreenState::Root;
    _link.queued = state != EnumScreenState::Temporary;
    if (_link.root) return;
    Ref<IScreen> from = UIManager::Screen();
    if (from == Ref<IScreen>(*this)) from = _link.previous;
    _link.previous =
        QueuePreviousScreen() ? from : WalkBack(from, [](const IScreen& screen) { return screen.Queued(); });
    for (Ref<IScreen> older = _link.previous; older; older = older->PreviousScreen())
        if (older->ScreenType() == _type) older->SetDisabled(true);
}

void CloseableScreenBase::QueueScreen(EnumScreenState state)
{
    LeaveChain();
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
    if (const Ref<UIScreen> registered = UIManager::TryGetScreen(_type)) _screen = TakeView(registered);
}

void CloseableScreenBase::OpenScreen()
{
    SetClosed(false);
    ViewOpens();
}

Task<bool> CloseableScreenBase::ShowScreenAsync(EnumScreenState state, bool forced)
{
    const Ref<IScreen> self = *this;
    if (UIManager::Screen() == self) co_return true;
    const Link before = _link;
    const Ref<IScreen> above = LeaveChain();
    SetState(state);
    if (!co_await CloseCurrentScreen(forced))
    {
        _link = before; // restores the chain
        if (above) above->SetPreviousScreen(self);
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
    const bool isClosing = _closing && !_closing->Task().Ended();
    if (forced && isClosing) _closing->Set(false);
    if (!forced)
    {
        if (isClosing) co_return false;
        const auto closing = _closing = std::make_shared<TaskSource<bool>>();
        const Task<bool> answer = CloseScreenInterruption(moveForward), overtaken = closing->Task();
        co_await WhenAny(std::vector{answer, overtaken});
        if (overtaken.Ended()) co_return false;
        closing->Set(answer.Status() == TaskStatus::Done && answer.Result());
        if (!answer.Result()) co_return false;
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
    return WalkBack(_link.previous, [order](const IScreen& screen) {
        return order == EnumScreenOrder::Any || screen.Root() || (order == EnumScreenOrder::Key && screen.KeyScreen());
    });
}

void CloseableScreenBase::ShowScreenAsPrevious()
{
    const Ref<IScreen> self = *this;
    if (UIManager::Screen() == self) return;
    if (_isDisabled) // replaced by a newer screen of its type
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
    HandleExceptions(CloseCurrentScreen(true));
    ShowScreenAsPrevious();
}
}
