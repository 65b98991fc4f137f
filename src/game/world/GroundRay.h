#pragma once
#include "core/Names.h"
#include "runtime/Layers.h"
#include "runtime/Object.h"
#include <optional>

namespace GameMain
{
// What a ray meets first among the colliders of some layers.
struct GroundHit
{
    glm::vec3 point{0};
    Ref<Object> object; // that carries the collider
};
inline std::optional<GroundHit> (*CastGroundRay)(glm::vec3 from, glm::vec3 way, float length, LayerMask layers) = [](glm::vec3, glm::vec3, float, LayerMask) {
    return std::optional<GroundHit>();
};
}
