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
// During a drag, other fingers are ignored.
bool IsForDrag(int finger) { return !IsDragging() || MouseController::Instance().IsHeldBy(finger); }
}

Ref<UISlot> UISlotList::GetSlot(int32_t place)
{
    const auto& slots = GetSlots();
    return place >= 0 && size_t(place) < slots.size() ? slots[size_t(place)] : Ref<UISlot>();
}

Ref<UISlot> UISlotList::Item(int32_t slotNumber)
{
    for (const Ref<UISlot>& slot : GetSlots())
        if (slot->GetSlotNumber() == slotNumber) return slot;
    return {};
}

void UISlotList::SetItem(int32_t slotNumber, int32_t itemIndex, int32_t itemCount, bool hasAttribute)
{
    With(slotNumber, &UISlot::SetItem, itemIndex, itemCount, hasAttribute);
}

void UISlotList::Clear(int32_t slotNumber) { With(slotNumber, &UISlot::Clear); }

void UISlotList::FieldsSet()
{
    for (size_t place = 0; place < _slots.size(); ++place)
        if (_slots[place]) _slots[place]->SetSlotNumber(int32_t(place));
}

// ---- places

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
    if (!slot.IsItem() || slot.State & SLOT_STATE_LOCK) return SelectEmptySlotEvent(slot.GetSlotNumber());
    slot.DeactivateSlot(); // it isn't new any more
    SelectItemSlotEvent(slot.GetSlotNumber());
}

int32_t UISlotList::UpdateSelectedPosition(glm::vec2 position) { return Select(GetPickedSlot2(position)); }

int32_t UISlotList::Select(Ref<UISlot> slot)
{
    if (!slot)
    {
        if (MouseController::Instantiated()) MouseController::Instance().DetachObject();
        return -1;
    }
    const int32_t number = slot->GetSlotNumber();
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
        EndTaps();
    });
}

void UISlotList::PointerEnter(const PointerEvent& event)
{
    if (IsForDrag(event.finger)) _selected = *this;
}

void UISlotList::PointerMove(const PointerEvent& event)
{
    if (!IsForDrag(event.finger)) return;
    _selected = *this;
    _holdPosition = event.position;
}

void UISlotList::PointerDown(const PointerEvent& event)
{
    if (!IsForDrag(event.finger)) return;
    Stop(_enumeratorTap);
    if (_pressedSlot) _pressedSlot->SetPressed(false); // another finger may rest there
    _finger = event.finger;
    _selected = *this;
    const Ref<UISlot> pressed = UISlotList::GetPickedSlot2(event.position);
    if (_tapCount >= 2)
        OnDoubleTap();
    else if (pressed != _pressedSlot && std::exchange(_tapCount, 0) && _style == EnumSlotStyle::SLOT_STYLE_SELECT)
        Select(_pressedSlot); // no double tap
    _holdPosition = _pressPosition = event.position;
    ++_tapCount;
    _pressedSlot = pressed;
    if (_pressedSlot) _pressedSlot->SetPressed(true);
    Restart(_enumeratorTap, *this, DecideTap());
    _holdStart = _style == EnumSlotStyle::SLOT_STYLE_PICK_UP;
    _holdStartTime = -Clock::Delta(); // the time of this frame passed before the press
}

Routine UISlotList::DecideTap()
{
    co_await Seconds{DoubleTapThreshold};
    while (_style == EnumSlotStyle::SLOT_STYLE_SELECT && EventSystem::Current()->TouchOf(*Host()))
        co_await NextFrame{}; // it may still slide off
    EndTaps();
}

void UISlotList::EndTaps() { std::exchange(_tapCount, 0) > 1 ? OnDoubleTap() : OnSingleTap(); }

void UISlotList::OnSingleTap()
{
    if (_style == EnumSlotStyle::SLOT_STYLE_SELECT) Select(_pressedSlot);
    OnLook();
}

void UISlotList::OnLook()
{
    _holdPosition = _pressPosition; // not where a dragging finger has been since
    OnMouseOverIn();
}

void UISlotList::OnDoubleTap()
{
    _tapCount = 0;
    _holdStart = false;
    const int32_t slot = Select(_pressedSlot);
    if (_style == EnumSlotStyle::SLOT_STYLE_PICK_UP) UseSlotEvent(slot);
}

void UISlotList::PointerUp(const PointerEvent& event)
{
    const bool isLast = event.finger == _finger; // earlier fingers don't affect the pressed slot
    if (isLast) _holdStart = false;
    if (isLast && _pressedSlot) _pressedSlot->SetPressed(false);
    if (!IsForDrag(event.finger)) return;
    if (_style == EnumSlotStyle::SLOT_STYLE_SELECT && isLast && _tapCount && _pressedSlot &&
        !_pressedSlot->GetRectTransform().Contains(event.position))
    {
        Stop(_enumeratorTap);
        _tapCount = 0;
        return OnLook(); // sliding off only shows the tooltip
    }
    const bool wasDragging = IsDragging();
    if (PopupEvents::Instantiated()) PopupEvents::Instance().OnTouchUp();
    if (UISlotList* other = _selected.Get(); wasDragging && other && other != this && other->IsActive())
    {
        other->_holdPosition = event.position;
        other->UpdateSelectedPosition(event.position);
    }
    else if (_tapCount == 2)
    {
        if (const Ref<UISlot> slot = GetPickedSlot2(event.position)) UnselectItemSlotEvent(slot->GetSlotNumber());
    }
    else if (IsDragging())
    {
        _holdPosition = event.position;
        UpdateSelectedPosition(event.position);
        if (isLast && !IsPulled()) OnMouseOverIn(); // a slow tap shows the tooltip, too
    }
    if (wasDragging && !IsDragging())
        PlayTouch("put");
    else if (!wasDragging && _pressedSlot && _pressedSlot->IsItem())
        PlayTouch("choose");
}

void UISlotList::OnHold(glm::vec2 position)
{
    const bool wasDragging = IsDragging();
    if (!IsPulled()) _selected = *this; // another finger may have been elsewhere
    OnUpdatePickingSlot();
    UpdateSelectedPosition(position);
    if (wasDragging || !IsDragging()) return;
    MouseController::Instance().HoldWith(_finger);
    PlayTouch("take");
}

// Lets a quick drag begin before the hold time is over.
bool UISlotList::IsPulled() const
{
    constexpr float Far = 40 / Canvas::Reference.y; // of the screen's height
    const Touch* touch = Input::Find(_finger);
    return touch && glm::distance(touch->current, _pressPosition) > Far * Canvas::Screen().y;
}

void UISlotList::OnUpdate(float time)
{
    RefreshSlot();
    _holdStart &= IsForDrag(_finger);
    const bool isPulled = _holdStart && IsPulled();
    if (_holdStart && ((_holdStartTime += time) > HoldTime || isPulled))
    {
        _holdStart = false;
        if (isPulled)
        {
            Stop(_enumeratorTap);
            _tapCount = 0;
        }
        _tapCount = std::min(_tapCount, 1); // a second tap that is held picks the item up instead of using it
        OnHold(_pressPosition);             // a quick finger has moved on by now
    }
    if (IsDragging()) _selected == Ref<UISlotList>(*this) ? OnMouseOverIn() : OnMouseOverOut();
    if (_style == EnumSlotStyle::SLOT_STYLE_PICK_UP) OnUpdatePickingSlot();
}

void UISlotList::OnDisabled()
{
    if (_pressedSlot) _pressedSlot->SetPressed(false);
    _holdStart = false;
    _tapCount = 0;
    if (_finger >= 0 && IsDragging() && MouseController::Instance().IsHeldBy(_finger))
        MouseController::Instance().DetachObject(); // no list gets its release
}

// ---- a mouse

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
    else if (!slot || _tooltipSlotIndex >= 0)
        OnMouseOverOut();
}
}
