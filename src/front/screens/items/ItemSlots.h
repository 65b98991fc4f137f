#pragma once
#include "core/Items.h"
#include "ui/slots/UISlotList.h"

namespace GameMain
{
// Returns the count that a slot should show for a stack. A single item shows none, which is 0.
constexpr int32_t ShownCount(int64_t count) { return count > 1 ? int32_t(count) : 0; }

// Shows an item in a slot, marked if it has a bonus.
inline void ShowItem(UISlotList& list, int32_t slot, const GameItemData& item)
{
    list.SetItem(slot, int32_t(item.Vnum), ShownCount(item.Count), item.Attr[0].Type != APPLY_NONE);
}

// Shows a worn item. A picture that is taller than its single cell moves up and down within it.
inline void ShowWornItem(UISlotList& list, int32_t slot, uint32_t itemId, int32_t count, bool hasBonus)
{
    if (const Ref<UISlot> view = list.GetSlot(slot); view && view->GetRows() == 1) view->SetAnimation(true);
    list.SetItem(slot, int32_t(itemId), count, hasBonus);
}
}
