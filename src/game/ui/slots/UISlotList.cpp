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
bool IsForDrag(int finger) { return !IsDragging() || MouseController::Instance().IsHeldBy(finger); } // meanwhile no other finger counts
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
{ With(slotNumber, &UISlot::SetItem, itemIndex, itemCount, hasAttribute); }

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

// Whoever taps "Buy" means what he has tapped just before, though that might still become a double tap.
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
    if (_tapCount >= 2) OnDoubleTap();
    else if (pressed != _pressedSlot && std::exchange(_tapCount, 0) && _style == EnumSlotStyle::SLOT_STYLE_SELECT) Select(_pressedSlot); // no double tap
    _holdPosition = _pressPosition = event.position;
    ++_tapCount;
    _pressedSlot = pressed;
    if (_pressedSlot) _pressedSlot->SetPressed(true);
    Restart(_enumeratorTap, *this, DecideTap());
    _holdStart = _style == EnumSlotStyle::SLOT_STYLE_PICK_UP;
    _holdStartTime = -Clock::Delta(); // a slow frame was over before the finger came
}

Routine UISlotList::DecideTap()
{
    co_await Seconds{DoubleTapThreshold};
    while (_style == EnumSlotStyle::SLOT_STYLE_SELECT && EventSystem::Current()->TouchOf(*Host())) co_await NextFrame{}; // it may still slide off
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
    _holdPosition = _pressPosition; // whatever a finger that drags has passed since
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
    const bool isLast = event.finger == _finger; // an earlier one changes nothing for that
    if (isLast) _holdStart = false;
    if (isLast && _pressedSlot) _pressedSlot->SetPressed(false);
    if (!IsForDrag(event.finger)) return;
    if (_style == EnumSlotStyle::SLOT_STYLE_SELECT && isLast && _tapCount && _pressedSlot && !_pressedSlot->GetRectTransform().Contains(event.position))
    {
        Stop(_enumeratorTap);
        _tapCount = 0;
        return OnLook(); // who slides off doesn't buy it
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
        if (isLast && !IsPulled()) OnMouseOverIn(); // a slow tap shows it, too
    }
    if (wasDragging && !IsDragging()) PlayTouch("put");
    else if (!wasDragging && _pressedSlot && _pressedSlot->IsItem()) PlayTouch("choose");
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

// A quick finger doesn't wait until it holds something.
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
        if (isPulled) Stop(_enumeratorTap), _tapCount = 0;
        _tapCount = std::min(_tapCount, 1); // the second of two taps that stays down takes the thing, and doesn't use it
        OnHold(_pressPosition);             // a quick finger is elsewhere by now
    }
    if (IsDragging()) _selected == Ref<UISlotList>(*this) ? OnMouseOverIn() : OnMouseOverOut();
    if (_style == EnumSlotStyle::SLOT_STYLE_PICK_UP) OnUpdatePickingSlot();
}

void UISlotList::OnDisabled()
{
    if (_pressedSlot) _pressedSlot->SetPressed(false);
    _holdStart = false;
    _tapCount = 0;
    if (_finger >= 0 && IsDragging() && MouseController::Instance().IsHeldBy(_finger)) MouseController::Instance().DetachObject(); // nobody gets its release
}

// ---- a mouse

bool UISlotList::OnMouseLeftButtonDown()
{
    if (const Ref<UISlot> slot = GetPickedSlot()) SelectSlot(*slot);
    else if (WindowManager::Instantiated()) WindowManager::Instance().DetachIcon();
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
    else if (!slot || _tooltipSlotIndex >= 0) OnMouseOverOut();
}
}
