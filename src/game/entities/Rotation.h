#pragma once
#include "core/Angles.h"
#include <cmath>
#include <glm/trigonometric.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace GameMain
{
// Conversion of rotations. Models face backwards, so a character's rotation is the opposite of the direction in
// which it looks and walks. The scene's x runs against that of the server.
inline glm::vec2 DirectionOf(float rotation) // x and z of the scene
{
    const float yaw = glm::radians(rotation);
    return {-std::sin(yaw), -std::cos(yaw)};
}
// The rotation, -180 to 180 degrees, with which a character at `from` looks at `to`.
inline float RotationTowards(glm::vec3 from, glm::vec3 to)
{
    return glm::degrees(std::atan2(from.x - to.x, from.z - to.z));
}
inline float ServerRotation(float rotation) { return ClampDegree(180 - rotation); } // degrees; works in both directions
}
