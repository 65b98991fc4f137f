#pragma once
#include "core/Names.h"
#include "drawing/InstancedDraw.h"
#include "runtime/Object.h"

namespace GameMain
{
// Glow over the meadows around the main camera after dusk.
class Fireflies final : public Component
{
public:
    static constexpr int Order = 1100; // the camera is where it will be
    void LateUpdate(float dt) override;

private:
    std::vector<InstancedDraw::Instance> _instances;
};
}
