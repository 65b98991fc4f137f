#pragma once
#include "server/world/Items.h"

// Upgrades by items that are used on others: stones, bonuses and jewels. Refining and keys are elsewhere.
namespace DevServer
{
struct Upgrade
{
    bool IsDone = false; // false = nothing has changed
    uint32_t Freed = 0;  // the stone that came out
};
Upgrade UpgradeItem(const ItemData& tool, GameItemData& target);
bool IsForOthers(const ItemData& tool);               // it can only be used on another item
bool AgeJewels(GameItemData& item, uint32_t seconds); // for worn items; false if there are no jewels
// Returns the bonuses that an item gives its wearer, including those of its stones and jewels.
std::vector<PlayerItemAttribute> UpgradesOf(const GameItemData& item);

constexpr uint32_t BrokenStone = 28960;
}
