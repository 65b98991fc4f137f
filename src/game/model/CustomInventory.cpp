#include "model/CustomInventory.h"
#include "model/ItemManager.h"

namespace GameMain
{
void CustomInventory::Clear()
{
    _slots.assign(size_t(SlotCount()), {});
    _slotGrid.assign(size_t(SlotCount()), 0);
}

void CustomInventory::SetInventory(std::span<const GameItemData> items)
{
    Clear();
    const size_t count = std::min(items.size(), _slots.size());
    for (size_t cell = 0; cell < count; cell++)
    {
        const GameItemData& item = items[cell];
        const auto* row = item.Vnum ? ItemManager::Get(item.Vnum) : nullptr;
        if (row) SetItem(uint16_t(cell), ItemPos(int(cell)), &item, row->Size);
    }
}

bool CustomInventory::IsEmptyItemGrid(int32_t cell, uint8_t size) const
{
    const int32_t page = cell / PageSize();
    const int32_t height = std::max<int32_t>(size, 1);
    for (int32_t row = 0; row < height; row++)
    {
        const int32_t covered = cell + row * _pageColumn;
        if (covered >= SlotCount() || covered / PageSize() != page || _slotGrid[size_t(covered)] != 0) return false;
    }
    return true;
}

int32_t CustomInventory::GetEmptyInventory(uint8_t size) const
{
    for (int32_t cell = 0; cell < SlotCount(); cell++)
        if (IsEmptyItemGrid(cell, size)) return cell;
    return -1;
}

int32_t CustomInventory::AddItem(ItemPos srcPos, const GameItemData& itemData, uint8_t size)
{
    const int32_t cell = GetEmptyInventory(size);
    if (cell != -1) SetItem(uint16_t(cell), srcPos, &itemData, size);
    return cell;
}

int32_t CustomInventory::AddItem(uint16_t dstPos, uint16_t srcPos, const GameItemData& itemData, uint8_t size)
{
    SetItem(dstPos, ItemPos(srcPos), &itemData, size);
    return dstPos;
}

void CustomInventory::SetItem(uint16_t cell, ItemPos srcPos, const GameItemData* itemData, uint8_t size)
{
    if (cell >= SlotCount()) return;
    Release(cell);
    if (!itemData) return;
    size = std::max<uint8_t>(size, 1); // the item tables may say 0
    for (int32_t covered = cell; covered < cell + size * _pageColumn && covered < SlotCount(); covered += _pageColumn)
        _slotGrid[size_t(covered)] = uint8_t(cell + 1);
    _slots[cell].emplace(srcPos, *itemData, size);
}

int32_t CustomInventory::RemoveItem(int32_t cell)
{
    Release(cell);
    return cell;
}

// Empties the item's cells. Items may overlap, because servers send such data: the top cells of others stay covered.
void CustomInventory::Release(int32_t cell)
{
    if (!GetDstSlot(cell)) return;
    const CustomSlot removed = *std::exchange(_slots[size_t(cell)], {});
    const int32_t end = std::min(cell + removed.GetSize() * _pageColumn, SlotCount());
    for (int32_t covered = cell; covered < end; covered += _pageColumn)
    {
        const CustomSlot* other = GetDstSlot(covered);
        // An equal position means that the same item was added twice.
        if (!other || ItemPos(*other) == removed) _slotGrid[size_t(covered)] = 0;
    }
}

const CustomSlot* CustomInventory::GetDstSlot(int32_t slotNumber) const
{
    if (slotNumber < 0 || slotNumber >= SlotCount()) return nullptr;
    const std::optional<CustomSlot>& slot = _slots[size_t(slotNumber)];
    return slot ? &*slot : nullptr;
}
}
