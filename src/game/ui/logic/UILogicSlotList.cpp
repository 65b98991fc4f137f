#include "ui/logic/UILogicSlotList.h"
#include "runtime/Instantiate.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
Ref<UILogicSlot> UILogicSlotList::GetSlot(int32_t index) const
{
    return index >= 0 && size_t(index) < _slots.size() ? _slots[size_t(index)] : Ref<UILogicSlot>();
}

Ref<UILogicSlot> UILogicSlotList::Item(int32_t slotNumber) const
{
    const auto found =
        std::ranges::find_if(_slots, [=](const auto& slot) { return slot && slot->GetSlotNumber() == slotNumber; });
    return found == _slots.end() ? Ref<UILogicSlot>() : *found;
}

void UILogicSlotList::SetItem(int32_t index, int32_t itemIndex, int32_t itemCount)
{
    if (const auto slot = GetSlot(index)) slot->SetItem(itemIndex, itemCount);
}
void UILogicSlotList::SetSkill(int32_t index, int32_t skillIndex, int32_t skillGrade, int32_t skillLevel)
{
    if (const auto slot = GetSlot(index)) slot->SetSkill(skillIndex, skillGrade, skillLevel);
}
void UILogicSlotList::Clear(int32_t index)
{
    if (const auto slot = GetSlot(index)) slot->Clear();
}

Ref<UILogicSlot> UILogicSlotList::GetPickedSlot() const
{
    const glm::vec2 mouse = WindowManager::Instance().GetMousePosition();
    const auto found = std::ranges::find_if(_slots, [=](const auto& slot) { return slot && slot->Contains(mouse); });
    return found == _slots.end() ? Ref<UILogicSlot>() : *found;
}

bool UILogicSlotList::OnMouseLeftButtonDown()
{
    const Ref<UILogicSlot> slot = GetPickedSlot();
    if (!slot)
    {
        WindowManager::Instance().DetachIcon();
        return true;
    }
    // A locked item counts as an empty slot.
    const bool hasUsableItem = slot->IsItem() && !(slot->State & SLOT_STATE_LOCK);
    Raise(hasUsableItem ? _selectItemSlot : _selectEmptySlot, slot->GetSlotNumber());
    return true;
}

bool UILogicSlotList::OnMouseLeftButtonUp()
{
    const WindowManager& windows = WindowManager::Instance();
    if (const Ref<UILogicSlot> slot = GetPickedSlot(); slot && _useSlot && !windows.IsDragging())
    {
        Raise(_useSlot, slot->GetSlotNumber());
        return true;
    }
    // If the mouse isn't over this list, the manager passes the release on to the window under the mouse.
    if (!windows.IsAttaching() || !windows.IsDragging() || !IsIn()) return false;
    const Ref<UILogic> target = windows.GetPointWindow();
    if (!target || !target->IsType(EnumUIType::GridSlot)) return false;
    static_cast<UILogicSlotList&>(*target).TakeDrop();
    return true;
}

void UILogicSlotList::TakeDrop()
{
    const Ref<UILogicSlot> slot = GetPickedSlot();
    if (slot)
        Raise(slot->IsItem() ? _selectItemSlot : _selectEmptySlot, slot->GetSlotNumber());
    else
        WindowManager::Instance().DetachIcon();
}

void UILogicSlotList::OnMouseOverIn()
{
    const Ref<UILogicSlot> slot = GetPickedSlot();
    if (!slot || !slot->IsItem()) return;
    _tooltipSlotIndex = slot->GetSlotNumber();
    Raise(_overInItem, _tooltipSlotIndex);
}

void UILogicSlotList::OnMouseOverOut()
{
    if (_overOutItem) _overOutItem();
    _tooltipSlotIndex = -1;
}

void UILogicSlotList::Deactivated()
{
    UILogicWindow::Deactivated();
    if (_tooltipSlotIndex >= 0) OnMouseOverOut();
}

void UILogicSlotList::OnMouseOver2()
{
    const Ref<UILogicSlot> slot = GetPickedSlot();
    const bool isItem = slot && slot->IsItem();
    // Beside all slots, each move raises the event for leaving again. Its handlers only hide the tooltip.
    const bool isTooltipRight = isItem ? slot->GetSlotNumber() == _tooltipSlotIndex : slot && _tooltipSlotIndex < 0;
    if (isTooltipRight) return;
    OnMouseOverOut();
    if (isItem) OnMouseOverIn();
}

void UILogicGridSlotList::Created()
{
    UILogicSlotList::Created();
    const glm::vec2 cell = Host()->Get<GridLayout>()->Cell;
    for (size_t i = 0; i < _slots.size(); ++i)
    {
        _slots[i]->SetSlotNumber(int32_t(i));
        _slots[i]->SetItemSize(cell.x, cell.y);
    }
}

void UILogicGridSlotList::Init()
{
    _slots.clear();
    if (!_template) return;
    for (size_t i = Host()->ChildCount(); i--;)
        if (Host()->Child(i) != _template) DestroyNow(Host()->Child(i));
    const Ref<GridLayout> group = Host()->Get<GridLayout>();
    group->Columns = int(_size.x);
    group->Changed();
    _template->SetActive(true);
    const int32_t count = int32_t(std::ceil(_size.x)) * int32_t(std::ceil(_size.y));
    for (int32_t i = 0; i < count; ++i)
    {
        const Ref<Object> copy = Instantiate(_template, *Host());
        copy->Name = fmt::format("Slot_{}", i);
        _slots.push_back(copy->Get<UILogicSlot>());
    }
    if (count > 0) _template->SetActive(false); // an empty grid shows the template itself
}
}
