#include "ui/slots/UISlotList.h"
#include "model/events/PopupEvents.h"
#include "runtime/Clock.h"
#include "sound/SoundSource.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include "ui/ScreenPart.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
namespace
{
bool IsDragging() { return MouseController::Instantiated() && MouseController::Instance().IsAttached(); }
// During a drag, all fingers but the dragging one are ignored.
bool IsFingerHandled(int finger) { return !IsDragging() || MouseController::Instance().IsHeldBy(finger); }
}

Ref<UISlot> UISlotList::GetSlot(int32_t index)
{
    const auto& slots = GetSlots();
    return index >= 0 && size_t(index) < slots.size() ? slots[size_t(index)] : Ref<UISlot>();
}

Ref<UISlot> UISlotList::Item(int32_t slotNumber)
{
    for (const Ref<UISlot>& slot : GetSlots())
        if (slot->GetSlotNumber() == slotNumber) return slot;
    return {};
}

void UISlotList::SetItem(int32_t slotNumber, int32_t itemIndex, int32_t itemCount, bool hasAttribute)
{
    CallOnSlot(slotNumber, &UISlot::SetItem, itemIndex, itemCount, hasAttribute);
}

void UISlotList::Clear(int32_t slotNumber) { CallOnSlot(slotNumber, &UISlot::Clear); }

void UISlotList::FieldsSet()
{
    for (size_t i = 0; i < _slots.size(); ++i)
        if (_slots[i]) _slots[i]->SetSlotNumber(int32_t(i));
}

// ---- selection

Ref<UISlot> UISlotList::GetPickedSlot()
{
    for (const Ref<UISlot>& slot : GetSlots())
        if (slot->IsActive() && slot->GetRectTransform().Contains(_holdPosition)) return slot;
    return {};
}

Ref<UISlot> UISlotList::GetPickedSlot2(glm::vec2 position)
{
    for (const Ref<UISlot>& slot : GetSlots())
        if (slot->IsActive() && slot->GetRectTransform().Contains(position)) return slot;
    return {};
}

void UISlotList::SelectSlot(UISlot& slot)
{
    // A locked item counts as an empty slot.
    if (!slot.IsItem() || slot.State & SLOT_STATE_LOCK) return SelectEmptySlotEvent(slot.GetSlotNumber());
    slot.DeactivateSlot(); // it isn't new any more
    SelectItemSlotEvent(slot.GetSlotNumber());
}

int32_t UISlotList::UpdateSelectedPosition(glm::vec2 position) { return SelectOrDetach(GetPickedSlot2(position)); }

int32_t UISlotList::SelectOrDetach(Ref<UISlot> slot)
{
    if (!slot)
    {
        if (MouseController::Instantiated()) MouseController::Instance().DetachObject();
        return -1;
    }
    const int32_t number = slot->GetSlotNumber(); // read first: the handler may close the window
    SelectSlot(*slot);
    return number;
}

// ---- fingers

// A press elsewhere, such as on "Buy", completes a pending tap at once instead of waiting for a double tap.
void UISlotList::Created()
{
    EventSystem::Current()->Pressed.Add(*this, [this](const Ref<Object>& other) {
        if (!_tapCount || (other && IsWithin(*other, *Host()))) return;
        Stop(_enumeratorTap);
        FinishTaps();
    });
}

void UISlotList::PointerEnter(const PointerEvent& event)
{
    if (IsFingerHandled(event.finger)) _selected = *this;
}

void UISlotList::PointerMove(const PointerEvent& event)
{
    if (!IsFingerHandled(event.finger)) return;
    _selected = *this;
    _holdPosition = event.position;
}

void UISlotList::PointerDown(const PointerEvent& event)
{
    if (!IsFingerHandled(event.finger)) return;
    Stop(_enumeratorTap);
    if (_pressedSlot) _pressedSlot->SetPressed(false); // another finger may rest there
    _finger = event.finger;
    _selected = *this;
    // The slot under the finger. The function of a grid would return the one where a dragged item would go.
    const Ref<UISlot> pressed = UISlotList::GetPickedSlot2(event.position);
    FinishOtherTaps(pressed);

    _holdPosition = _pressPosition = event.position;
    ++_tapCount;
    _pressedSlot = pressed;
    if (_pressedSlot) _pressedSlot->SetPressed(true);
    Restart(_enumeratorTap, *this, WaitForDoubleTap());
    _holdStart = _style == EnumSlotStyle::SLOT_STYLE_PICK_UP;
    // Seconds since the press. The next update adds the time of this frame, which passed before the press.
    _holdStartTime = -Clock::Delta();
}

// Completes earlier taps that can't be part of the same double tap as the new press.
void UISlotList::FinishOtherTaps(const Ref<UISlot>& pressed)
{
    if (_tapCount >= 2) return OnDoubleTap();
    if (pressed == _pressedSlot) return;
    const bool wasTapped = std::exchange(_tapCount, 0) > 0;
    if (wasTapped && _style == EnumSlotStyle::SLOT_STYLE_SELECT) SelectOrDetach(_pressedSlot);
}

Routine UISlotList::WaitForDoubleTap()
{
    co_await Seconds{DoubleTapThreshold};
    while (_style == EnumSlotStyle::SLOT_STYLE_SELECT && EventSystem::Current()->TouchOf(*Host()))
        co_await NextFrame{}; // the finger may still slide off
    FinishTaps();
}

void UISlotList::FinishTaps()
{
    const int32_t taps = std::exchange(_tapCount, 0);
    if (taps > 1)
        OnDoubleTap();
    else
        OnSingleTap();
}

void UISlotList::OnSingleTap()
{
    if (_style == EnumSlotStyle::SLOT_STYLE_SELECT) SelectOrDetach(_pressedSlot);
    ShowTooltipOfPress();
}

void UISlotList::ShowTooltipOfPress()
{
    _holdPosition = _pressPosition; // not where a dragging finger has been since
    OnMouseOverIn();
}

void UISlotList::OnDoubleTap()
{
    _tapCount = 0;
    _holdStart = false;
    // This may attach the item to the pointer. The owner detaches it again when it uses the item.
    const int32_t slot = SelectOrDetach(_pressedSlot);
    if (_style == EnumSlotStyle::SLOT_STYLE_PICK_UP) UseSlotEvent(slot);
}

void UISlotList::PointerUp(const PointerEvent& event)
{
    const bool isLastFinger = event.finger == _finger; // earlier fingers don't affect the pressed slot
    if (isLastFinger)
    {
        _holdStart = false;
        if (_pressedSlot) _pressedSlot->SetPressed(false);
    }
    if (!IsFingerHandled(event.finger)) return;
    const bool hasSlidOff =
        isLastFinger && _tapCount && _pressedSlot && !_pressedSlot->GetRectTransform().Contains(event.position);
    if (hasSlidOff && _style == EnumSlotStyle::SLOT_STYLE_SELECT)
    {
        Stop(_enumeratorTap);
        _tapCount = 0;
        return ShowTooltipOfPress(); // without selecting the slot
    }
    const bool wasDragging = IsDragging();
    if (PopupEvents::Instantiated()) PopupEvents::Instance().OnTouchUp(); // may give the dragged item to an NPC
    HandleRelease(event.position, isLastFinger, wasDragging);
    if (wasDragging && !IsDragging())
        PlayTouchSound("put");
    else if (!wasDragging && _pressedSlot && _pressedSlot->IsItem())
        PlayTouchSound("choose");
}

void UISlotList::HandleRelease(glm::vec2 position, bool isLastFinger, bool wasDragging)
{
    UISlotList* other = _selected.Get();
    if (wasDragging && other && other != this && other->IsActive()) // dropped into another list
    {
        other->_holdPosition = position;
        other->UpdateSelectedPosition(position);
    }
    else if (_tapCount == 2)
    {
        if (const Ref<UISlot> slot = GetPickedSlot2(position)) UnselectItemSlotEvent(slot->GetSlotNumber());
    }
    else if (IsDragging())
    {
        _holdPosition = position;
        UpdateSelectedPosition(position);
        if (isLastFinger && !HasFingerMovedAway()) OnMouseOverIn(); // a slow tap shows the tooltip, too
    }
}

// ---- drags

void UISlotList::OnHold(glm::vec2 position)
{
    const bool wasDragging = IsDragging();
    if (!HasFingerMovedAway()) _selected = *this; // another finger may have been elsewhere
    OnUpdatePickingSlot();                        // hides old markers; OnUpdate() shows those of the item
    UpdateSelectedPosition(position);             // the owner of the list attaches the item
    if (wasDragging || !IsDragging()) return;
    MouseController::Instance().HoldWith(_finger);
    PlayTouchSound("take");
}

bool UISlotList::HasFingerMovedAway() const
{
    constexpr float MinDistance = 40 / Canvas::Reference.y; // as a share of the screen's height
    const Touch* touch = Input::Find(_finger);
    return touch && glm::distance(touch->current, _pressPosition) > MinDistance * Canvas::Screen().y;
}

void UISlotList::OnUpdate(float time)
{
    RefreshSlot();
    UpdateHold(time);
    if (IsDragging()) // in each frame, so that the list's owner can update SetUsableItem()
    {
        if (_selected == Ref<UISlotList>(*this))
            OnMouseOverIn();
        else
            OnMouseOverOut();
    }
    if (_style == EnumSlotStyle::SLOT_STYLE_PICK_UP) OnUpdatePickingSlot();
}

// Picks up the item when the finger has been down long enough, or earlier when it moves away.
void UISlotList::UpdateHold(float time)
{
    if (!IsFingerHandled(_finger)) _holdStart = false;
    if (!_holdStart) return;
    _holdStartTime += time;
    const bool isQuickDrag = HasFingerMovedAway();
    if (_holdStartTime <= HoldTime && !isQuickDrag) return;
    _holdStart = false;
    if (isQuickDrag)
    {
        Stop(_enumeratorTap);
        _tapCount = 0;
    }
    _tapCount = std::min(_tapCount, 1); // a second tap that is held picks the item up instead of using it
    OnHold(_pressPosition);             // a quick finger is elsewhere by now
}

void UISlotList::OnDisabled()
{
    if (_pressedSlot) _pressedSlot->SetPressed(false);
    _holdStart = false;
    _tapCount = 0;
    if (_finger >= 0 && IsDragging() && MouseController::Instance().IsHeldBy(_finger))
        MouseController::Instance().DetachObject(); // a hidden list doesn't get the release of the finger
}

// ---- mouse

bool UISlotList::OnMouseLeftButtonDown()
{
    if (const Ref<UISlot> slot = GetPickedSlot())
        SelectSlot(*slot);
    else if (WindowManager::Instantiated())
        WindowManager::Instance().DetachIcon();
    return true;
}

void UISlotList::OnMouseOverIn()
{
    OnMouseOverOut();
    const Ref<UISlot> slot = GetPickedSlot();
    if (!slot || !slot->IsItem()) return;
    _tooltipSlotIndex = slot->GetSlotNumber();
    OverInItemEvent(_tooltipSlotIndex);
}

void UISlotList::OnMouseOverOut()
{
    OverOutItemEvent();
    _tooltipSlotIndex = -1;
}

void UISlotList::OnMouseOver2()
{
    const Ref<UISlot> slot = GetPickedSlot();
    if (slot && slot->IsItem())
    {
        if (slot->GetSlotNumber() != _tooltipSlotIndex) OnMouseOverIn();
    }
    else if (!slot || _tooltipSlotIndex >= 0) // beside all slots, with each move
        OnMouseOverOut();
}
}
