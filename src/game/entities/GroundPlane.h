#pragma once
#include <glm/geometric.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

// Distances between characters ignore the height, which is y.
namespace GameMain
{
inline glm::vec2 ToGround(glm::vec3 position) { return {position.x, position.z}; }
inline float GroundLength(glm::vec3 offset) { return glm::length(ToGround(offset)); }
inline float GroundDistance(glm::vec3 a, glm::vec3 b) { return GroundLength(b - a); }
}
