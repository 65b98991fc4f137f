#pragma once
#include "core/Constants.h"
#include <compare>
#include <functional>

namespace VuriZaz
{
// Position of an item. A missing position is an empty std::optional.
struct ItemPos
{
    constexpr ItemPos() = default;
    explicit constexpr ItemPos(int cell) : Cell(uint16_t(cell)) {} // a cell of the bag
    constexpr ItemPos(EnumWindow window, int cell) : WindowType(window), Cell(uint16_t(cell)) {}

    constexpr bool IsValidCell() const // false for windows that don't belong to the character
    {
        switch (WindowType)
        {
        case INVENTORY: return Cell < Inventory_Count;
        case EQUIPMENT: return Cell < DragonSoul_Equip_End;
        case DRAGON_SOUL_INVENTORY: return Cell < DragonSoul_Inventory_Count;
        default: return false;
        }
    }
    constexpr bool IsEquipCell() const
    {
        return (WindowType == INVENTORY || WindowType == EQUIPMENT) && Cell >= Equipment_Start &&
               Cell < Equipment_Start + Wear_Max;
    }
    constexpr bool IsBeltInventoryCell() const // regardless of the window
    {
        return Cell >= Belt_Inventory_Slot_Start && Cell < Belt_Inventory_Slot_End;
    }

    friend constexpr auto operator<=>(const ItemPos&, const ItemPos&) = default;
    static void Fields(auto& self, auto&& wire) { wire(self.WindowType, self.Cell); }

    EnumWindow WindowType = INVENTORY;
    uint16_t Cell = WORD_MAX; // none
};
}

template<> struct std::hash<VuriZaz::ItemPos>
{
    // Unique for all cells below WORD_MAX.
    size_t operator()(VuriZaz::ItemPos pos) const { return pos.Cell + pos.WindowType * 65535u; }
};
