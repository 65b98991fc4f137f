#include "model/GameSafeBox.h"
#include "core/Log.h"
#include "model/ItemManager.h"

namespace GameMain
{
bool GameSafeBox::IsValidCell(const Cells& cells, uint8_t cell, std::string_view operation)
{
    if (cell < cells.size()) return true;
    Log::Error("GameSafeBox.{}(slotIndex={}) - Strange slot index", operation, cell);
    return false;
}

std::optional<uint32_t> GameSafeBox::FindItemId(const Cells& cells, uint8_t cell, std::string_view operation)
{
    return IsValidCell(cells, cell, operation) ? std::optional(cells[cell].Vnum) : std::nullopt;
}

const GameItemData* GameSafeBox::FindItem(const Cells& cells, uint8_t cell, std::string_view operation)
{
    return IsValidCell(cells, cell, operation) && cells[cell].Vnum ? &cells[cell] : nullptr;
}

GameItemData GameSafeBox::GetItemOrEmpty(const Cells& cells, int32_t cell)
{
    return size_t(cell) < cells.size() ? cells[size_t(cell)] : GameItemData{};
}

void GameSafeBox::OpenSafeBox(uint8_t size)
{
    constexpr int MaxPages = UINT8_MAX / SafeBoxPageSize; // packets have one byte for a cell
    _money = 0;
    _items.assign(size_t(SafeBoxSlotCount.x * size), {});
    const int pages = std::min(size / SafeBoxSlotCount.y, MaxPages);
    _grid = CustomInventory(uint8_t(pages), uint8_t(SafeBoxSlotCount.x), uint8_t(SafeBoxSlotCount.y));
}

void GameSafeBox::SetItemData(uint8_t cell, const GameItemData& item)
{
    if (!IsValidCell(_items, cell, "SetItemData")) return;
    const MetaData::ItemData* row = ItemManager::Get(item.Vnum);
    _items[cell] = item;
    _grid.SetItem(cell, ItemPos(cell), &item, row ? row->Size : 1);
    EventSafeboxItemReceived(cell);
}

void GameSafeBox::DelItemData(uint8_t cell)
{
    if (!IsValidCell(_items, cell, "DelItemData")) return;
    _items[cell] = {};
    _grid.RemoveItem(cell);
    EventSafeboxItemRemoved(cell);
}

void GameSafeBox::SetMallItemData(uint8_t cell, const GameItemData& item)
{
    if (!IsValidCell(_mallItems, cell, "SetMallItemData")) return;
    _mallItems[cell] = item;
    EventSafeboxMallItemReceived(cell);
}

void GameSafeBox::DelMallItemData(uint8_t cell)
{
    if (!IsValidCell(_mallItems, cell, "DelMallItemData")) return;
    _mallItems[cell] = {};
    EventSafeboxMallItemRemoved(cell);
}
}
