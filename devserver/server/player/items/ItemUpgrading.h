#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Items used on other items: stones, bonuses, jewels, keys and scrolls.
class ItemUpgrading final : public Feature
{
public:
    using Feature::Feature;
    void Start();

private:
    void UseOnItem(const PacketCGItemUseToItem& request);
    void UseTool(ItemPos toolPos, ItemPos targetPos);
    void AchieveObjective(const ItemData& tool); // of quests that ask for such an upgrade
    void MoveBonuses(ItemPos from, ItemPos to);  // from one costume to another
};
}
