#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Items on the ground: dropping them and picking them up.
class Loot final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void DropOnGround(const GameItemData& dropped); // at the player's feet
    void PickUp(const PacketCGItemPickUp& request);

private:
    void Drop(const PacketCGItemDrop& request);
    bool MayTake(const GroundItem& groundItem);
};
}
