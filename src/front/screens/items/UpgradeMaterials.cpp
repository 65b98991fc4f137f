#include "screens/items/UpgradeMaterials.h"
#include "core/Constants.h"
#include <algorithm>
#include <vector>

namespace GameMain
{
namespace
{
// Lists the socket stones. Their IDs begin with that of their grade, +0 to +4, or with that of the golden stones. These
// are the IDs reserved for stones; the tables have only some of them.
std::vector<UpgradeItem> MakeStoneList()
{
    constexpr uint32_t Grades[] = {28000, 28100, 28200, 28300, 28400}, Golden = 28500;
    std::vector<UpgradeItem> stones;
    const auto add = [&](uint32_t firstId, uint32_t lastId, uint32_t step) {
        for (uint32_t id = firstId; id <= lastId; id += step)
            stones.push_back({id});
    };
    for (const uint32_t grade : Grades)
    {
        add(grade, grade + 12, 4);
        add(grade + 30, grade + 45, 1);
    }
    add(Golden, Golden + 12, 4);
    // Two other items that belong into sockets, though not into those for stones: no item takes them.
    stones.push_back({uint32_t(ERROR_RUVEK_STONE)});
    stones.push_back({50621}); // Jeweller's Drill
    return stones;
}

constexpr UpgradeItem RefineScrolls[] = {
    {.ItemId = 25040, .IsMallItem = true}, // Blessing Scroll
    {.ItemId = 76016},                     // Apprentice's Scroll
    {.ItemId = 71032, .IsMallItem = true}, // War Smith's Scroll
    {.ItemId = 76009},                     // Sealed Blessing Scroll
    {.ItemId = 25041, .IsMallItem = true}, // Smith's Handbook
    {.ItemId = 70035, .IsMallItem = true}, // Forge Master's Scroll
};
constexpr UpgradeItem StoneRemovers[] = {
    {.ItemId = 25100},                     // Stone Prise
    {.ItemId = 71109, .IsMallItem = true}, // Fine Stone Prise
};
constexpr UpgradeItem SocketCleaners[] = {
    {.ItemId = 71083, .IsMallItem = true}, // Socket Cleaner
};
constexpr UpgradeItem BonusAdders[] = {
    {.ItemId = 76024, .LevelEnd = 40},     // Traveller's Reinforce Item
    {.ItemId = 71085, .IsMallItem = true}, // Reinforce Item
    {.ItemId = 76013},                     // Sealed Reinforce Item
};
constexpr UpgradeItem FifthBonusAdders[] = {
    {.ItemId = 70024, .IsMallItem = true}, // Blessing Marble
    {.ItemId = 76015},                     // Sealed Blessing Marble
};
constexpr UpgradeItem BonusChangers[] = {
    {.ItemId = 71084, .IsMallItem = true}, // Enchant Item
    {.ItemId = 71151, .LevelEnd = 40},     // Whimsical Thread
    {.ItemId = 76023, .LevelEnd = 40},     // Traveller's Enchant Item
    {.ItemId = 76014},                     // Sealed Enchant Item
};
}

std::span<const UpgradeItem> GetMaterials(UpgradeAction action)
{
    static const std::vector<UpgradeItem> stones = MakeStoneList();
    switch (action)
    {
    case UpgradeAction::Refine: return RefineScrolls;
    case UpgradeAction::AddStone: return stones;
    case UpgradeAction::RemoveStone: return StoneRemovers;
    case UpgradeAction::ClearStone: return SocketCleaners;
    case UpgradeAction::AddBonus: return BonusAdders;
    case UpgradeAction::AddFifthBonus: return FifthBonusAdders;
    case UpgradeAction::ChangeBonuses: return BonusChangers;
    }
    return {};
}

bool IsMaterialFor(UpgradeAction action, uint32_t itemId)
{
    return std::ranges::count(GetMaterials(action), itemId, &UpgradeItem::ItemId) > 0;
}
}
