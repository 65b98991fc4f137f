#pragma once
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

// Returns the rotation that leans by z degrees, then nods by x, then turns by y.
inline glm::quat Rotation(glm::vec3 degrees)
{
    const glm::vec3 r = glm::radians(degrees);
    return glm::angleAxis(r.y, glm::vec3(0, 1, 0)) * glm::angleAxis(r.x, glm::vec3(1, 0, 0)) *
           glm::angleAxis(r.z, glm::vec3(0, 0, 1));
}

// Returns the direction of `v`, or the fallback if it is too short to have one.
inline glm::vec3 NormalizeOr(glm::vec3 v, glm::vec3 fallback)
{
    return glm::dot(v, v) < 1e-10f ? fallback : glm::normalize(v);
}

// Returns the shortest rotation from one direction to the other.
inline glm::quat RotationBetween(glm::vec3 from, glm::vec3 to, glm::vec3 axisIfOpposite)
{
    const float cosine = glm::dot(from, to);
    if (cosine < -0.9999f) return glm::angleAxis(glm::pi<float>(), axisIfOpposite);
    const glm::vec3 axis = glm::cross(from, to);
    return glm::normalize(glm::quat(1 + cosine, axis.x, axis.y, axis.z));
}

// Returns the rotation of an object that turns its directions `side` and `length` into the two new ones.
inline glm::quat RotationBetween(glm::vec3 side, glm::vec3 length, glm::vec3 newSide, glm::vec3 newLength)
{
    const auto axes = [](glm::vec3 x, glm::vec3 y) {
        x = glm::normalize(x - y * glm::dot(x, y));
        return glm::mat3(x, y, glm::cross(x, y));
    };
    return glm::quat_cast(axes(newSide, newLength) * glm::transpose(axes(side, length)));
}
