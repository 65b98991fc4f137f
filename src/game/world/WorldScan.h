#pragma once
#include "core/Namespaces.h"
#include "drawing/Ribbon.h"

namespace GameMain
{
// A ring of light that spreads over the ground from a position, fades and then destroys itself.
class WorldScan final : public Component
{
public:
    static constexpr int Order = 1100; // after the camera has moved
    static Ref<WorldScan> Start(glm::vec3 origin);

    void LateUpdate(float elapsed) override;
    float Radius() const; // units

private:
    float _age = 0; // seconds
    std::vector<Ribbon::Edge> _edges;
    Asset<Material> _material;
    Ribbon _ribbon;
};
}
