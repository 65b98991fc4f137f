#pragma once
#include "core/BusEvent.h"
#include "runtime/Enumeration.h"

namespace GameMain
{
ENUMERATION(EnumUpgradeType, int32_t, Refine, Stone, Enchantment)
ENUMERATION(EnumUpgradeStoneType, int32_t, Add, Remove, Clear)
ENUMERATION(EnumUpgradeEnchantType, int32_t, Add, Change)

// The windows for upgrading an item. Cells are those of the bag; `materialCell` holds the scroll or stone to use on the
// item in `itemCell`.
struct UpgradeEvents : Singleton<UpgradeEvents>
{
    // Asks whether to put a stone into a socket of the item.
    EVENT_RAISED_BY(EventOpenRuvekAttachDialog, OpenRuvekAttachDialog, int32_t /*materialCell*/, int32_t /*itemCell*/)
    // The game never raises the next three.
    EVENT_RAISED_BY(EventShowUpgradeRefine, OnShowUpgradeRefine, uint32_t /*materialCell*/, uint32_t /*itemCell*/)
    EVENT_RAISED_BY(EventShowUpgradeStone, OnShowUpgradeStone, EnumUpgradeStoneType /*stoneType*/,
                    uint32_t /*materialCell*/, uint32_t /*itemCell*/)
    EVENT_RAISED_BY(EventShowUpgradeEnchant, OnShowUpgradeEnchant, EnumUpgradeEnchantType /*enchantType*/,
                    uint32_t /*materialCell*/, uint32_t /*itemCell*/)
    EVENT_RAISED_BY(EventShowUpgrade, OnShowUpgrade, uint32_t /*itemCell*/)
    // The player has chosen an item in an event trade, whose window closes.
    EVENT_RAISED_BY(EventEventTradeItemSelected, OnEventTradeItemSelected)
};
}
