#pragma once
#include <cstdint>
#include <span>

namespace GameMain
{
// The actions for which a material from the bag is used on an item.
enum class UpgradeAction : uint8_t {
    Refine,
    AddStone,
    RemoveStone, // takes out a whole stone
    ClearStone,  // removes a broken one
    AddBonus,
    AddFifthBonus,
    ChangeBonuses
};

// A material for one of these actions.
struct UpgradeItem
{
    uint32_t ItemId = 0;
    bool IsMallItem = false;                // can be bought in the item mall
    uint8_t LevelStart = 0, LevelEnd = 255; // levels of the items that it is meant for; only the server checks them
};

std::span<const UpgradeItem> GetMaterials(UpgradeAction action);
bool IsMaterialFor(UpgradeAction action, uint32_t itemId);
}
