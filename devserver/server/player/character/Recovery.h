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
    void Heal(int32_t hp, int32_t sp); // not the dead
    void Update(Milliseconds now);     // restores some health and spirit points from time to time
    void LightFire();                  // players recover faster beside it
    void Revive(bool isInTown);        // false = on the spot

private:
    bool IsByFire() const;

    Milliseconds _next = 0; // when the player recovers next; 0 = not yet known
};
}
