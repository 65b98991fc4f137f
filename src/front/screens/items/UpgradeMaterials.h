#pragma once
#include <cstdint>
#include <span>

namespace GameMain
{
// The kinds of work on an item that need a material from the bag.
enum class UpgradeWork : uint8_t { Refine, AddStone, RemoveStone, ClearStone, AddBonus, AddFifthBonus, ChangeBonuses };

struct UpgradeItem
{
    uint32_t ItemId = 0;
    bool IsMallItem = false;                // can be bought in the item mall
    uint8_t LevelStart = 0, LevelEnd = 255; // levels of the items that it is meant for; not checked here
};

constexpr uint32_t BrokenStone = 28960; // what is left of a stone that broke in its socket

std::span<const UpgradeItem> MaterialsFor(UpgradeWork work);
bool IsMaterialFor(UpgradeWork work, uint32_t itemId);
}
