#pragma once
#include "drawing/InstancedDraw.h"
#include "runtime/Object.h"

namespace Platform
{
// Flakes that fall around the main camera, wherever its object stands.
class Snowfall final : public Component
{
public:
    static constexpr int Order = 1100; // after the camera has moved
    static constexpr size_t FlakeCount = 900;

    void Activated() override;
    void LateUpdate(float dt) override;

private:
    struct Flake
    {
        glm::vec3 start;
        float speed; // units per second, downwards
        float size;
    };
    std::vector<Flake> _flakes;
    std::vector<InstancedDraw::Instance> _instances;
};
}
