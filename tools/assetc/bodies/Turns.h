#pragma once
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

// Lean, then nod, then turn.
inline glm::quat Turn(glm::vec3 degrees)
{
    const glm::vec3 r = glm::radians(degrees);
    return glm::angleAxis(r.y, glm::vec3(0, 1, 0)) * glm::angleAxis(r.x, glm::vec3(1, 0, 0)) *
           glm::angleAxis(r.z, glm::vec3(0, 0, 1));
}

inline glm::vec3 Along(glm::vec3 v, glm::vec3 otherwise)
{
    return glm::dot(v, v) < 1e-10f ? otherwise : glm::normalize(v);
}

// Returns the shortest rotation from one direction to the other.
inline glm::quat Between(glm::vec3 from, glm::vec3 to, glm::vec3 axisIfOpposite)
{
    const float d = glm::dot(from, to);
    if (d < -0.9999f) return glm::angleAxis(glm::pi<float>(), axisIfOpposite);
    const glm::vec3 c = glm::cross(from, to);
    return glm::normalize(glm::quat(1 + d, c.x, c.y, c.z));
}

// Returns the rotation of something whose side and length had the first two directions, and now have the last two.
inline glm::quat Between(glm::vec3 side, glm::vec3 length, glm::vec3 sideNow, glm::vec3 lengthNow)
{
    const auto frame = [](glm::vec3 x, glm::vec3 y) {
        x = glm::normalize(x - y * glm::dot(x, y));
        return glm::mat3(x, y, glm::cross(x, y));
    };
    return glm::quat_cast(frame(sideNow, lengthNow) * glm::transpose(frame(side, length)));
}
