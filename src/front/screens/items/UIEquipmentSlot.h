#pragma once
#include "ui/slots/UISlotList.h"

namespace GameMain
{
// The bag's cells for worn items, on the page of equipment and on that of costumes. Cells 237 and 238 are on both.
ENUMERATION(EnumInventoryEquipmentSlot, int32_t, Equipment_Body = 216, Equipment_Head, Equipment_Shoes, Equipment_Wrist,
            Equipment_Weapon, Equipment_Neck, Equipment_Ear, Equipment_Unique1, Equipment_Unique2, Equipment_Arrow,
            Equipment_Shield, Equipment_Ring1 = 237, Equipment_Ring2, Equipment_Belt)
ENUMERATION(EnumInventoryCostumeSlot, int32_t, Equipment_Body = 235, Equipment_Hair, Equipment_Mount, Equipment_Acce,
            Equipment_Weapon = 240)

// Shows a worn item. A picture that is taller than its single cell moves behind it.
inline void ShowWornItem(UISlotList& list, int32_t number, uint32_t item, int32_t count, bool hasBonus)
{
    if (const Ref<UISlot> slot = list.GetSlot(number); slot && slot->GetRows() == 1) slot->SetAnimation(true);
    list.SetItem(number, int32_t(item), count, hasBonus);
}

// A cell for a worn item: the number of the bag cell, and the slot that shows it.
template<class T> struct UIEquipmentSlot
{
    T Type{};
    Ref<UISlot> Slot;
    int32_t Cell() const { return int32_t(Type); }
    static void Fields(auto& self, auto&& field)
    {
        field("Type", self.Type);
        field("Slot", self.Slot);
    }
};
}
