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
        if (const GameItemData& item = items[cell]; item.Vnum)
            if (const auto* row = ItemManager::Get(item.Vnum))
                SetItem(uint16_t(cell), ItemPos(int(cell)), &item, row->Size);
}

bool CustomInventory::IsEmptyItemGrid(int32_t cell, uint8_t size) const
{
    const int32_t page = cell / PageSize();
    for (int32_t k = 0, c = cell; k < std::max<int32_t>(size, 1); k++, c += _pageColumn)
        if (c >= SlotCount() || c / PageSize() != page || _slotGrid[size_t(c)]) return false;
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
    if (cell >= SlotCount() || cell >= Inventory_Count) return;
    Release(cell);
    if (!itemData) return;
    size = std::max<uint8_t>(size, 1); // the item tables may say 0
    for (int32_t k = 0, c = cell; k < size && c < SlotCount(); k++, c += _pageColumn)
        _slotGrid[size_t(c)] = uint8_t(cell + 1);
    _slots[cell].emplace(srcPos, *itemData, size);
}

int32_t CustomInventory::RemoveItem(int32_t cell)
{
    Release(cell);
    return cell;
}

void CustomInventory::Release(int32_t cell)
{
    if (!GetDstSlot(cell)) return;
    const CustomSlot old = *std::exchange(_slots[size_t(cell)], {});
    for (int32_t k = 0, c = cell; k < old.GetSize() && c < SlotCount(); k++, c += _pageColumn)
        if (const CustomSlot* other = GetDstSlot(c); !other || ItemPos(*other) == old) _slotGrid[size_t(c)] = 0;
}

const CustomSlot* CustomInventory::GetDstSlot(int32_t slotNumber) const
{
    return slotNumber >= 0 && slotNumber < SlotCount() && _slots[size_t(slotNumber)] ? &*_slots[size_t(slotNumber)]
                                                                                     : nullptr;
}
}
