#pragma once
#include "core/Angles.h"
#include <cmath>
#include <glm/trigonometric.hpp>
#include <glm/vec2.hpp>

namespace GameMain
{
// A character looks and walks to where its model's back would be: its rotation points the opposite way, and the scene's x runs
// against the server's. Whoever needs a direction asks here.
inline glm::vec2 DirectionOf(float rotation) // x and z of the scene
{
    const float yaw = glm::radians(rotation);
    return {-std::sin(yaw), -std::cos(yaw)};
}
inline float ServerRotation(float rotation) { return ClampDegree(180 - rotation); } // degrees; from the server and to it alike
}
