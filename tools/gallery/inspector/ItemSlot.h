#pragma once
#include "ui/slots/UISlot.h"

// Adds slots below the parent, in the given number of columns. Pressing one raises its click event.
std::vector<Platform::Ref<GameMain::UISlot>> AddSlots(const Platform::Ref<Platform::Object>& parent, int32_t count,
                                                      int32_t columns, float size);

inline void ShowItem(GameMain::UISlot& slot, uint32_t vnum, uint32_t count)
{
    slot.SetItem(int32_t(vnum), count > 1 ? int32_t(count) : 0, false);
}
