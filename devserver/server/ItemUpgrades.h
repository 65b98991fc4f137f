#pragma once
#include "server/Items.h"

// What an item does to another one on which it is used: stones, bonuses, jewels. Refining and keys stand elsewhere.
namespace DevServer
{
struct Upgrade
{
    bool IsDone = false; // else nothing has changed
    uint32_t Freed = 0;  // the stone that came out
};
Upgrade UpgradeItem(const ItemData& tool, GameItemData& target);
bool IsForOthers(const ItemData& tool);                                // it can only be used on another item
bool AgeJewels(GameItemData& item, uint32_t seconds);                  // while it is worn; false: it has none
std::vector<PlayerItemAttribute> UpgradesOf(const GameItemData& item); // what its bonuses, stones and jewels give who wears it

constexpr uint32_t BrokenStone = 28960;
}
