#include "ui/slots/UIGridSlotList.h"
#include "assets/Template.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
const std::vector<Ref<UISlot>>& UIGridSlotList::GetSlots()
{
    if (!_slots.empty()) return _slots;
    _slots.reserve(size_t(_columns * _rows));
    for (int32_t number = 0; number < _columns * _rows; ++number)
    {
        const Ref<UISlot> slot = OpenScreen<UISlot>(Host());
        if (!slot) break;
        Rectangle& place = slot->GetRectTransform();
        place.SetAnchor({0, 1});
        place.SetPivot({0, 1});
        place.SetPosition(
            {float(number % _columns * UISlot::ITEM_WIDTH), -float(number / _columns * UISlot::ITEM_HEIGHT)});
        slot->Host()->Name = fmt::format("Slot{}", number);
        slot->SetSlotNumber(number);
        _slots.push_back(slot);
    }
    return _slots;
}

Ref<UISlot> UIGridSlotList::GetGridSlot(int32_t column, int32_t row) { return GetSlot(row * _columns + column); }

void UIGridSlotList::SetCellCount(int32_t count)
{
    for (int32_t number = 0; number < int32_t(GetSlots().size()); ++number)
        _slots[size_t(number)]->Host()->SetActive(number < count);
}

void UIGridSlotList::Initialize()
{
    GetSlots();
    while (_tempSlots.size() < TempSlotCount)
    {
        const Ref<Object> marker = Object::Create(fmt::format("TempSlot_{}", _tempSlots.size()), Host(), false);
        Rectangle::GetOrAdd(*marker).Read("top left 0 0 64x64 pivot 0 1");
        const Ref<Panel> panel = marker->Add<Panel>();
        panel->Style = "slot.marker";
        panel->PointerTarget = false;
        _tempSlots.push_back(panel);
    }
}

void UIGridSlotList::RefreshSlot()
{
    for (const Ref<UISlot>& slot : GetSlots())
        slot->CenterSlotNumber = uint32_t(slot->GetSlotNumber());
    for (size_t number = 0; number < _slots.size(); ++number)
        if (const UISlot& slot = *_slots[number]; slot.GetPlacedItemSizeY() > 1)
            for (size_t row = 1; row < slot.GetPlacedItemSizeY(); ++row)
                if (const size_t covered = number + size_t(_columns) * row; covered < _slots.size())
                    _slots[covered]->CenterSlotNumber = uint32_t(number);
    for (const Ref<UISlot>& slot : _slots) // a covered slot would be drawn over the item
        slot->CenterSlotNumber == uint32_t(slot->GetSlotNumber()) ? slot->ShowBg() : slot->HideBg();
}

// ---- dragging

UIGridSlotList::Footprint UIGridSlotList::GetPickedSlotList(int32_t height)
{
    const glm::vec2 finger = Input::TouchCount() ? MouseController::Instance().GetFingerPosition() : glm::vec2(0);
    const Rectangle& area = Rectangle::GetOrAdd(*Host());
    if (!area.Contains(finger)) return {};
    const glm::vec2 at = area.ScreenToLocal(finger) - glm::vec2(area.Local().min.x, area.Local().max.y);
    const int32_t column = int32_t(at.x / UISlot::ITEM_WIDTH), row = int32_t(-at.y / UISlot::ITEM_HEIGHT);
    const Ref<UISlot> cell = column < _columns && row < _rows ? GetGridSlot(column, row) : Ref<UISlot>();
    if (!cell || !cell->Host()->Active()) return {};
    const int32_t count = height == 2 || height == 3 ? height : 1;
    if (IsItsOwn(*cell) && !IsPulled())
        return {column, int32_t(cell->CenterSlotNumber) / _columns, count}; // not pulled yet: it stays where it is
    const int32_t first = height == 3 ? row - 1 : height == 1 || height == 2 ? row : 0;
    return {column, std::clamp(first, 0, std::max(_rows - count, 0)), std::min(count, _rows)};
}

bool UIGridSlotList::IsItsOwn(const UISlot& cell) const
{
    const MouseController& mouse = MouseController::Instance();
    return mouse.GetAttachedSlotType() == GetType() &&
           _firstCell + int32_t(cell.CenterSlotNumber) == mouse.GetAttachedSlotNumber();
}

bool UIGridSlotList::CheckMoving(Footprint cells)
{
    if (GetStyle() != EnumSlotStyle::SLOT_STYLE_PICK_UP) return true;
    const int32_t item = MouseController::Instance().GetAttachedItemIndex();
    for (int32_t row = cells.first; row < cells.first + cells.count; ++row)
    {
        const UISlot& cell = *GetGridSlot(cells.column, row);
        if (IsItsOwn(cell)) continue;
        if (cell.IsItem() ? int32_t(cell.GetItemIndex()) != item
                          : int32_t(cell.CenterSlotNumber) != cell.GetSlotNumber())
            return false;
    }
    return true;
}

void UIGridSlotList::ShowMarker(size_t index, UISlot& at, glm::vec2 size, const char* state)
{
    if (index >= _tempSlots.size()) return;
    Panel& marker = *_tempSlots[index];
    marker.State = state;
    marker.GetRectangle().SetPosition(at.GetRectTransform().Position());
    marker.GetRectangle().SetSize(size);
    if (!marker.Host()->Active()) marker.Host()->SetActive(true);
}

void UIGridSlotList::OnUpdatePickingSlot()
{
    for (const Ref<Panel>& marker : _tempSlots)
        if (marker->Host()->Active()) marker->Host()->SetActive(false);
    if (!MouseController::Instantiated() || !MouseController::Instance().IsAttached()) return;
    const Footprint cells = GetPickedSlotList(MouseController::Instance().GetSize().second);
    if (!cells.count) return;

    const Ref<UISlot> target = GetSlot(int32_t(GetGridSlot(cells.column, cells.first)->CenterSlotNumber));
    constexpr glm::vec2 Cell{UISlot::ITEM_WIDTH, UISlot::ITEM_HEIGHT};
    if (IsUseMode() && target->IsItem())
        return ShowMarker(0, *target, Cell * glm::vec2(target->GetPlacedItemSizeX(), target->GetPlacedItemSizeY()),
                          IsUsableItem() ? "usable" : "taken");
    const char* state = CheckMoving(cells) ? "free" : "taken";
    for (int32_t k = 0; k < cells.count; ++k)
        ShowMarker(size_t(k) + 1, *GetGridSlot(cells.column, cells.first + k), Cell, state);
}

Ref<UISlot> UIGridSlotList::GetPickedSlot2(glm::vec2 position)
{
    Ref<UISlot> found;
    for (const Ref<UISlot>& slot : GetSlots())
        if (slot->IsActive() && !slot->IsDisabled() && slot->GetRectTransform().Contains(position))
        {
            found = slot;
            break;
        }
    if (!found || IsUseMode() || !MouseController::Instantiated() || !MouseController::Instance().IsAttached())
        return found;
    const Footprint cells = GetPickedSlotList(MouseController::Instance().GetSize().second);
    return cells.count ? GetGridSlot(cells.column, cells.first) : found; // where the markers are
}
}
