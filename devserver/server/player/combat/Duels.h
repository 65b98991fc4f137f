#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Duels, and whom the player may attack.
class Duels final : public Feature
{
public:
    using Feature::Feature;
    void Open();

private:
    void Challenge(uint32_t vid); // or accepts the challenge of this player
    void SetPkMode(uint32_t mode);
};
}
