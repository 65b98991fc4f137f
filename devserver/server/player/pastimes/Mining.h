#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Mining of ore veins.
class Mining final : public Feature
{
public:
    using Feature::Feature;
    void Mine(const WorldEntity& vein); // the ore, if any, falls after the last stroke
    void Update(Milliseconds now);

private:
    Milliseconds _end = 0;  // of the last stroke; 0 = the player isn't mining
    uint32_t _veinRace = 0; // decides about the ore
    glm::vec2 _position{0}; // of the player at the beginning
};
}
