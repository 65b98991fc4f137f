#include "drawing/InSight.h"
#include "drawing/Mesh.h"
#include <glm/geometric.hpp>

namespace Platform
{
InSight::Beam::Beam(glm::vec3 eye) : _eye(eye), _who(Who.value_or(eye)), _nextEye(eye + EyeMoves * Ahead), _nextWho(_who + WhoMoves * Ahead)
{
    constexpr float Before = 0.7f, LongBefore = 3; // him it ends; what stands beside him may hide his feet
    _ways[0] = MakeWay(_eye, _who, Before), _ways[1] = MakeWay(_nextEye, _nextWho, Before);
    _ways[2] = MakeWay(_eye, _who - glm::vec3(0, 1, 0), LongBefore);
    const glm::mat3& axes = _ways[0].solid.axes;
    const float half = 0.9f + std::max(glm::dot(_nextEye - eye, axes[2]), 0.0f) / 2;
    _ways[3] = Around({eye + axes[2] * half, 0.3f, {1.3f, 0.1f, half}, axes}); // what stands there would fill half of the picture
}

InSight::Beam::Way InSight::Beam::MakeWay(glm::vec3 eye, glm::vec3 to, float before)
{
    constexpr float Behind = 0.5f, Above = 0.15f; // units: behind the eye, above his chest
    constexpr float Round = 0.2f, Wide = 0.2f, Tall = 0.3f;
    to.y += Above;
    const glm::vec3 ahead = glm::normalize(to - eye + glm::vec3(0, 0, 1e-5f));
    const glm::vec3 right = glm::normalize(glm::cross(ahead, glm::vec3(0, 1, 0)) + glm::vec3(1e-5f, 0, 0));
    const float half = std::max(glm::distance(to, eye) - before + Behind, 0.1f) / 2;
    return Around({eye + ahead * (half - Behind), Round, {Wide, Tall, half}, {right, glm::cross(right, ahead), ahead}});
}

bool InSight::Beam::Meets(glm::vec3 low, glm::vec3 high) const
{
    const auto meets = [&](const Way& way) { return glm::all(glm::lessThan(low, way.high)) && glm::all(glm::lessThan(way.low, high)); };
    constexpr float Knees = 0.8f; // below his chest: floors and steps hide nobody
    return Who && high.y > Who->y - Knees && std::ranges::any_of(_ways, meets);
}

bool InSight::Beam::Meets(const Mesh& mesh, size_t first, size_t count, const glm::mat4& place) const
{
    for (size_t i = first; i + 2 < first + count; i += 3)
    {
        const auto corner = [&](size_t k) { return glm::vec3(place * glm::vec4(mesh.Vertices()[mesh.Indices()[i + k]].position, 1)); };
        const Triangle triangle{corner(0), corner(1), corner(2)};
        const auto& [a, b, c] = triangle;
        if (Meets(glm::min(a, glm::min(b, c)), glm::max(a, glm::max(b, c))) &&
            std::ranges::any_of(_ways, [&](const Way& way) { return Touches(way.solid, triangle); }))
            return true;
    }
    return false;
}

float InSight::Beam::LeftOf(glm::vec3 middle, float radius, glm::vec3 feet) const
{
    constexpr float Near = 3.2f, Aside = 0.8f, Before = 0.6f, Tall = 1.1f; // Tall: one's head hides the other's legs
    constexpr float Glass = 0.4f, Huge = 2, Small = 4.5f;                  // Huge: so near one would fill the picture with haze
    if (!Who) return 1;
    const float more = std::max(radius - 1, 0.0f); // of a giant
    const float away = glm::distance(_eye, {middle.x, glm::clamp(_eye.y, middle.y - 0.9f, middle.y + 0.8f), middle.z});
    const float left = Glass * glm::smoothstep(Huge + more * 0.2f, Small + more * 0.75f, away);
    if (away < Near + more * 0.8f) return left;
    if (glm::distance(glm::vec2(feet.x, feet.z), glm::vec2(Who->x, Who->z)) < 0.15f) return 1; // himself, his clothes and his horse
    const glm::vec3 way = *Who - _eye, to = middle - _eye;
    const float length = std::max(glm::length(way), 0.01f), along = glm::dot(to, way) / length;
    glm::vec3 off = to - way * (along / length);
    off.y = std::max(std::abs(off.y) - Tall, 0.0f);
    return along > 0 && length - along > Before - std::min(more * 0.15f, 0.35f) && glm::length(off) < Aside + more * 0.2f ? left : 1;
}

// Whether a line passes through an upright column.
static bool Crosses(glm::vec3 from, glm::vec3 to, glm::vec3 foot, float radius, float low, float high)
{
    const glm::vec2 way(to.x - from.x, to.z - from.z), start(from.x - foot.x, from.z - foot.z);
    const float length = glm::dot(way, way) + 1e-6f, half = glm::dot(start, way), root = half * half - length * (glm::dot(start, start) - radius * radius);
    if (root <= 0) return false;
    const float in = glm::clamp((-half - std::sqrt(root)) / length, 0.0f, 1.0f), out = glm::clamp((-half + std::sqrt(root)) / length, 0.0f, 1.0f);
    const float first = glm::mix(from.y, to.y, in) - foot.y, last = glm::mix(from.y, to.y, out) - foot.y;
    return in < out && std::max(first, last) > low && std::min(first, last) < high;
}

bool InSight::Beam::Meets(const Tree& tree, glm::vec3 foot, float size) const
{
    constexpr float Lowest = 1.2f, Around = 1.6f, Aside = 0.3f; // what is lower hides nobody; around the eye; beside the line
    const float wide = tree.wide * size, low = tree.low * size, high = tree.high * size;
    if (!Who || high < Lowest) return false;
    if (_eye.y < foot.y + high + 0.5f && glm::distance(glm::vec2(_eye.x, _eye.z), glm::vec2(foot.x, foot.z)) < std::max(wide, 0.5f) + Around) return true;
    const auto hides = [&](glm::vec3 eye, glm::vec3 who) {
        return Crosses(eye, who, foot, wide, low - Aside, high + Aside) || Crosses(eye, who, foot, tree.trunk * size + Aside, 0, low);
    };
    return hides(_eye, _who) || hides(_nextEye, _nextWho);
}

float InSight::Fading::Share()
{
    const double now = Clock::Time();
    const float goal = now < _inWay + Stays ? _rest : 1, step = float(now - std::exchange(_asked, now)) / Seconds;
    return _share += glm::clamp(goal - _share, -step, step);
}
}
