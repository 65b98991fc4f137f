#pragma once
#include "core/Enumerations.h"
#include <array>

namespace VuriZaz
{
// Combat values of a character, calculated from its points, race and weapon.
class BattleStatus
{
public:
    void SetWeaponPower(int32_t minPower, int32_t maxPower, int32_t minMagicPower, int32_t maxMagicPower,
                        int32_t addPower);
    void SetWeapon(const auto* kind) // a row of the item table, or null
    {
        const auto value = [kind](int32_t i) { return kind ? kind->GetValue(i) : 0; };
        SetWeaponPower(value(3), value(4), value(1), value(2), value(5));
    }
    int32_t GetEvadeRate() const; // percent, like GetHitRate()
    int32_t GetHitRate() const;
    int32_t GetTotalAtk(int32_t weaponPower, int32_t refineBonus) const; // from the three values below
    int32_t GetLevelAtk() const { return int32_t(int64_t(Of(POINT_LEVEL)) * 2); }
    int32_t GetStatAtk() const;
    static int32_t GetWeaponAtk(int32_t weaponPower) { return int32_t(int64_t(weaponPower) * 2); }
    int32_t GetRaceStat() const;

protected:
    void UpdateBattleStatus(); // recalculates the points that depend on others

    uint32_t _race = 0;
    std::array<int32_t, POINT_MAX_NUM> _points{};
    struct
    {
        int32_t least = 0, most = 0, leastMagic = 0, mostMagic = 0, more = 0;
    } _weapon;

private:
    int32_t Of(EnumPointTypes point) const { return _points[size_t(point)]; }
};

// Computes the combat values of a character from a copy of its points.
class BattleStatusSnapshot final : public BattleStatus
{
public:
    BattleStatusSnapshot(const std::array<int32_t, POINT_MAX_NUM>& points, uint32_t race)
    {
        _points = points;
        _race = race;
    }
    int32_t operator[](EnumPointTypes point) const { return _points[size_t(point)]; }
};
}
