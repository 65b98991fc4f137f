#include "core/Log.h"
#include "model/ItemManager.h"
#include "model/PlayerItems.h"

namespace GameMain
{
const GameItemData* PlayerItems::GetItemData(ItemPos pos) const
{
    if (!pos.IsValidCell()) return nullptr;
    return pos.WindowType == DRAGON_SOUL_INVENTORY ? &_dragonSoulItems[pos.Cell] : &_items[pos.Cell];
}
GameItemData* PlayerItems::GetItemData(ItemPos pos)
{
    return const_cast<GameItemData*>(std::as_const(*this).GetItemData(pos));
}

void PlayerItems::SetItemData(ItemPos pos, const GameItemData& item)
{
    GameItemData* cell = GetItemData(pos);
    if (!cell) return;
    if (item.Vnum != 0 && !ItemManager::Get(item.Vnum))
        return Log::Error("GamePlayer.SetItemData(WindowType: {}, SlotIndex={}, ItemIndex={}) - Failed to item data",
                          pos.WindowType, pos.Cell, item.Vnum);
    *cell = item.Vnum != 0 ? item : GameItemData{}; // an empty cell has no other values, either
}

void PlayerItems::SetItemCount(ItemPos pos, uint8_t count)
{
    if (GameItemData* item = GetItemData(pos)) item->Count = count;
}

void PlayerItems::SetItemRuvekSocket(ItemPos pos, int32_t socket, uint64_t ruvekNumber)
{
    GameItemData* item = GetItemData(pos);
    if (item && socket >= 0 && socket < ITEM_SOCKET_SLOT_MAX_NUM) item->Sockets[size_t(socket)] = uint32_t(ruvekNumber);
}

void PlayerItems::SetItemAttribute(ItemPos pos, int32_t index, uint8_t type, int16_t value)
{
    GameItemData* item = GetItemData(pos);
    if (item && index >= 0 && index < ITEM_ATTRIBUTE_SLOT_MAX_NUM) item->Attr[size_t(index)] = {type, value};
}

uint32_t PlayerItems::GetItemIndex(ItemPos pos) const
{
    const GameItemData* item = GetItemData(pos);
    return item ? item->Vnum : 0;
}

uint32_t PlayerItems::GetItemFlags(ItemPos pos) const
{
    const GameItemData* item = GetItemData(pos);
    return item ? item->Flags : 0;
}

uint32_t PlayerItems::GetItemCount(ItemPos pos) const
{
    const GameItemData* item = GetItemData(pos);
    return item ? item->Count : 0;
}

bool PlayerItems::IsEquipItemInSlot(ItemPos pos) const
{
    if (!pos.IsEquipCell()) return false;
    const MetaData::ItemData* row = ItemManager::Get(GetItemIndex(pos));
    if (!row)
        Log::Error("Failed to find ItemData - GamePlayer.IsEquipItem(Type={}, Slotindex={})", pos.WindowType, pos.Cell);
    return row && row->IsEquipment();
}

namespace
{
uint32_t CountPieces(std::span<const GameItemData> items, uint32_t itemId)
{
    uint32_t count = 0;
    for (const GameItemData& item : items)
        count += item.Vnum == itemId ? item.Count : 0;
    return count;
}

PlayerItems::FoundItem FindItem(std::span<const GameItemData> items, auto matches)
{
    const auto found = std::ranges::find_if(items, matches);
    if (found == items.end()) return {};
    return {int32_t(found - items.begin()), &*found};
}

// Conditions for FindItem().
auto HasId(uint32_t itemId)
{
    return [=](const GameItemData& item) { return item.Vnum == itemId; };
}
auto HasIdAndSocket0(uint32_t itemId, uint32_t socket0)
{
    return [=](const GameItemData& item) { return item.Vnum == itemId && item.Sockets[0] == socket0; };
}
}

bool PlayerItems::HasEmptyInventorySlot() const { return FindItem(GetItems(), HasId(0)).second; }

uint32_t PlayerItems::GetItemCountById(uint32_t itemId) const
{
    return CountPieces(GetItems().first(ItemSlot_Count), itemId);
}
uint32_t PlayerItems::GetInventoryItemCount(uint32_t itemId) const { return CountPieces(GetItems(), itemId); }

PlayerItems::FoundItem PlayerItems::GetItemById(uint32_t itemId) const
{
    return FindItem(GetItems().first(ItemSlot_Count), HasId(itemId));
}

PlayerItems::FoundItem PlayerItems::GetItemByIdAndSocket0(uint32_t itemId, uint32_t socket0) const
{
    return FindItem(GetItems().first(ItemSlot_Count), HasIdAndSocket0(itemId, socket0));
}

uint32_t PlayerItems::GetCountItemByIdAndSocket0(uint32_t itemId, uint32_t socket0) const
{
    return uint32_t(std::ranges::count_if(GetItems().first(ItemSlot_Count), HasIdAndSocket0(itemId, socket0)));
}
}
