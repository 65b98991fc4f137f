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
        const int32_t column = number % _columns, row = number / _columns;
        constexpr glm::vec2 TopLeft(0, 1);
        Rectangle& rectangle = slot->GetRectTransform();
        rectangle.SetAnchor(TopLeft);
        rectangle.SetPivot(TopLeft);
        rectangle.SetPosition({float(column * UISlot::ITEM_WIDTH), -float(row * UISlot::ITEM_HEIGHT)});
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
        const Ref<Object> marker =
            Object::Create(fmt::format("TempSlot_{}", _tempSlots.size()), Host(), /*active=*/false);
        Rectangle::GetOrAdd(*marker).Read("top left 0 0 64x64 pivot 0 1");
        const Ref<Panel> panel = marker->Add<Panel>();
        panel->Style = "slot.marker";
        panel->PointerTarget = false;
        _tempSlots.push_back(panel);
    }
}

// Finds out which slots are covered by tall items, and hides them: they would be drawn over the items.
void UIGridSlotList::RefreshSlot()
{
    for (const Ref<UISlot>& slot : GetSlots())
        slot->CenterSlotNumber = uint32_t(slot->GetSlotNumber());
    for (size_t number = 0; number < _slots.size(); ++number)
        for (size_t row = 1; row < _slots[number]->GetPlacedItemSizeY(); ++row)
        {
            const size_t covered = number + size_t(_columns) * row;
            if (covered < _slots.size()) _slots[covered]->CenterSlotNumber = uint32_t(number);
        }
    for (const Ref<UISlot>& slot : _slots)
    {
        const bool isCovered = slot->CenterSlotNumber != uint32_t(slot->GetSlotNumber());
        if (isCovered)
            slot->HideBg();
        else
            slot->ShowBg();
    }
}

// ---- dragging

UIGridSlotList::Footprint UIGridSlotList::GetPickedSlotList(int32_t itemHeight)
{
    const glm::vec2 finger = Input::TouchCount() ? MouseController::Instance().GetFingerPosition() : glm::vec2(0);
    const Rectangle& area = Rectangle::GetOrAdd(*Host());
    if (!area.Contains(finger)) return {};
    const glm::vec2 topLeft(area.Local().min.x, area.Local().max.y);
    const glm::vec2 position = area.ScreenToLocal(finger) - topLeft;
    const int32_t column = int32_t(position.x / UISlot::ITEM_WIDTH), row = int32_t(-position.y / UISlot::ITEM_HEIGHT);
    const Ref<UISlot> slot = column < _columns && row < _rows ? GetGridSlot(column, row) : Ref<UISlot>();
    if (!slot || !slot->Host()->Active()) return {};

    // Items are 1 to 3 cells high. Any other height counts as a single cell in the first row.
    const int32_t rowCount = itemHeight == 2 || itemHeight == 3 ? itemHeight : 1;
    const bool isStillInItsPlace = IsCoveredByDraggedItem(*slot) && !HasFingerMovedAway();
    if (isStillInItsPlace)
        return {.column = column, .firstRow = int32_t(slot->CenterSlotNumber) / _columns, .rowCount = rowCount};
    int32_t firstRow = 0;
    if (itemHeight == 1 || itemHeight == 2) firstRow = row;
    if (itemHeight == 3) firstRow = row - 1; // the finger holds the item in its middle
    return {.column = column,
            .firstRow = std::clamp(firstRow, 0, std::max(_rows - rowCount, 0)),
            .rowCount = std::min(rowCount, _rows)};
}

bool UIGridSlotList::IsCoveredByDraggedItem(const UISlot& slot) const
{
    const MouseController& mouse = MouseController::Instance();
    const int32_t itemCell = _firstCell + int32_t(slot.CenterSlotNumber);
    return mouse.GetAttachedSlotType() == GetType() && itemCell == mouse.GetAttachedSlotNumber();
}

bool UIGridSlotList::CheckMoving(Footprint cells)
{
    if (GetStyle() != EnumSlotStyle::SLOT_STYLE_PICK_UP) return true;
    const int32_t draggedItem = MouseController::Instance().GetAttachedItemIndex();
    for (int32_t row = cells.firstRow; row < cells.firstRow + cells.rowCount; ++row)
    {
        const UISlot& slot = *GetGridSlot(cells.column, row);
        if (IsCoveredByDraggedItem(slot)) continue;
        const bool isCovered = int32_t(slot.CenterSlotNumber) != slot.GetSlotNumber();
        const bool isSameItem = slot.IsItem() && int32_t(slot.GetItemIndex()) == draggedItem; // they can be stacked
        if (slot.IsItem() ? !isSameItem : isCovered) return false;
    }
    return true;
}

void UIGridSlotList::ShowMarker(size_t index, UISlot& slot, glm::vec2 size, const char* state)
{
    if (index >= _tempSlots.size()) return;
    Panel& marker = *_tempSlots[index];
    marker.State = state;
    marker.GetRectangle().SetPosition(slot.GetRectTransform().Position());
    marker.GetRectangle().SetSize(size);
    if (!marker.Host()->Active()) marker.Host()->SetActive(true);
}

void UIGridSlotList::OnUpdatePickingSlot()
{
    for (const Ref<Panel>& marker : _tempSlots)
        if (marker->Host()->Active()) marker->Host()->SetActive(false);
    if (!MouseController::Instantiated() || !MouseController::Instance().IsAttached()) return;
    const Footprint cells = GetPickedSlotList(MouseController::Instance().GetSize().second);
    if (!cells.rowCount) return;

    constexpr glm::vec2 CellSize{UISlot::ITEM_WIDTH, UISlot::ITEM_HEIGHT};
    const Ref<UISlot> target = GetSlot(int32_t(GetGridSlot(cells.column, cells.firstRow)->CenterSlotNumber));
    if (IsUseMode() && target->IsItem()) // one marker around the whole item
    {
        const glm::vec2 itemSize = CellSize * glm::vec2(target->GetPlacedItemSizeX(), target->GetPlacedItemSizeY());
        return ShowMarker(0, *target, itemSize, IsUsableItem() ? "usable" : "taken");
    }
    const char* state = CheckMoving(cells) ? "free" : "taken";
    for (int32_t i = 0; i < cells.rowCount; ++i)
        ShowMarker(size_t(i) + 1, *GetGridSlot(cells.column, cells.firstRow + i), CellSize, state);
}

Ref<UISlot> UIGridSlotList::GetPickedSlot2(glm::vec2 position)
{
    const auto found = std::ranges::find_if(GetSlots(), [&](const Ref<UISlot>& slot) {
        return slot->IsActive() && !slot->IsDisabled() && slot->GetRectTransform().Contains(position);
    });
    if (found == _slots.end()) return {};
    const bool isPlacing = !IsUseMode() && MouseController::Instantiated() && MouseController::Instance().IsAttached();
    if (!isPlacing) return *found;
    const Footprint cells = GetPickedSlotList(MouseController::Instance().GetSize().second);
    return cells.rowCount ? GetGridSlot(cells.column, cells.firstRow) : *found;
}
}
