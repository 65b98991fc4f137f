#include "core/Log.h"
#include "model/ItemManager.h"
#include "model/PlayerItems.h"

// Checks whether an item can be used on another one, so that screens send only sensible requests.
namespace GameMain
{
namespace
{
bool HoldsStone(uint32_t socket) { return socket >= RUVEK_SOCKET_TYPE_MAX; } // smaller values are empty sockets

// Returns whether jewels are fitted into the item instead of stones. Its sockets hold their number and remaining time.
bool TakesJewels(const MetaData::ItemData& item)
{
    const EnumArmorSubTypes type = item.GetArmorType();
    return item.Type == ITEM_TYPE_BELT ||
           (item.Type == ITEM_TYPE_ARMOR && (type == ARMOR_WRIST || type == ARMOR_NECK || type == ARMOR_EAR));
}
}

uint32_t PlayerItems::GetItemRuvekSocket(ItemPos pos, int32_t socket) const
{
    const GameItemData* item = GetItemData(pos);
    return item && socket >= 0 && socket < ITEM_SOCKET_SLOT_MAX_NUM ? item->Sockets[size_t(socket)]
                                                                    : uint32_t(RUVEK_SOCKET_TYPE_NONE);
}

PlayerItemAttribute PlayerItems::GetItemAttribute(ItemPos pos, int32_t index) const
{
    const GameItemData* item = GetItemData(pos);
    return item && index >= 0 && index < ITEM_ATTRIBUTE_SLOT_MAX_NUM ? item->Attr[size_t(index)]
                                                                     : PlayerItemAttribute{};
}

EnumRefineStatus PlayerItems::CanRefine(uint32_t scrollId, int32_t cell) const
{
    if (IsEquipmentSlot(cell)) return REFINE_CANT_REFINE_RUVEK_TO_EQUIPMENT;
    const auto* target = ItemManager::Get(GetItemIndex(cell));
    if (!ItemManager::IsRefineScroll(scrollId) || !target) return REFINE_CANT;
    if (target->GetType() == ITEM_TYPE_ROD) return REFINE_CANT_REFINE_ROD;
    return target->HasNextGrade() ? REFINE_OK : REFINE_NOT_NEXT_GRADE_ITEM;
}

EnumAttachRuvekStatus PlayerItems::CanAttachRuvek(uint32_t stoneId, int32_t cell) const
{
    if (IsEquipmentSlot(cell)) return ATTACH_RUVEK_CANT_ATTACH_TO_EQUIPMENT;
    const auto* stone = ItemManager::Get(stoneId);
    const auto* target = ItemManager::Get(GetItemIndex(cell));
    if (!stone || !target)
    {
        Log::Error("Can't find item data.");
        return ATTACH_RUVEK_CANT;
    }
    if (!(stone->GetWearFlags() & target->GetWearFlags())) return ATTACH_RUVEK_NOT_MATCHABLE_ITEM;
    if (target->GetType() == ITEM_TYPE_ROD) return ATTACH_RUVEK_CANT;

    const bool isGold = stone->GetRuvekSubType() == RUVEK_GOLD;
    if (!isGold && stone->GetRuvekSubType() != RUVEK_NORMAL) return ATTACH_RUVEK_NO_MATCHABLE_SOCKET;
    bool hasSilver = false;
    for (int32_t i = 0; i < ITEM_SOCKET_SLOT_MAX_NUM; i++) // a normal stone fits into both kinds of sockets
    {
        const uint32_t socket = GetItemRuvekSocket(cell, i);
        if (socket == RUVEK_SOCKET_TYPE_GOLD || (socket == RUVEK_SOCKET_TYPE_SILVER && !isGold)) return ATTACH_RUVEK_OK;
        hasSilver |= socket == RUVEK_SOCKET_TYPE_SILVER;
    }
    return hasSilver ? ATTACH_RUVEK_NOT_EXIST_GOLD_SOCKET : ATTACH_RUVEK_NO_MATCHABLE_SOCKET;
}

bool PlayerItems::CanDetach(uint32_t scrollId, int32_t cell) const
{
    const auto* scroll = ItemManager::Get(scrollId);
    const auto* target = ItemManager::Get(GetItemIndex(cell));
    if (scroll && !scroll->IsDetachScroll()) return false;
    if (!scroll || !target)
    {
        Log::Error("Can't find item data");
        return false;
    }
    // With this value, a sash can absorb another item, and a scroll can remove that. The game's own sash lacks it.
    if (target->GetValue(0) == ACCE_CLEAN_ATTR_VALUE0)
        return target->GetType() == ITEM_TYPE_COSTUME && target->GetCostumeType() == COSTUME_ACCE &&
               GetItemRuvekSocket(cell, ACCE_ABSORBED_SOCKET) != 0;
    if (!target->HasFlag(ITEM_REFINEABLE) || TakesJewels(*target)) return false;
    return std::ranges::any_of(GetItemData(ItemPos(cell))->Sockets, HoldsStone);
}

bool PlayerItems::CanUnlock(uint32_t keyId, ItemPos pos) const
{
    const auto* box = ItemManager::Get(GetItemIndex(pos));
    return ItemManager::IsKey(keyId) && box && box->GetType() == ITEM_TYPE_TREASURE_BOX;
}

int64_t PlayerItems::GetItemSellPrice(ItemPos pos, uint32_t count) const
{
    const auto* row = ItemManager::Get(GetItemIndex(pos));
    if (!row) return 0;
    return row->GetSellPriceOf(count ? count : GetItemCount(pos));
}
}
