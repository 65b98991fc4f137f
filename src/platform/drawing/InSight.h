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
        constexpr float Gone = 0.5f, Whole = 2, Beside = 0.5f, Aside = 1.1f, Before = 0.9f, Ahead = 1.8f, Tall = 1.1f,
                        Rest = 0.25f; // units; Rest: of who is in the way
        if (!Who) return 1;
        const glm::vec3 nearest(middle.x, glm::clamp(eye.y, middle.y - 0.9f, middle.y + 0.8f), middle.z);
        const float near = glm::smoothstep(Gone, Whole, glm::distance(eye, nearest));
        const glm::vec3 way = *Who - eye, to = middle - eye;
        const float length = glm::length(way), along = glm::dot(to, way) / std::max(length, 0.01f);
        glm::vec3 off = to - way * (along / std::max(length, 0.01f));
        off.y = std::max(std::abs(off.y) - Tall, 0.0f); // one's head hides the other's legs
        const float aside = glm::length(off) - std::max(radius - 1, 0.0f) * 0.6f;
        const float covers = (1 - glm::smoothstep(Beside, Aside, aside)) * glm::smoothstep(Before, Ahead, length - along);
        return std::min(near, 1 - covers * (1 - Rest));
    }

    // The same of a tree. It fades as a whole, what is as low as a bush never does, and nothing is left of one around the eye.
    static float ShareOfTree(glm::vec3 eye, glm::vec3 foot, float wide, float high)
    {
        constexpr float Before = 0.3f, Ahead = 1.5f, Rest = 0.2f;
        if (!Who) return 1;
        const glm::vec2 way(Who->x - eye.x, Who->z - eye.z), to(foot.x - eye.x, foot.z - eye.z);
        const float length = std::max(glm::length(way), 0.01f), along = glm::dot(to, way) / length, share = glm::clamp(along / length, 0.0f, 1.0f);
        const float aside = glm::distance(to, way * share) / std::max(wide, 0.1f), over = glm::mix(eye.y, Who->y, share) - foot.y - high;
        const float covers =
            (1 - glm::smoothstep(0.75f, 1.2f, aside)) * glm::smoothstep(Before, Ahead, length - along) * (1 - glm::smoothstep(0.0f, 1.0f, over));
        const float rest = Rest * glm::smoothstep(1.0f, 2.0f, glm::length(to) / std::max(wide, 0.1f));
        return 1 - covers * (1 - rest);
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
