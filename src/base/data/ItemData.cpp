#include "data/ItemData.h"
#include "assets/Assets.h"
#include "core/Constants.h"
#include "core/GameTypes.h"
#include "data/DataCallbacks.h"
#include "filelib/FileManager.h"
#include "runtime/Numbers.h"
#include "text/Encoding.h"
#include <fmt/format.h>

namespace GameMain::MetaData
{
namespace
{
constexpr std::string_view FallbackIcon = "icon/item/27995.tga";

// Returns the rows of table T that belong to an item, in table order.
template<class T> std::span<const T* const> RowsOf(int32_t item)
{
    return T::FindEntitiesByIndexIndex_ItemId(IndexRange::Equal, item);
}

template<class T> T RowOrBlank(std::span<const T* const> rows, size_t index, int32_t item)
{
    if (index < rows.size()) return *rows[index];
    T blank;
    blank.ItemId = item;
    return blank;
}
}

EnumWeaponSubTypes ItemData::GetWeaponType() const
{
    constexpr int32_t WeaponTypeIndex = 3; // value of costume weapons; only its low byte counts
    const bool isCostumeWeapon = Type == ITEM_TYPE_COSTUME && SubType == COSTUME_WEAPON;
    return EnumWeaponSubTypes(isCostumeWeapon ? GetValue(WeaponTypeIndex) & 0xFF : SubType);
}

int64_t ItemData::GetSellPriceOf(uint32_t count) const
{
    // The price of such an item is the number of pieces that bring 1 gold.
    if (Is1GoldItem()) return SellItemPrice ? int64_t(count) / SellItemPrice : 0;
    return WrapMultiply(int32_t(count), SellItemPrice); // at 32 bits, as on the server
}

bool ItemData::IsRideItem() const
{
    return (Type == ITEM_TYPE_UNIQUE && (SubType == UNIQUE_SPECIAL_RIDE || SubType == UNIQUE_SPECIAL_MOUNT_RIDE)) ||
           (Type == ITEM_TYPE_COSTUME && SubType == COSTUME_MOUNT);
}

bool ItemData::CanEquip() const
{
    return !IsEquipment() || CanBeUsedBy(Callbacks.GetRace(), Callbacks.GetStatus(POINT_LEVEL));
}

bool ItemData::CanBeUsedBy(uint32_t race, int32_t level) const
{
    static constexpr EnumItemAntiFlag FlagOfJob[] = {ANTI_WARRIOR, ANTI_ASSASSIN, ANTI_SURA, ANTI_SHAMAN, ANTI_WOLFMAN};
    const EnumItemAntiFlag flagOfSex = RaceToSex(race) == EnumSex::Male ? ANTI_MALE : ANTI_FEMALE;
    if (IsAntiFlag(FlagOfJob[RaceToJob(race)]) || IsAntiFlag(flagOfSex)) return false;
    for (int32_t i = 0; i < ITEM_LIMIT_MAX_NUM; i++)
    {
        const ItemLimit limit = GetLimit(i);
        if (limit.Type == LIMIT_LEVEL && level < limit.Value) return false;
    }
    return true;
}

bool ItemData::CanEquipItem() const
{
    if (Type == ITEM_TYPE_WEAPON) return SubType != WEAPON_ARROW && SubType != WEAPON_QUIVER && SubType != WEAPON_NONE;
    return Type == ITEM_TYPE_ARMOR && (SubType <= ARMOR_SHIELD || SubType == ARMOR_FOOTS);
}

int32_t ItemData::GetValue(int32_t index) const
{
    static constexpr int64_t ItemValue::* Columns[] = {&ItemValue::Value1, &ItemValue::Value2, &ItemValue::Value3,
                                                       &ItemValue::Value4, &ItemValue::Value5, &ItemValue::Value6};
    const auto rows = RowsOf<ItemValue>(Id);
    if (rows.empty() || size_t(index) >= std::size(Columns)) return 0;
    return int32_t(rows[0]->*Columns[index]);
}

ItemLimit ItemData::GetLimit(int32_t index) const { return RowOrBlank(RowsOf<ItemLimit>(Id), size_t(index), Id); }
ItemApply ItemData::GetAffect(int32_t index) const { return RowOrBlank(RowsOf<ItemApply>(Id), size_t(index), Id); }

ItemApply ItemData::GetAffect(EnumApplyTypes applyType) const
{
    const auto rows = RowsOf<ItemApply>(Id);
    const auto found = std::ranges::find(rows, applyType, &ItemApply::Type);
    return RowOrBlank(rows, size_t(found - rows.begin()), Id);
}

std::string ItemData::GetItemIcon() const
{
    // Some tables name the picture in its author's folder.
    if (IconImageReference.starts_with("d:\\dalvenn") || IconImageReference.starts_with("d:/dalvenn"))
        return FileManager::GetTrustPath(IconImageReference);
    if (!IsBlank(IconImageReference)) return std::string(IconImageReference);
    const int32_t firstGrade = Id - Id % 10; // all grades may share its icon
    for (const int32_t id : {Id, firstGrade})
        if (std::string icon = fmt::format("icon/item/{}.tga", id); Assets::Exists(icon)) return icon;
    return std::string(FallbackIcon);
}

std::string_view ItemData::GetUseType() const
{
    if (Type != ITEM_TYPE_USE) return "NOT_USE_TYPE";
    switch (GetSubType())
    {
    case USE_TUNING:
    case USE_DETACHMENT:
    case USE_CLEAN_SOCKET:
    case USE_CHANGE_ATTRIBUTE:
    case USE_ADD_ATTRIBUTE:
    case USE_ADD_ACCESSORY_SOCKET:
    case USE_PUT_INTO_ACCESSORY_SOCKET:
    case USE_ADD_ATTRIBUTE2:
    case USE_PUT_INTO_BELT_SOCKET:
    case USE_PUT_INTO_RING_SOCKET:
    case USE_CHANGE_COSTUME_ATTR:
    case USE_RESET_COSTUME_ATTR: return EnumName(GetSubType());
    default: return "USE_UNKNOWN_TYPE";
    }
}
}
