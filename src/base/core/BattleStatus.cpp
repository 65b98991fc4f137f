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
    auto& points = _points;
    points[POINT_NONE] = 0;
    points[POINT_EVADE_RATE] = GetEvadeRate();
    points[POINT_HIT_RATE] = GetHitRate();
    points[POINT_MIN_WEP] = WrapAdd(_weapon.least, _weapon.more);
    points[POINT_MAX_WEP] = WrapAdd(_weapon.most, _weapon.more);
    points[POINT_MIN_MAGIC_WEP] = WrapAdd(_weapon.leastMagic, _weapon.more);
    points[POINT_MAX_MAGIC_WEP] = WrapAdd(_weapon.mostMagic, _weapon.more);
    points[POINT_MIN_ATK] = GetTotalAtk(_weapon.least, _weapon.more);
    points[POINT_MAX_ATK] = GetTotalAtk(_weapon.most, _weapon.more);
}

int32_t BattleStatus::GetEvadeRate() const
{
    const int64_t dexterity = Of(POINT_DX);
    return dexterity == -95 ? 0 : int32_t((dexterity * 60 + 150) / (dexterity + 95));
}

int32_t BattleStatus::GetHitRate() const
{
    const int64_t skill = (int64_t(Of(POINT_LEVEL)) * 2 + int64_t(Of(POINT_DX)) * 4) / 6;
    return int32_t((std::min<int64_t>(90, skill) * 100 + 21000) / 300);
}

int32_t BattleStatus::GetTotalAtk(int32_t weaponPower, int32_t refineBonus) const
{
    const int32_t weapon = GetWeaponAtk(WrapAdd(weaponPower, refineBonus));
    return int32_t(int64_t(WrapAdd(GetStatAtk(), weapon)) * GetHitRate() / 100 + GetLevelAtk());
}

int32_t BattleStatus::GetStatAtk() const
{
    return int32_t((int64_t(GetRaceStat()) * 2 + int64_t(Of(POINT_ST)) * 4) / 3);
}

// The point that increases the attack of the race.
int32_t BattleStatus::GetRaceStat() const
{
    constexpr EnumPointTypes stats[] = {POINT_ST, POINT_DX, POINT_ST, POINT_IQ, POINT_ST,
                                        POINT_DX, POINT_ST, POINT_IQ, POINT_DX};
    return Of(_race < std::size(stats) ? stats[_race] : POINT_ST);
}
}
