#pragma once
#include "core/Enumerations.h"
#include "runtime/Numbers.h"
#include <algorithm>
#include <string>

// Converts game numbers into other game numbers or into text.
namespace VuriZaz
{
constexpr EnumJob RaceToJob(uint32_t race)
{
    if (race == MAIN_RACE_WOLFMAN_M) return JOB_WOLFMAN;
    return EnumJob(race % 4); // the other four classes come twice, for each sex
}
constexpr EnumSex RaceToSex(uint32_t race)
{
    constexpr uint32_t MaleRaces = 0b110100101; // one bit for each race
    return EnumSex(race < MAIN_RACE_MAX_NUM && (MaleRaces >> race & 1));
}

// Returns the point that a bonus raises. If it raises none: POINT_NONE, or POINT_MAX_NUM for the types after
// APPLY_DEF_GRADE.
EnumPointTypes GetPointType(uint8_t applyType);

// Converts a speed into a duration and back, both in percent. 100 is normal; at speed 200 everything takes half the
// time. Below 100, the duration grows only by the difference: at speed 60 it is 140.
constexpr int64_t TimeAtSpeed(int64_t speed) { return speed < 100 ? 200 - speed : 10000 / speed; }
constexpr int64_t SpeedAtTime(int64_t time) { return time > 100 ? 200 - time : 10000 / std::max<int64_t>(time, 1); }

// Returns the chance in percent that a called horse comes, by the level of the skill.
constexpr int32_t GetHorseCallChance(int32_t level)
{
    if (level == 0) return 10;
    return level == 1 ? 15 : level * 10;
}

// Returns the amount that `jewels` (0 to 3) add to a bonus of an accessory: at least 1 for each jewel.
constexpr int32_t GetJewelBonus(int32_t bonus, int32_t jewels)
{
    constexpr int32_t Percent[] = {0, 10, 20, 40};
    return std::max(jewels, bonus * Percent[jewels] / 100);
}

// Potions that refill health (HP) or mana (SP) by themselves.
bool IsAutoPotionHp(uint32_t id);
bool IsAutoPotionSp(uint32_t id);
inline bool IsAutoPotion(uint32_t id) { return IsAutoPotionHp(id) || IsAutoPotionSp(id); }

// Return the item ID of the jewel that fits an accessory or belt, or 0. `subType` is an EnumArmorSubTypes.
uint32_t GetAccessoryMaterialId(uint32_t id, uint8_t subType);
constexpr uint32_t GetBeltMaterialId(uint32_t /*id*/, uint8_t /*subType*/) { return 18900; } // the same for all belts

namespace Detail
{
std::string GroupDigits(uint64_t value, bool negative);
}

// Groups digits: 2345678 becomes 2.345.678.
std::string ToMoneyStr(Integer auto value)
{
    return Detail::GroupDigits(value < 0 ? 0 - uint64_t(value) : uint64_t(value), value < 0);
}
inline std::string ToStatStr(int32_t value) { return ToMoneyStr(value); }
}
