#include "core/BattleStatus.h"
#include "runtime/Numbers.h"
#include <algorithm>

namespace VuriZaz
{
void BattleStatus::SetWeaponPower(int32_t minPower, int32_t maxPower, int32_t minMagicPower, int32_t maxMagicPower,
                                  int32_t addPower)
{
    _weapon = {minPower, maxPower, minMagicPower, maxMagicPower, addPower};
    UpdateBattleStatus();
}

// Points can have any value, so calculations use 64 bits and wrap at the end.
void BattleStatus::UpdateBattleStatus()
{
    _points[POINT_NONE] = 0; // means "no point", and formulas must read it as 0
    _points[POINT_EVADE_RATE] = GetEvadeRate();
    _points[POINT_HIT_RATE] = GetHitRate();
    _points[POINT_MIN_WEP] = WrapAdd(_weapon.minPower, _weapon.addPower);
    _points[POINT_MAX_WEP] = WrapAdd(_weapon.maxPower, _weapon.addPower);
    _points[POINT_MIN_MAGIC_WEP] = WrapAdd(_weapon.minMagicPower, _weapon.addPower);
    _points[POINT_MAX_MAGIC_WEP] = WrapAdd(_weapon.maxMagicPower, _weapon.addPower);
    _points[POINT_MIN_ATK] = GetTotalAtk(_weapon.minPower, _weapon.addPower);
    _points[POINT_MAX_ATK] = GetTotalAtk(_weapon.maxPower, _weapon.addPower);
}

int32_t BattleStatus::GetEvadeRate() const
{
    const int64_t dexterity = GetPoint(POINT_DX);
    const int64_t divisor = dexterity + 95;
    return divisor == 0 ? 0 : int32_t((dexterity * 60 + 150) / divisor);
}

int32_t BattleStatus::GetHitRate() const
{
    const int64_t skill = (int64_t(GetPoint(POINT_LEVEL)) * 2 + int64_t(GetPoint(POINT_DX)) * 4) / 6;
    return int32_t((std::min<int64_t>(90, skill) * 100 + 21000) / 300);
}

int32_t BattleStatus::GetTotalAtk(int32_t weaponPower, int32_t refineBonus) const
{
    const int32_t weapon = GetWeaponAtk(WrapAdd(weaponPower, refineBonus));
    return int32_t(int64_t(WrapAdd(GetStatAtk(), weapon)) * GetHitRate() / 100 + GetLevelAtk());
}

int32_t BattleStatus::GetStatAtk() const
{
    return int32_t((int64_t(GetRaceStat()) * 2 + int64_t(GetPoint(POINT_ST)) * 4) / 3);
}

int32_t BattleStatus::GetRaceStat() const
{
    constexpr EnumPointTypes StatOfRace[MAIN_RACE_MAX_NUM] = {POINT_ST, POINT_DX, POINT_ST, POINT_IQ, POINT_ST,
                                                              POINT_DX, POINT_ST, POINT_IQ, POINT_DX};
    return GetPoint(_race < MAIN_RACE_MAX_NUM ? StatOfRace[_race] : POINT_ST);
}
}
