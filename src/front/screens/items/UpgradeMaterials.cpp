#include "screens/items/UpgradeMaterials.h"
#include <algorithm>
#include <vector>

namespace GameMain
{
namespace
{
std::vector<UpgradeItem> Stones()
{
    std::vector<UpgradeItem> stones;
    for (uint32_t grade = 28000; grade <= 28500; grade += 100)
    {
        for (uint32_t old = 0; old <= 12; old += 4)
            stones.push_back({grade + old});
        for (uint32_t kind = 30; kind <= 45 && grade < 28500; ++kind)
            stones.push_back({grade + kind});
    }
    stones.push_back({BrokenStone});
    stones.push_back({50621});
    return stones;
}
}

std::span<const UpgradeItem> MaterialsFor(UpgradeWork work)
{
    static constexpr UpgradeItem refine[] = {{25040, true}, {76016},       {71032, true},
                                             {76009},       {25041, true}, {70035, true}};
    static constexpr UpgradeItem removeStone[] = {{25100}, {71109, true}}, clearStone[] = {{71083, true}};
    static constexpr UpgradeItem addBonus[] = {{76024, false, 0, 40}, {71085, true}, {76013}},
                                 addFifthBonus[] = {{70024, true}, {76015}};
    static constexpr UpgradeItem changeBonuses[] = {
        {71084, true}, {71151, false, 0, 40}, {76023, false, 0, 40}, {76014}};
    static const std::vector<UpgradeItem> addStone = Stones();
    switch (work)
    {
    case UpgradeWork::Refine: return refine;
    case UpgradeWork::AddStone: return addStone;
    case UpgradeWork::RemoveStone: return removeStone;
    case UpgradeWork::ClearStone: return clearStone;
    case UpgradeWork::AddBonus: return addBonus;
    case UpgradeWork::AddFifthBonus: return addFifthBonus;
    case UpgradeWork::ChangeBonuses: return changeBonuses;
    }
    return {};
}

bool IsMaterialFor(UpgradeWork work, uint32_t itemId)
{
    return std::ranges::count(MaterialsFor(work), itemId, &UpgradeItem::ItemId) > 0;
}
}
