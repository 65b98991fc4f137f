#pragma once
#include "ui/slots/UISlot.h"

namespace GameMain
{
// The bag's cells for worn items, on the page of equipment and on that of costumes. Cells 237 and 238 are on both: a
// ring and the costume of a mount, for example, can't be worn together. These names are for layouts: code uses the same
// cells from core/Constants.h.
ENUMERATION(EnumInventoryEquipmentSlot, int32_t, Equipment_Body = 216, Equipment_Head, Equipment_Shoes, Equipment_Wrist,
            Equipment_Weapon, Equipment_Neck, Equipment_Ear, Equipment_Unique1, Equipment_Unique2, Equipment_Arrow,
            Equipment_Shield, Equipment_Ring1 = 237, Equipment_Ring2, Equipment_Belt)
ENUMERATION(EnumInventoryCostumeSlot, int32_t, Equipment_Body = 235, Equipment_Hair, Equipment_Mount, Equipment_Acce,
            Equipment_Weapon = 240)

// A slot for a worn item, as layouts declare it: `T` is one of the enumerations above.
template<class T> struct UIEquipmentSlot
{
    T Type{}; // bag cell of the item
    Ref<UISlot> Slot;
    int32_t Cell() const { return int32_t(Type); }
    static void Fields(auto& self, auto&& field)
    {
        field("Type", self.Type);
        field("Slot", self.Slot);
    }
};
}
