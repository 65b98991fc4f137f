#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"
#include "core/ItemPos.h"

namespace VuriZaz
{
struct RefineTable;
struct EquipmentItemSet;
}

namespace GameMain
{
class GroundItem;

// The player's items, and items on the ground.
struct ItemEvents : Singleton<ItemEvents>
{
    EVENT_RAISED_BY(EventShowCostumeTransfer, ShowCostumeTransfer)
    EVENT_RAISED_BY(EventOnAddGroundItem, OnAddGroundItem, Ref<GroundItem> /*item*/)
    EVENT_RAISED_BY(EventOnRemoveGroundItem, OnRemoveGroundItem, uint32_t /*vid*/)
    EVENT_RAISED_BY(EventOnChangeOwnershipGroundItem, OnChangeOwnershipGroundItem, uint32_t /*vid*/,
                    std::string /*ownerName*/)
    EVENT_RAISED_BY(EventRefreshInventory, OnRefreshInventory)
    EVENT_RAISED_BY(EventHighlightItem, OnHighlightItem, EnumWindow /*window*/, uint16_t /*cell*/)
    EVENT_RAISED_BY(EventRefineInformation, OnRefineInformation, uint8_t /*type*/, uint8_t /*cell*/,
                    RefineTable /*costs*/)
    EVENT_RAISED_BY(EventReceiveItem, OnReceiveItem, ItemPos /*itemPos*/)
    EVENT_RAISED_BY(EventUpdateItem, OnUpdateItem, ItemPos /*itemPos*/)
    // A quest asks the player to choose a stone from the bag, or a reward.
    EVENT_RAISED_BY(EventSelectRuvekStone, OnEventSelectRuvekStone)
    EVENT_RAISED_BY(EventSelectReward, OnEventSelectReward)
    EVENT_RAISED_BY(EventShowAutoPotionUI, ShowAutoPotionUI)
    EVENT_RAISED_BY(EventViewEquip, OnViewEquip, uint32_t /*vid*/, std::vector<EquipmentItemSet> /*wornItems*/)
};
}
