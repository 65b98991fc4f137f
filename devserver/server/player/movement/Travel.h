#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Travel to other positions and maps: gates, warps and the return to the home village.
class Travel final : public Feature
{
public:
    using Feature::Feature;
    bool IsLeaving() const { return _isLeaving; } // the client will open a new connection
    void Warp(glm::vec2 position);                // to any map
    // `minReach`: units; larger for a gate that the player has clicked.
    void EnterNearbyGate(Milliseconds now, float minReach = 0);
    void FaceAwayFromGates();
    void GoHome();

private:
    bool _isLeaving = false;
};
}
