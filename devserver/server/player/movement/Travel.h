#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Ways to other places and maps: gates, warps and the way home.
class Travel final : public Feature
{
public:
    using Feature::Feature;
    bool IsLeaving() const { return _isLeaving; } // the client will open a new connection
    void Warp(glm::vec2 place);                   // to any map
    void EnterNearbyGate(Milliseconds now,
                         float arm = 0); // arm: reach towards a gate that the player has clicked, in units
    void FaceAwayFromGates();
    void GoHome();

private:
    bool _isLeaving = false;
};
}
