#pragma once
#include "core/Items.h"
#include <optional>
#include <span>
#include <vector>

namespace GameMain
{
// An item as shown in a grid: its real position, and its height in cells.
class CustomSlot : public ItemPos
{
public:
    CustomSlot(ItemPos source, const GameItemData& itemData, uint8_t size)
        : ItemPos(source), _itemData(itemData), _size(size)
    {
    }
    const GameItemData& GetItemData() const { return _itemData; }
    uint8_t GetSize() const { return _size; }

private:
    GameItemData _itemData;
    uint8_t _size;
};

// Items in a grid of cells, divided into pages, as screens show them. An item is one cell wide, may be several cells
// high and never spans two pages. Cells are numbered through all pages, row by row; an item's position is its top cell.
// Can't have more than 255 cells.
//
// A `size` is the height of an item in cells. `srcPos` is the item's real position, which may be in another window.
class CustomInventory
{
public:
    CustomInventory(uint8_t pageCount, uint8_t column, uint8_t row)
        : _pageColumn(column), _pageRow(row), _pageCount(pageCount)
    {
        Clear();
    }

    uint8_t PageColumn() const { return _pageColumn; }
    uint8_t PageRow() const { return _pageRow; }
    uint8_t PageCount() const { return _pageCount; }
    uint8_t PageSize() const { return uint8_t(_pageColumn * _pageRow); }
    int32_t SlotCount() const { return _pageCount * PageSize(); }

    void Clear();
    void SetInventory(std::span<const GameItemData> items); // puts each known item into the cell of its index

    bool IsEmptyItemGrid(int32_t cell, uint8_t size) const; // whether an item of that height fits there
    int32_t GetEmptyInventory(uint8_t size) const;          // first cell where it fits; -1 = none
    // Return the cell of the added item. The first one looks for a free cell, and returns -1 if there is none.
    int32_t AddItem(ItemPos srcPos, const GameItemData& itemData, uint8_t size);
    int32_t AddItem(uint16_t dstPos, uint16_t srcPos, const GameItemData& itemData, uint8_t size);

    // Replaces the item at `cell`; null `itemData` only removes it. The caller makes sure that the item fits.
    void SetItem(uint16_t cell, ItemPos srcPos, const GameItemData* itemData, uint8_t size);
    int32_t RemoveItem(int32_t cell); // returns `cell`

    const CustomSlot* GetDstSlot(int32_t slotNumber) const; // null for empty cells and for the lower cells of an item

    int32_t InventoryLocalSlotPosToGlobalSlotPos(uint8_t pageIndex, int32_t localIndex) const
    {
        return localIndex + PageSize() * pageIndex;
    }
    int32_t InventoryGlobalSlotPosToLocalSlotPos(int32_t globalSlotIndex) const
    {
        return PageSize() ? globalSlotIndex % PageSize() : globalSlotIndex;
    }

private:
    void Release(int32_t cell);

    uint8_t _pageColumn, _pageRow, _pageCount;
    std::vector<std::optional<CustomSlot>> _slots;
    std::vector<uint8_t> _slotGrid; // 0 = free, otherwise 1 + top cell of the item that covers it
};
}
