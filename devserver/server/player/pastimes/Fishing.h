#pragma once
#include "net/packets/CGPlay.h"
#include "net/packets/GCPlayer.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Fishing. With bait, the next fish bites sooner.
class Fishing final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    bool HasBite() const { return _bites && _hasBitten; }
    void End(EnumFishingSubheader how);
    void Update(Milliseconds now);
    void PutOnBait(ItemPos bait);

private:
    void Answer(const PacketCGFishing& request);
    Milliseconds _bites = 0; // when a fish bites; 0 = the player isn't fishing
    bool _hasBitten = false, _isBaited = false;
};
}
