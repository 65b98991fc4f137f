#pragma once
#include "model/PlayerRelations.h"
#include <span>

namespace GameMain
{
// The part of GamePlayer for items, in the bag and worn.
class PlayerItems : public PlayerRelations
{
public:
    // ---- items (GamePlayerItems.cpp). A plain cell number counts through the bag and the equipment, see Constants.h.
    void SetItemData(ItemPos pos, const GameItemData& item); // item ID 0 empties the cell
    void ClearItems()
    {
        _items = {};
        _dragonSoulItems = {};
    }
    void SetItemCount(ItemPos pos, uint8_t count);
    // A socket is empty or holds a stone, called a ruvek: its value is an EnumRuvekSocketType or the stone's item ID.
    void SetItemRuvekSocket(ItemPos pos, int32_t socket, uint64_t ruvekNumber);
    void SetItemAttribute(ItemPos pos, int32_t index, uint8_t type, int16_t value);
    GameItemData* GetItemData(ItemPos pos);
    const GameItemData* GetItemData(ItemPos pos) const;
    const GameItemData* GetItemData(EnumWindow window, uint16_t cell) const
    {
        return GetItemData(ItemPos(window, cell));
    }
    uint32_t GetItemIndex(ItemPos pos) const; // the item ID; 0 = empty cell
    uint32_t GetItemIndex(int32_t cell) const { return GetItemIndex(ItemPos(cell)); }
    uint32_t GetItemFlags(ItemPos pos) const;
    uint32_t GetItemFlags(int32_t cell) const { return GetItemFlags(ItemPos(cell)); }
    uint32_t GetItemCount(ItemPos pos) const; // size of the stack
    uint32_t GetItemCount(int32_t cell) const { return GetItemCount(ItemPos(cell)); }
    bool IsEquipItemInSlot(ItemPos pos) const;
    std::span<const GameItemData> GetItems() const { return _items; } // the bag, worn items and the belt
    // Also true if the bag is full but an equipment cell is empty. To learn whether an item fits into the bag, use
    // CustomInventory.
    bool HasEmptyInventorySlot() const;
    uint32_t GetItemCountById(uint32_t itemId) const;      // pieces in the bag
    uint32_t GetInventoryItemCount(uint32_t itemId) const; // pieces in the bag, worn and in the belt

    // Return the first match in the bag: its cell and the item, which is null without a match.
    using FoundItem = std::pair<int32_t, const GameItemData*>;
    FoundItem GetItemById(uint32_t itemId) const;
    FoundItem GetItemByIdAndSocket0(uint32_t itemId, uint32_t socket0) const;
    bool IsAnyItemById(uint32_t itemId) const { return GetItemById(itemId).second; }
    bool IsAnyItemByIdAndSocket0(uint32_t itemId, uint32_t socket0) const
    {
        return GetItemByIdAndSocket0(itemId, socket0).second;
    }
    uint32_t GetCountItemByIdAndSocket0(uint32_t itemId, uint32_t socket0) const; // stacks in the bag

    static bool IsEquipmentSlot(ItemPos pos) { return pos.IsEquipCell(); }
    static bool IsEquipmentSlot(int32_t cell) { return IsEquipmentSlot(ItemPos(cell)); }
    // Also true for the belt, but not for the costume weapon: see Constants.h.
    static bool IsCostumeSlot(ItemPos pos) { return pos.Cell >= Costume_Slot_Start && pos.Cell <= Costume_Slot_End; }
    static bool IsBeltInventorySlot(ItemPos pos) { return pos.IsBeltInventoryCell(); }
    static bool IsInventorySlot(ItemPos pos) { return pos.IsValidCell() && !pos.IsEquipCell(); } // all other cells

    // ---- whether an item can be used on another one (GamePlayerRefine.cpp). The server has the final say.

    uint32_t GetItemRuvekSocket(ItemPos pos, int32_t socket) const;
    uint32_t GetItemRuvekSocket(int32_t cell, int32_t socket) const
    {
        return GetItemRuvekSocket(ItemPos(cell), socket);
    }
    PlayerItemAttribute GetItemAttribute(ItemPos pos, int32_t index) const;
    PlayerItemAttribute GetItemAttribute(int32_t cell, int32_t index) const
    {
        return GetItemAttribute(ItemPos(cell), index);
    }
    EnumRefineStatus CanRefine(uint32_t scrollId, int32_t cell) const;
    EnumAttachRuvekStatus CanAttachRuvek(uint32_t stoneId, int32_t cell) const;
    bool CanDetach(uint32_t scrollId, int32_t cell) const;
    bool CanUnlock(uint32_t keyId, ItemPos pos) const;
    int64_t GetItemSellPrice(ItemPos pos, uint32_t count = 0) const; // count 0 = the whole stack
    int64_t GetItemSellPrice(int32_t cell) const { return GetItemSellPrice(ItemPos(cell)); }

protected:
    std::array<GameItemData, Inventory_Count> _items; // the bag, worn items and the belt
    std::array<GameItemData, DragonSoul_Inventory_Count> _dragonSoulItems;
};
}
