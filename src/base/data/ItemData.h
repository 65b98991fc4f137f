#pragma once
#include "core/Enumerations.h"
#include "tables/TableRow.h"

namespace GameMain::MetaData
{
// An item kind. The last digit of its number is the refine grade.
struct ItemData final : TableRow<ItemData>
{
    COLUMN(int32_t, Id)
    COLUMN(EnumItemType, Type)
    COLUMN(uint8_t, SubType, EnumWeaponSubTypes, EnumArmorSubTypes, EnumUseSubTypes, EnumMaterialSubTypes, EnumCostumeSubTypes, EnumUniqueSubTypes,
           EnumResourceSubTypes, EnumPetSubTypes, EnumMediumSubTypes, EnumDragonSoulSubType, EnumRuvekSubTypes)
    COLUMN(uint8_t, Weight)
    COLUMN(uint8_t, Size) // bag cells, one above the other
    COLUMN(EnumItemAntiFlag, AntiFlags)
    COLUMN(EnumItemFlag, Flags)
    COLUMN(EnumWearPositions, WearFlags, EnumItemWearableFlag) // bits in spite of its type; of a socket stone what it fits
    COLUMN(EnumImmuneFlags, ImmuneFlag)
    COLUMN(int32_t, BuyItemPrice)
    COLUMN(int32_t, SellItemPrice) // with ITEM_COUNT_PER_1GOLD the pieces that make one gold
    COLUMN(int32_t, RefinedId)     // the next grade, 0 = none
    COLUMN(int32_t, RefineSet)
    COLUMN(uint8_t, AlterToMagicItemPct)
    COLUMN(uint8_t, Specular) // hundredths
    COLUMN(uint8_t, GainSocketPct)
    COLUMN(int32_t, WearableFlag)
    COLUMN(std::string_view, ModelReference)    // in the right hand
    COLUMN(std::string_view, SubModelReference) // in the left hand; empty = the same
    COLUMN(std::string_view, DropModelReference)
    COLUMN(std::string_view, IconImageReference) // empty = by the number
    KEY(Key_Id, Id)
    INDEX(Index_Id, Id)
};
}
