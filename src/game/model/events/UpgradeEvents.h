#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
enum EnumUpgradeStoneType : int32_t;
enum EnumUpgradeEnchantType : int32_t;

// The upgrade windows.
struct UpgradeEvents : Singleton<UpgradeEvents>
{
    BUS_EVENT(EventOpenRuvekAttachDialog, OpenRuvekAttachDialog, int32_t /*srcItemSlotPos*/, int32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgradeRefine, OnShowUpgradeRefine, uint32_t /*srcItemSlotPos*/, uint32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgradeStone, OnShowUpgradeStone, EnumUpgradeStoneType /*stoneType*/, uint32_t /*srcItemSlotPos*/, uint32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgradeEnchant, OnShowUpgradeEnchant, EnumUpgradeEnchantType /*enchantType*/, uint32_t /*srcItemSlotPos*/, uint32_t /*dstItemSlotPos*/)
    BUS_EVENT(EventShowUpgrade, OnShowUpgrade, uint32_t /*srcItemSlotPos*/)
    BUS_EVENT(EventEventTradeItemSelected, OnEventTradeItemSelected)
};
}
