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
    BUS_EVENT(EventShowCostumeTransfer, ShowCostumeTransfer)
    BUS_EVENT(EventOnAddGroundItem, OnAddGroundItem, Ref<GroundItem> /*item*/)
    BUS_EVENT(EventOnRemoveGroundItem, OnRemoveGroundItem, uint32_t /*item*/)
    BUS_EVENT(EventOnChangeOwnershipGroundItem, OnChangeOwnershipGroundItem, uint32_t /*itemId*/,
              std::string /*ownerName*/)
    BUS_EVENT(EventRefreshInventory, OnRefreshInventory)
    BUS_EVENT(EventHighlightItem, OnHighlightItem, EnumWindow /*window*/, uint16_t /*cell*/)
    BUS_EVENT(EventRefineInformation, OnRefineInformation, uint8_t /*type*/, uint8_t /*pos*/, RefineTable /*table*/)
    BUS_EVENT(EventReceiveItem, OnReceiveItem, ItemPos /*itemPos*/)
    BUS_EVENT(EventUpdateItem, OnUpdateItem, ItemPos /*itemPos*/)
    BUS_EVENT(EventSelectRuvekStone, OnEventSelectRuvekStone)
    BUS_EVENT(EventSelectReward, OnEventSelectReward)
    BUS_EVENT(EventShowAutoPotionUI, ShowAutoPotionUI)
    BUS_EVENT(EventViewEquip, OnViewEquip, uint32_t /*vid*/, std::vector<EquipmentItemSet> /*equips*/)
};
}
