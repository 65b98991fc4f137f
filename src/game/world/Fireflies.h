#pragma once
#include "core/Namespaces.h"
#include "drawing/InstancedDraw.h"
#include "runtime/Object.h"

namespace GameMain
{
// Draws fireflies over the meadows around the main camera after dusk.
class Fireflies final : public Component
{
public:
    static constexpr int Order = 1100; // after the camera has moved
    void LateUpdate(float) override;

private:
    std::vector<InstancedDraw::Instance> _instances;
};
}
