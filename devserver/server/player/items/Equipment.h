#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The worn items, and the bonuses that they give.
class Equipment final : public Feature
{
public:
    using Feature::Feature;
    // `preferredCell`: one of the two cells for special items; -1 = a free one.
    bool Wear(ItemPos pos, int32_t preferredCell = -1);
    bool TakeOff(ItemPos pos);
    void Age(uint32_t seconds); // some items vanish after a time of wearing

    const ItemData* Weapon(); // null = none
    bool HasBow();            // false under a mask, which attacks without weapons
    bool UseArrow();          // false if there is none
    bool HoldsTool(EnumItemType tool);

    // ---- bonuses
    void ChangeBonuses(uint32_t itemId, int32_t factor); // 1 = the item was put on, -1 = taken off
    void AddBonus(uint8_t kind, int32_t value);          // `kind`: as in the item table
    void UpdateDefence();
    void UpdateAttackAndDefenceBonuses(); // of equipment and collections
    void UpdateUpgrades(); // stones, jewels and random bonuses; they count only while the player is in the world
    void RemoveUpgradesFrom(std::array<int32_t, POINT_MAX_NUM>& points) const; // before they are saved

private:
    bool CanWear(const ItemData& kind); // if not, the player is told why
    GameItemData TakeToMove(ItemPos pos);
    ItemPos ChooseCell(const ItemData& kind, int32_t preferredCell);

    std::array<int32_t, POINT_MAX_NUM> _upgrades{}; // included in the points
    bool _isReplacing = false; // takes an item off for the next one; clients mustn't show the moment between them
};
}
