#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Healing, resting and reviving.
class Recovery final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void Heal(int32_t hp, int32_t sp); // does nothing if the player is dead
    void Update(Milliseconds now);     // restores some health and spirit points from time to time
    void LightCampfire();              // players recover faster beside it
    void Revive(bool isInTown);        // false = on the spot

private:
    bool IsByCampfire() const;

    Milliseconds _nextRecovery = 0; // 0 = not yet known
};
}
