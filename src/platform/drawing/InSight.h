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

    static constexpr float WithGap = 2;

    // How much is seen of a body, 0 to 1, whose middle and feet stand there. Of a stall or a giant all but a gap.
    static float ShareOf(glm::vec3 eye, glm::vec3 middle, float radius, glm::vec3 feet)
    {
        constexpr float Gone = 0.5f, Whole = 2, Beside = 0.5f, Aside = 1.1f, Before = 0.9f, Ahead = 1.8f, Tall = 1.1f,
                        Rest = 0.25f;                          // units; Rest: of who is in the way
        constexpr float Person = 1.2f, Body = 1.5f, House = 5; // radii
        if (!Who) return 1;
        if (radius > House && glm::distance(eye, middle) < radius * 0.85f) return Rest; // a hall around the eye
        if (radius > House) return IsInWay(eye, middle, radius) ? WithGap : 1;
        const glm::vec3 way = *Who - eye, to = middle - eye;
        const float length = glm::length(way), along = glm::dot(to, way) / std::max(length, 0.01f);
        if (radius > Person && !IsOwn(feet))
        {
            const float apart = glm::distance(glm::vec2(middle.x, middle.z), glm::vec2(Who->x, Who->z));
            const float around = (1 - glm::smoothstep(0.6f, 1.2f, apart)) * glm::smoothstep(-0.5f, 0.0f, length - along);
            if (around > 0) return 1 - around * (1 - Rest);
            if (radius > Body) return IsInWay(eye, middle, radius) ? WithGap : 1;
        }
        const glm::vec3 nearest(middle.x, glm::clamp(eye.y, middle.y - 0.9f, middle.y + 0.8f), middle.z);
        const float near = glm::smoothstep(Gone, Whole, glm::distance(eye, nearest));
        glm::vec3 off = to - way * (along / std::max(length, 0.01f));
        off.y = std::max(std::abs(off.y) - Tall, 0.0f); // one's head hides the other's legs
        const float aside = glm::length(off) - std::max(radius - 1, 0.0f) * 0.6f;
        const float covers = (1 - glm::smoothstep(Beside, Aside, aside)) * glm::smoothstep(Before, Ahead, length - along);
        return std::min(near, 1 - covers * (1 - Rest));
    }

    // Himself, his clothes and his horse.
    static bool IsOwn(glm::vec3 feet) { return Who && glm::distance(glm::vec2(feet.x, feet.z), glm::vec2(Who->x, Who->z)) < 0.15f; }

    struct Crown // of a tree: its radius, and from where to where above the foot it reaches
    {
        float wide = 0, low = 1e9f, high = 0;
    };
    // The same of a tree that is so much larger. It fades as a whole, and nothing is left of one around the eye.
    static float ShareOfTree(glm::vec3 eye, glm::vec3 foot, const Crown& crown, float size)
    {
        constexpr float Rest = 0.2f, Step = 1.2f, Lowest = 1.2f; // Step: along the line of sight; Lowest: what is lower hides nobody
        if (!Who || crown.high * size < Lowest) return 1;
        const float wide = std::max(crown.wide * size, 0.1f), length = std::max(glm::distance(eye, *Who), 0.01f);
        const auto aside = [&](glm::vec3 place) { return glm::distance(glm::vec2(place.x, place.z), glm::vec2(foot.x, foot.z)) / wide; };
        float covers = eye.y > foot.y + crown.high * size ? 0 : 1 - glm::smoothstep(1.0f, 2.0f, aside(eye) * wide); // a trunk right before the eye
        for (float along = 0; along < length; along += Step)
        {
            const glm::vec3 place = glm::mix(eye, *Who, along / length);
            const float up = place.y - foot.y,
                        within = glm::smoothstep(-0.5f, 0.0f, up - crown.low * size) * (1 - glm::smoothstep(0.0f, 1.0f, up - crown.high * size));
            covers = std::max(covers, within * (1 - glm::smoothstep(0.75f, 1.2f, aside(place))));
        }
        return 1 - covers * (1 - Rest * glm::smoothstep(1.0f, 2.0f, aside(eye)));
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
