#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The worn items, and the bonuses that they give.
class Equipment final : public Feature
{
public:
    using Feature::Feature;
    void Age(uint32_t seconds); // some items end after a time of wearing
    void RemoveUpgradesFrom(std::array<int32_t, POINT_MAX_NUM>& points) const;
    bool Wear(ItemPos pos, int32_t wanted = -1); // wanted: which of the two cells for special items; -1 = a free one
    bool TakeOff(ItemPos pos);
    void ChangeBonuses(uint32_t vnum, int32_t factor); // 1 = the item was put on, -1 = taken off
    void AddBonus(uint8_t kind, int32_t value);
    void UpdateDefence();
    void UpdateBonuses();     // also those of collections
    void UpdateUpgrades();    // stones, jewels and random bonuses; they count only while the player is in the world
    const ItemData* Weapon(); // null = none
    bool HasBow();
    bool UseArrow(); // false if there is none
    bool HoldsTool(EnumItemType tool);

private:
    std::array<int32_t, POINT_MAX_NUM> _upgrades{}; // included in the points
};
}
