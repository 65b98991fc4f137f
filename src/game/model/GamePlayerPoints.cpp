#include "core/Log.h"
#include "entities/IGameEntity.h"
#include "model/PlayerCharacter.h"
#include "runtime/Numbers.h"

namespace GameMain
{
int32_t PlayerCharacter::GetStatus(int32_t type) const
{
    if (type >= 0 && type < POINT_MAX_NUM) return _points[size_t(type)];
    Log::Error("GamePlayer.GetStatus - Get Status Type Error");
    return 0;
}

void PlayerCharacter::SetStatus(int32_t type, int32_t value)
{
    if (type < 0 || type >= POINT_MAX_NUM) return Log::Error("GamePlayer.SetStatus - Set Status Type Error");
    _points[size_t(type)] = value;
    switch (type)
    {
    case POINT_LEVEL:
        if (const auto actor = GetMainActor())
        {
            actor->SetLevel(value);
            actor->UpdateTextTailLevel(value);
        }
        [[fallthrough]];
    case POINT_ST:
    case POINT_HT:
    case POINT_DX:
    case POINT_IQ:
    case POINT_EVADE_RATE:
    case POINT_MIN_ATK:
    case POINT_MAX_ATK:
    case POINT_MIN_WEP:
    case POINT_MAX_WEP:
    case POINT_HIT_RATE: UpdateBattleStatus(); break;
    default: break;
    }
}

void PlayerCharacter::SetWeaponPower(int32_t minPower, int32_t maxPower, int32_t minMagicPower, int32_t maxMagicPower, int32_t addPower)
{
    _weaponMinPower = minPower, _weaponMaxPower = maxPower;
    _weaponMinMagicPower = minMagicPower, _weaponMaxMagicPower = maxMagicPower;
    _weaponAddPower = addPower;
    UpdateBattleStatus();
}

// What the server doesn't send. It may send anything for the rest, so all is reckoned in 64 bits and wraps at the end.
void PlayerCharacter::UpdateBattleStatus()
{
    auto& points = _points;
    points[POINT_NONE] = 0;
    points[POINT_EVADE_RATE] = GetEvadeRate();
    points[POINT_HIT_RATE] = GetHitRate();
    points[POINT_MIN_WEP] = WrapAdd(_weaponMinPower, _weaponAddPower);
    points[POINT_MAX_WEP] = WrapAdd(_weaponMaxPower, _weaponAddPower);
    points[POINT_MIN_MAGIC_WEP] = WrapAdd(_weaponMinMagicPower, _weaponAddPower);
    points[POINT_MAX_MAGIC_WEP] = WrapAdd(_weaponMaxMagicPower, _weaponAddPower);
    points[POINT_MIN_ATK] = GetTotalAtk(_weaponMinPower, _weaponAddPower);
    points[POINT_MAX_ATK] = GetTotalAtk(_weaponMaxPower, _weaponAddPower);
}

int32_t PlayerCharacter::GetEvadeRate() const
{
    const int64_t dexterity = GetStatus(POINT_DX);
    return dexterity == -95 ? 0 : int32_t((dexterity * 60 + 150) / (dexterity + 95));
}

int32_t PlayerCharacter::GetHitRate() const
{
    const int64_t skill = (int64_t(GetStatus(POINT_LEVEL)) * 2 + int64_t(GetStatus(POINT_DX)) * 4) / 6;
    return int32_t((std::min<int64_t>(90, skill) * 100 + 21000) / 300);
}

int32_t PlayerCharacter::GetTotalAtk(int32_t weaponPower, int32_t refineBonus) const
{
    const int32_t weapon = GetWeaponAtk(WrapAdd(weaponPower, refineBonus));
    return int32_t(int64_t(WrapAdd(GetStatAtk(), weapon)) * GetHitRate() / 100 + GetLevelAtk());
}

int32_t PlayerCharacter::GetStatAtk() const { return int32_t((int64_t(GetRaceStat()) * 2 + int64_t(GetStatus(POINT_ST)) * 4) / 3); }

// What a race fights with.
int32_t PlayerCharacter::GetRaceStat() const
{
    constexpr EnumPointTypes stats[] = {POINT_ST, POINT_DX, POINT_ST, POINT_IQ, POINT_ST, POINT_DX, POINT_ST, POINT_IQ, POINT_DX};
    return GetStatus(_race < std::size(stats) ? stats[_race] : POINT_ST);
}
}
