#pragma once
#include "data/ItemData.h"

namespace GameMain
{
// Indexes for ItemData::GetValue() of a weapon. The refine bonus is added to all four others.
namespace WeaponValue
{
enum : int32_t { MinMagicAttack = 1, MaxMagicAttack, MinAttack, MaxAttack, RefineBonus };
}

// The same for armour. The refine bonus counts twice.
namespace ArmourValue
{
enum : int32_t { MagicDefence = 0, Defence = 1, RefineBonus = 5 };
}
inline int32_t GetTotalDefence(const MetaData::ItemData& armour)
{
    return armour.GetValue(ArmourValue::Defence) + 2 * armour.GetValue(ArmourValue::RefineBonus);
}

// The sockets of an automatic potion hold numbers: whether it is switched on, and how much of its content is used up.
namespace AutoPotionSocket
{
enum : size_t { IsActive, Used, Capacity };
}
inline float GetPercentLeftInAutoPotion(int64_t used, int64_t capacity)
{
    return 100 - float(used) / float(capacity ? capacity : 1) * 100;
}
}
