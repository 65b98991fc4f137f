#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Mining of ore veins.
class Mining final : public Feature
{
public:
    using Feature::Feature;
    void Start(const WorldEntity& vein); // the ore, if any, falls after the last blow
    void Update(Milliseconds now);

private:
    Milliseconds _end = 0; // of the last blow; 0 = the player isn't mining
    uint32_t _vein = 0;    // its race
    glm::vec2 _place{0};
};
}
