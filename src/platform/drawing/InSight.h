#pragma once
#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/vec3.hpp>
#include <optional>

namespace Platform
{
// Whom the eye never loses: people and trees that stand before him fade, and he himself where the eye has no other place than
// beside his ear. Whoever frames him says so each frame, see FreeLook.
struct InSight
{
    static inline std::optional<glm::vec3> Who; // the middle of his chest

    // How much is seen of a body, 0 to 1, whose middle stands there.
    static float ShareOf(glm::vec3 eye, glm::vec3 middle, float radius)
    {
        constexpr float Gone = 0.5f, Whole = 2, Beside = 0.5f, Aside = 1.1f, Before = 0.9f, Ahead = 1.8f, Rest = 0.25f; // units; Rest: of who is in the way
        if (!Who) return 1;
        const glm::vec3 nearest(middle.x, glm::clamp(eye.y, middle.y - 0.9f, middle.y + 0.8f), middle.z);
        const float near = glm::smoothstep(Gone, Whole, glm::distance(eye, nearest));
        const glm::vec3 way = *Who - eye, to = middle - eye;
        const float length = glm::length(way), along = glm::dot(to, way) / std::max(length, 0.01f);
        const float aside = glm::length(to - way * (along / std::max(length, 0.01f))) - std::max(radius - 1, 0.0f) * 0.6f;
        const float covers = (1 - glm::smoothstep(Beside, Aside, aside)) * glm::smoothstep(Before, Ahead, length - along);
        return std::min(near, 1 - covers * (1 - Rest));
    }

    // Whether a ball may hide him, or is as near as to fill the picture.
    static bool IsInWay(glm::vec3 eye, glm::vec3 middle, float radius)
    {
        constexpr float Around = 2.5f;
        if (!Who) return false;
        const glm::vec3 way = *Who - eye;
        const float along = glm::clamp(glm::dot(middle - eye, way) / std::max(glm::dot(way, way), 0.01f), 0.0f, 1.0f);
        return glm::distance(middle, eye + way * along) < radius + Around;
    }
};
}
