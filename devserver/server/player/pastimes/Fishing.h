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
    bool HasBite() const { return _biteTime && _hasBitten; }
    // Both do nothing if the player isn't fishing.
    void End(EnumFishingSubheader result);
    void ShowTo(GameConnection& viewer) const; // for a client to which the player has just been announced
    void Update(Milliseconds now);
    void AttachBait(ItemPos bait);

private:
    void CastOrPullIn(const PacketCGFishing& request);
    void Cast(uint8_t rotation);
    void Catch();

    Milliseconds _biteTime = 0; // when the fish bites; 0 = the player isn't fishing
    uint8_t _lineDirection = 0; // as in packets
    bool _hasBitten = false, _hasBait = false;
};
}
