#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Duels, and whom the player may attack.
class Duels final : public Feature
{
public:
    using Feature::Feature;
    void Start();

private:
    void Challenge(uint32_t vid); // or accepts the challenge of this player
    void SendState(const WorldEntity& other, uint32_t challenger, uint32_t challenged, EnumPVPMode mode) const;
    void SetPkMode(uint32_t mode);
};
}
