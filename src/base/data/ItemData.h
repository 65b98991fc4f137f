#pragma once
#include "core/EnumHelper.h"
#include "data/ItemTables.h"
#include <cmath>

namespace GameMain::MetaData
{
// A kind of items. The last digit of its ID is the refine grade.
struct ItemData final : TableRow<ItemData>
{
    COLUMN(int32_t, Id)
    COLUMN(EnumItemType, Type)
    COLUMN(uint8_t, SubType, EnumWeaponSubTypes, EnumArmorSubTypes, EnumUseSubTypes, EnumMaterialSubTypes,
           EnumCostumeSubTypes, EnumUniqueSubTypes, EnumResourceSubTypes, EnumPetSubTypes, EnumMediumSubTypes,
           EnumDragonSoulSubType, EnumRuvekSubTypes)
    COLUMN(uint8_t, Weight) // not used
    COLUMN(uint8_t, Size)   // bag cells, one above the other
    COLUMN(EnumItemAntiFlag, AntiFlags)
    COLUMN(EnumItemFlag, Flags)
    // Bits, despite its type; for a socket stone, the equipment that it fits.
    COLUMN(EnumWearPositions, WearFlags, EnumItemWearableFlag)
    COLUMN(EnumImmuneFlags, ImmuneFlag) // not used
    COLUMN(int32_t, BuyItemPrice)
    COLUMN(int32_t, SellItemPrice)              // with ITEM_COUNT_PER_1GOLD: number of pieces sold for 1 gold
    COLUMN(int32_t, RefinedId)                  // the next grade, 0 = none
    COLUMN(int32_t, RefineSet)                  // selects the price and materials of the next grade; for the server
    COLUMN(uint8_t, AlterToMagicItemPct)        // not used
    COLUMN(uint8_t, Specular)                   // hundredths
    COLUMN(uint8_t, GainSocketPct)              // despite its name: grades that are added for the choice of the glow
    COLUMN(int32_t, WearableFlag)               // not used; see WearFlags
    COLUMN(std::string_view, ModelReference)    // in the right hand
    COLUMN(std::string_view, SubModelReference) // in the left hand; empty = the same
    COLUMN(std::string_view, DropModelReference)
    COLUMN(std::string_view, IconImageReference) // empty = found by the item ID
    KEY(Key_Id, Id)
    INDEX(Index_Id, Id)

    EnumItemType GetType() const { return Type; }
    EnumUseSubTypes GetSubType() const { return EnumUseSubTypes(SubType); }
    EnumArmorSubTypes GetArmorType() const { return EnumArmorSubTypes(SubType); }
    EnumCostumeSubTypes GetCostumeType() const { return EnumCostumeSubTypes(SubType); }
    EnumUniqueSubTypes GetUniqueType() const { return EnumUniqueSubTypes(SubType); }
    EnumMediumSubTypes GetMediumSubType() const { return EnumMediumSubTypes(SubType); }
    EnumRuvekSubTypes GetRuvekSubType() const { return EnumRuvekSubTypes(SubType); }
    EnumWeaponSubTypes GetWeaponType() const; // also for costume weapons
    EnumWearPositions GetWearFlags() const { return WearFlags; }
    int32_t GetSellPrice() const { return SellItemPrice; }
    int64_t GetSellPriceOf(uint32_t count) const; // gold that traders pay for a stack of `count`
    float GetSpecularPower() const { return Specular / 100.0f; }
    float GetRefine() const { return std::fmod(float(Id), 10.0f); } // 0 to 9
    std::string_view GetSubModelReference() const
    {
        return SubModelReference.empty() ? ModelReference : SubModelReference;
    }

    bool IsAntiFlag(EnumItemAntiFlag flag) const { return HasFlagUnsafe(AntiFlags, flag); }
    bool CanBeSoldInPlayerShop() const { return !IsAntiFlag(ANTI_MYSHOP) && !IsAntiFlag(ANTI_GIVE); }
    bool HasFlag(EnumItemFlag flag) const { return HasFlagUnsafe(Flags, flag); }
    bool IsWearableFlag(EnumItemWearableFlag flag) const
    {
        return HasFlagUnsafe(EnumItemWearableFlag(WearFlags), flag);
    }
    bool Is1GoldItem() const { return HasFlag(ITEM_COUNT_PER_1GOLD); }
    bool IsEquipment() const { return Type == ITEM_TYPE_WEAPON || Type == ITEM_TYPE_ARMOR; }
    bool IsEquipmentId() const { return IsEquipment(); }
    bool IsRefineScroll() const { return Type == ITEM_TYPE_USE && SubType == USE_TUNING; }
    bool IsDetachScroll() const { return Type == ITEM_TYPE_USE && SubType == USE_DETACHMENT; }
    bool IsSealScroll() const { return false; } // the game has none
    bool IsRuvek() const { return Type == ITEM_TYPE_RUVEK; }
    bool IsKey() const { return Type == ITEM_TYPE_TREASURE_KEY; }
    bool IsRideItem() const;
    bool HasNextGrade() const { return RefinedId != 0; }
    bool CanBeUsedBy(uint32_t race, int32_t level) const; // checks class, sex and level
    bool CanEquip() const; // by the local player; true for everything but weapons and armour
    // Whether its values can be compared with the worn item. False for jewellery and arrows, which can be worn, too.
    bool CanEquipItem() const;

    int32_t GetValue(int32_t index) const; // 0 is ItemValue::Value1, 5 is Value6; a missing value is 0
    uint32_t GetShapeId() const { return uint32_t(GetValue(SHAPE_VALUE_SLOT_INDEX)); }
    // Limits and bonuses; a missing one has the type NONE.
    ItemLimit GetLimit(int32_t index) const;
    ItemApply GetAffect(int32_t index) const;
    ItemApply GetAffect(EnumApplyTypes applyType) const;

    // Text keys.
    std::string GetLocaleName() const { return std::to_string(Id); }
    std::string GetLocaleDesc() const { return GetLocaleName() + "_DESC"; }
    std::string GetLocaleSummary() const { return GetLocaleName() + "_SUM"; }

    std::string GetItemIcon() const; // address of an existing picture, or the unchecked one from the table
    // Returns the name of the subtype, such as "USE_TUNING", for items that are used on another item, and
    // "USE_UNKNOWN_TYPE" for other usable ones. All other types give "NOT_USE_TYPE".
    std::string_view GetUseType() const;

    static constexpr int32_t SHAPE_VALUE_SLOT_INDEX = 3;
};
}
