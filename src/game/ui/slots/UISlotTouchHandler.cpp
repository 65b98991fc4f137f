#include "ui/slots/UISlotTouchHandler.h"

namespace GameMain
{
void UISlotTouchHandler::PointerDown(const PointerEvent& event)
{
    if (_activeHandler && _activeHandler != Ref<UISlotTouchHandler>(*this)) _activeHandler->ForceCleanup();
    _activeHandler = *this;
    _touchStartTime = Clock::Time();
    _hasHeld = _touchOutOfBounds = false;
    _activePointerId = event.finger;
    Restart(_holdRoutine, *this, HoldDetection());
}

Routine UISlotTouchHandler::HoldDetection()
{
    co_await Seconds{HoldTime};
    if (_activePointerId < 0 || _touchOutOfBounds) co_return;
    _hasHeld = true;
    ShowProgress(false);
    OnHoldEvent();
}

void UISlotTouchHandler::OnUpdate(float)
{
    if (_activePointerId < 0 || _touchOutOfBounds || _hasHeld || !_progressBar) return;
    constexpr float Delay = 0.1f; // seconds; a tap shows no progress
    const float elapsed = float(Clock::Time() - _touchStartTime);
    if (elapsed > Delay) ShowProgress(true);
    _progressBar->Set(elapsed / HoldTime);
}

void UISlotTouchHandler::PointerExit(const PointerEvent& event)
{
    if (event.finger != _activePointerId) return;
    const Touch* touch = Input::Find(event.finger);
    if (!touch || touch->ended) return; // a release also ends the hover
    _touchOutOfBounds = true;
    ShowProgress(false);
}

void UISlotTouchHandler::PointerUp(const PointerEvent& event)
{
    if (event.finger != _activePointerId) return;
    const Touch* touch = Input::Find(event.finger);
    const bool isUp = !touch || touch->ended; // otherwise the finger begins to scroll the list around the slot
    // The graphic that takes the finger is a child of the slot.
    const bool isClick = isUp && !_hasHeld && !_touchOutOfBounds && event.over && event.over->Parent() == Host();
    ForceCleanup();
    if (isClick) OnClickEvent();
}

void UISlotTouchHandler::ShowProgress(bool isShown)
{
    if (_progressBar && _progressBar->Host()->Parent()) _progressBar->Host()->Parent()->SetActive(isShown);
}

void UISlotTouchHandler::ForceCleanup()
{
    _activePointerId = -1;
    _hasHeld = _touchOutOfBounds = false;
    ShowProgress(false);
    Stop(_holdRoutine);
    if (_activeHandler == Ref<UISlotTouchHandler>(*this)) _activeHandler = {};
}
}
