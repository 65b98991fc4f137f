#pragma once
#include "core/Delegate.h"
#include "core/Singleton.h"
#include "model/CustomInventory.h"
#include <glm/vec2.hpp>

namespace GameMain
{
// The player's storage on the server, as received since its window was opened: the safebox, and purchases from the
// mall.
class GameSafeBox : public Singleton<GameSafeBox>
{
public:
    static constexpr glm::ivec2 SafeBoxSlotCount{6, 6}; // columns and rows of a page
    static constexpr int32_t SafeBoxPageSize = SafeBoxSlotCount.x * SafeBoxSlotCount.y;

    // The argument is the cell.
    Delegate<uint8_t> EventSafeboxItemReceived, EventSafeboxItemRemoved, EventSafeboxMallItemReceived,
        EventSafeboxMallItemRemoved;

    // ---- safebox. Cells out of range are ignored and read as empty.
    void OpenSafeBox(uint8_t size); // in rows of six cells
    void SetItemData(uint8_t cell, const GameItemData& item);
    void DelItemData(uint8_t cell);
    int32_t GetCurrentSafeBoxSize() const { return int32_t(_items.size()); }
    const CustomInventory& GetGrid() const { return _grid; }
    // Returns the first cell where an item of that height fits; -1 = none.
    int32_t GetEmptyInventory(uint8_t size) const { return _grid.GetEmptyInventory(size); }
    // 0 = empty cell.
    std::optional<uint32_t> GetSlotItemId(uint8_t cell) const { return FindItemId(_items, cell, "GetSlotItemId"); }
    // Null for an empty cell.
    const GameItemData* GetItemData(uint8_t cell) const { return FindItem(_items, cell, "GetItemData"); }
    uint32_t GetItemFlags(int32_t cell) const { return GetItemOrEmpty(_items, cell).Flags; }
    uint32_t GetItemRuvekSocket(int32_t cell, size_t socket) const
    {
        return GetItemOrEmpty(_items, cell).Sockets.at(socket);
    }
    PlayerItemAttribute GetItemAttribute(int32_t cell, size_t attribute) const
    {
        return GetItemOrEmpty(_items, cell).Attr.at(attribute);
    }
    int64_t GetMoney() const { return _money; }
    void SetMoney(int64_t money) { _money = money; }

    // ---- purchases from the mall
    void OpenMall(uint8_t size) { _mallItems.assign(size, {}); } // in cells
    void SetMallItemData(uint8_t cell, const GameItemData& item);
    void DelMallItemData(uint8_t cell);
    int32_t GetMallSize() const { return int32_t(_mallItems.size()); }
    std::optional<uint32_t> GetMallSlotItemId(uint8_t cell) const
    {
        return FindItemId(_mallItems, cell, "GetMallSlotItemId");
    }
    const GameItemData* GetMallItemData(uint8_t cell) const { return FindItem(_mallItems, cell, "GetMallItemData"); }
    uint32_t GetMallItemFlags(int32_t cell) const { return GetItemOrEmpty(_mallItems, cell).Flags; }
    uint32_t GetMallItemRuvekSocket(int32_t cell, size_t socket) const
    {
        return GetItemOrEmpty(_mallItems, cell).Sockets.at(socket);
    }
    PlayerItemAttribute GetMallItemAttribute(int32_t cell, size_t attribute) const
    {
        return GetItemOrEmpty(_mallItems, cell).Attr.at(attribute);
    }

private:
    using Cells = std::vector<GameItemData>;
    // These log an error that names `operation` if the cell is out of range.
    static bool IsValidCell(const Cells& cells, uint8_t cell, std::string_view operation);
    static std::optional<uint32_t> FindItemId(const Cells& cells, uint8_t cell, std::string_view operation);
    static const GameItemData* FindItem(const Cells& cells, uint8_t cell, std::string_view operation);

    static GameItemData GetItemOrEmpty(const Cells& cells, int32_t cell); // logs nothing

    Cells _items{UINT8_MAX}, _mallItems{UINT8_MAX}; // 255 empty cells until the server sends the size
    // The same items as `_items`, to find free cells. Has only whole pages.
    CustomInventory _grid{0, uint8_t(SafeBoxSlotCount.x), uint8_t(SafeBoxSlotCount.y)};
    int64_t _money = 0;
};
}
