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
constexpr std::string_view LastIcon = "icon/item/27995.tga";

// Returns the rows of table T that belong to an item, in table order.
template<class T> std::span<const T* const> RowsOf(int32_t item)
{
    return T::FindEntitiesByIndexIndex_ItemId(IndexRange::Equal, item);
}

template<class T> T RowOrBlank(std::span<const T* const> rows, size_t i, int32_t item)
{
    if (i < rows.size()) return *rows[i];
    T blank;
    blank.ItemId = item;
    return blank;
}
}

EnumWeaponSubTypes ItemData::GetWeaponType() const
{
    return EnumWeaponSubTypes(Type == ITEM_TYPE_COSTUME && SubType == COSTUME_WEAPON ? GetValue(3) & 0xFF : SubType);
}

int64_t ItemData::GetSellPriceOf(uint32_t pieces) const
{
    if (Is1GoldItem()) return SellItemPrice ? int64_t(pieces) / SellItemPrice : 0;
    return WrapMultiply(int32_t(pieces), SellItemPrice);
}

bool ItemData::IsRideItem() const
{
    return (Type == ITEM_TYPE_UNIQUE && (SubType == UNIQUE_SPECIAL_RIDE || SubType == UNIQUE_SPECIAL_MOUNT_RIDE)) ||
           (Type == ITEM_TYPE_COSTUME && SubType == COSTUME_MOUNT);
}

bool ItemData::CanEquip() const
{
    return !IsEquipment() || IsFor(Callbacks.GetRace(), Callbacks.GetStatus(POINT_LEVEL));
}

bool ItemData::IsFor(uint32_t race, int32_t level) const
{
    static constexpr EnumItemAntiFlag jobs[] = {ANTI_WARRIOR, ANTI_ASSASSIN, ANTI_SURA, ANTI_SHAMAN, ANTI_WOLFMAN};
    if (IsAntiFlag(jobs[RaceToJob(race)]) || IsAntiFlag(RaceToSex(race) == EnumSex::Male ? ANTI_MALE : ANTI_FEMALE))
        return false;
    for (int32_t i = 0; i < ITEM_LIMIT_MAX_NUM; i++)
        if (const ItemLimit limit = GetLimit(i); limit.Type == LIMIT_LEVEL && level < limit.Value) return false;
    return true;
}

bool ItemData::CanEquipItem() const
{
    if (Type == ITEM_TYPE_WEAPON) return SubType != WEAPON_ARROW && SubType != WEAPON_QUIVER && SubType != WEAPON_NONE;
    return Type == ITEM_TYPE_ARMOR && (SubType <= ARMOR_SHIELD || SubType == ARMOR_FOOTS);
}

int32_t ItemData::GetValue(int32_t i) const
{
    static constexpr int64_t ItemValue::* values[] = {&ItemValue::Value1, &ItemValue::Value2, &ItemValue::Value3,
                                                      &ItemValue::Value4, &ItemValue::Value5, &ItemValue::Value6};
    const auto rows = RowsOf<ItemValue>(Id);
    return rows.empty() || size_t(i) >= std::size(values) ? 0 : int32_t(rows[0]->*values[i]);
}

ItemLimit ItemData::GetLimit(int32_t i) const { return RowOrBlank(RowsOf<ItemLimit>(Id), size_t(i), Id); }
ItemApply ItemData::GetAffect(int32_t i) const { return RowOrBlank(RowsOf<ItemApply>(Id), size_t(i), Id); }

ItemApply ItemData::GetAffect(EnumApplyTypes applyType) const
{
    const auto rows = RowsOf<ItemApply>(Id);
    return RowOrBlank(rows, size_t(std::ranges::find(rows, applyType, &ItemApply::Type) - rows.begin()), Id);
}

std::string ItemData::GetItemIcon() const
{
    if (IconImageReference.starts_with("d:\\dalvenn") || IconImageReference.starts_with("d:/dalvenn"))
        return FileManager::GetTrustPath(IconImageReference);
    if (!IsBlank(IconImageReference)) return std::string(IconImageReference);
    for (const int32_t id : {Id, Id - Id % 10}) // all grades may share the icon of the first
        if (std::string icon = fmt::format("icon/item/{}.tga", id); Assets::Exists(icon)) return icon;
    return std::string(LastIcon);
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
