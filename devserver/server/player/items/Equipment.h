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
    using Points = std::array<int32_t, POINT_MAX_NUM>;
    void HandleChange(); // an item was put on or taken off
    // Recalculates what worn items and collections add to the player's points. Upgrades count only in the world: they
    // aren't saved with the points.
    void UpdateBonuses() { UpdateBonuses(/*withUpgrades=*/_body); }
    void UpdateBonuses(bool withUpgrades);
    void UpdateDefence();
    void LoadBonuses();                            // at the login: the saved points include them
    void RemoveUpgradesFrom(Points& points) const; // before they are saved

private:
    bool CanWear(const ItemData& kind); // if not, the player is told why
    GameItemData TakeToMove(ItemPos pos);
    ItemPos ChooseCell(const ItemData& kind, int32_t preferredCell);
    Points SumBonuses(bool withUpgrades) const;

    Points _bonuses{};         // included in the player's points
    bool _isReplacing = false; // takes an item off for the next one; clients mustn't show the moment between them
};
}
