#pragma once
#include "server/world/Items.h"

// Upgrades by tools, which are items that are used on others: stones, bonuses and jewels. Refining and keys are
// elsewhere.
namespace DevServer
{
struct Upgrade
{
    bool IsDone = false;     // false = nothing has changed
    uint32_t FreedStone = 0; // vnum of the stone that came out; 0 = none
    bool IsStoneWhole = false;
};
Upgrade UpgradeItem(const ItemData& tool, GameItemData& target);
bool IsUsedOnItems(const ItemData& tool);             // whether it can only be used on another item
void AgeJewels(GameItemData& item, uint32_t seconds); // reduces the lifetime in worn items
// Returns what was added to an item: its random bonuses, and those of its stones or jewels. The bonuses that all items
// of this kind have aren't among them.
std::vector<PlayerItemAttribute> UpgradesOf(const GameItemData& item);

constexpr uint32_t BrokenStone = 28960; // fills the socket of a stone that broke
}
