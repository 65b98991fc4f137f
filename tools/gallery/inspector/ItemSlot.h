#pragma once
#include "ui/slots/UISlot.h"

// Adds slots to the parent, in rows with the given number of columns.
std::vector<Platform::Ref<GameMain::UISlot>> AddSlots(const Platform::Ref<Platform::Object>& parent, int32_t count,
                                                      int32_t columns, float size);

inline void ShowItem(GameMain::UISlot& slot, uint32_t itemId, uint32_t count)
{
    const int32_t shownCount = count > 1 ? int32_t(count) : 0; // 0 shows no number
    slot.SetItem(int32_t(itemId), shownCount, false);
}
