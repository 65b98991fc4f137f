#pragma once
#include "drawing/Crowd.h"

namespace Platform
{
// Flakes around the main camera, in one draw, while its object is shown.
class Snowfall final : public Component
{
public:
    static constexpr int Order = 1010; // after the cameras have moved
    static constexpr int Flakes = 1200;

    void Created() override;
    void LateUpdate(float dt) override;
    static void Fields(auto& /*self*/, auto&& /*field*/) {}

private:
    Ref<Crowd> _crowd;
    std::vector<WorldList::Instance> _flakes;
    double _time = 0;
};
}
