#pragma once
#include "core/Enumerations.h"
#include <array>

namespace VuriZaz
{
// Combat values of a character, calculated from its points, race and weapon. The client shows them, and the server uses
// the same formulas for damage.
class BattleStatus
{
public:
    void SetWeaponPower(int32_t minPower, int32_t maxPower, int32_t minMagicPower, int32_t maxMagicPower,
                        int32_t addPower);
    void SetWeapon(const auto* item) // a row of the item table; null without a weapon
    {
        // Values of weapons in the table. The refinement adds to both powers.
        enum : int32_t { MinMagicPower = 1, MaxMagicPower, MinPower, MaxPower, RefinementBonus };
        const auto value = [item](int32_t index) { return item ? item->GetValue(index) : 0; };
        SetWeaponPower(value(MinPower), value(MaxPower), value(MinMagicPower), value(MaxMagicPower),
                       value(RefinementBonus));
    }
    int32_t GetEvadeRate() const;                                        // percent, 1 to 59 for points from 0 on
    int32_t GetHitRate() const;                                          // percent, 70 to 100 for points from 0 on
    int32_t GetTotalAtk(int32_t weaponPower, int32_t refineBonus) const; // from the attack of level, stats and weapon
    int32_t GetLevelAtk() const { return int32_t(int64_t(GetPoint(POINT_LEVEL)) * 2); }
    int32_t GetStatAtk() const;
    static int32_t GetWeaponAtk(int32_t weaponPower) { return int32_t(int64_t(weaponPower) * 2); }
    int32_t GetRaceStat() const; // the point that increases the attack of the race

protected:
    void UpdateBattleStatus(); // recalculates the points that depend on others

    uint32_t _race = 0;
    std::array<int32_t, POINT_MAX_NUM> _points{};
    struct
    {
        int32_t minPower = 0, maxPower = 0, minMagicPower = 0, maxMagicPower = 0;
        int32_t addPower = 0; // added to all of them
    } _weapon;

private:
    int32_t GetPoint(EnumPointTypes point) const { return _points[size_t(point)]; }
};

// Computes the combat values of a character from a copy of its points. They are calculated only when the weapon is set.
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
