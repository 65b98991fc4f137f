#pragma once
#include "core/BusEvent.h"
#include "runtime/Enumeration.h"

namespace GameMain
{
ENUMERATION(EnumUpgradeType, int32_t, Refine, Stone, Enchantment)
ENUMERATION(EnumUpgradeStoneType, int32_t, Add, Remove, Clear)
ENUMERATION(EnumUpgradeEnchantType, int32_t, Add, Change)

// The upgrade windows.
struct UpgradeEvents : Singleton<UpgradeEvents>
{
    BUS_EVENT(EventOpenRuvekAttachDialog, OpenRuvekAttachDialog, int32_t /*srcItemSlotPos*/, int32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgradeRefine, OnShowUpgradeRefine, uint32_t /*srcItemSlotPos*/, uint32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgradeStone, OnShowUpgradeStone, EnumUpgradeStoneType /*stoneType*/,
              uint32_t /*srcItemSlotPos*/, uint32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgradeEnchant, OnShowUpgradeEnchant, EnumUpgradeEnchantType /*enchantType*/,
              uint32_t /*srcItemSlotPos*/, uint32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgrade, OnShowUpgrade, uint32_t /*srcItemSlotPos*/)
    BUS_EVENT(EventEventTradeItemSelected, OnEventTradeItemSelected)
};
}
