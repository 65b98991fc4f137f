#include "drawing/OcclusionFader.h"
#include "drawing/Mesh.h"
#include <glm/geometric.hpp>

namespace Platform
{
OcclusionFader::Beam::Beam(glm::vec3 eye)
    : _eye(eye), _who(Target.value_or(eye)), _nextEye(eye + EyeVelocity * Ahead),
      _nextWho(_who + TargetVelocity * Ahead)
{
    // Units before the character at which the beams end; what is beside the character may hide the feet.
    constexpr float Before = 0.7f, LongBefore = 3;
    constexpr float Thin = 0.2f;
    _ways[0] = MakeWay(_eye, _who, Before);
    _ways[Next] = MakeWay(_nextEye, _nextWho, Before);
    _ways[1] = MakeWay(_eye, _who - glm::vec3(0, 1, 0), LongBefore);
    _lines[0] = MakeWay(_eye, _who, Before, Thin);
    _lines[1] = MakeWay(_nextEye, _nextWho, Before, Thin);
    _lines[2] = MakeWay(_eye, _who - glm::vec3(0, 1, 0), LongBefore, Thin);
    const glm::mat3& axes = _ways[0].solid.axes;
    const float half = 0.9f + std::max(glm::dot(_nextEye - eye, axes[2]), 0.0f) / 2;
    // An object there would fill half of the picture.
    _ways[AtEye] = Around({eye + axes[2] * half, 0.3f, {1.3f, 0.1f, half}, axes});

    // Share of the way; units; edges of the picture at a distance of 1.
    constexpr float Share = 0.8f, Farthest = 10, Aside = 0.65f, Up = 0.36f, Raised = 0.1f;
    const float reach = std::min(glm::distance(_eye, _who) * Share, Farthest);
    _low = _high = _eye;
    for (int i = 0; i < Columns * Rows; ++i)
    {
        const float x = (float(i % Columns) + 0.5f) / Columns * 2 - 1, y = (float(i / Columns) + 0.5f) / Rows * 2 - 1;
        _looks[i] = (axes[2] + axes[0] * (x * Aside) + axes[1] * (y * Up + Raised)) * reach;
        _low = glm::min(_low, _eye + _looks[i]);
        _high = glm::max(_high, _eye + _looks[i]);
    }
}

void OcclusionFader::Beam::Meet(const Triangle& triangle, Looks& met) const
{
    const glm::vec3 a = triangle[0] - _eye, b = triangle[1] - _eye, c = triangle[2] - _eye;
    const glm::vec3 ab = glm::cross(a, b), bc = glm::cross(b, c), ca = glm::cross(c, a), face = ab + bc + ca;
    const float away = glm::dot(face, a);
    for (size_t i = 0; i < met.size(); ++i)
    {
        const glm::vec3& look = _looks[i];
        const float x = glm::dot(look, ab), y = glm::dot(look, bc), z = glm::dot(look, ca);
        // The line is on the same side of all three edges, and reaches the triangle, which it hits at the share away /
        // (x + y + z) of its length.
        if (away > 0 ? x >= 0 && y >= 0 && z >= 0 && x + y + z >= away
                     : away < 0 && x <= 0 && y <= 0 && z <= 0 && x + y + z <= away)
            met.set(i);
    }
}

OcclusionFader::Beam::Way OcclusionFader::Beam::MakeWay(glm::vec3 eye, glm::vec3 to, float before, float thick)
{
    constexpr float Behind = 0.5f; // units by which the beam begins behind the camera
    constexpr float Round = 0.2f, Wide = 0.2f, Tall = 0.3f;
    const glm::vec3 ahead = glm::normalize(to - eye + glm::vec3(0, 0, 1e-5f));
    const glm::vec3 right = glm::normalize(glm::cross(ahead, glm::vec3(0, 1, 0)) + glm::vec3(1e-5f, 0, 0));
    const float half = std::max(glm::distance(to, eye) - before + Behind, 0.1f) / 2;
    return Around({eye + ahead * (half - Behind),
                   Round * thick,
                   {Wide * thick, Tall, half},
                   {right, glm::cross(right, ahead), ahead}});
}

bool OcclusionFader::Beam::Overlaps(glm::vec3 low, glm::vec3 high) const
{
    const auto meets = [&](const Way& way) {
        return glm::all(glm::lessThan(low, way.high)) && glm::all(glm::lessThan(way.low, high));
    };
    constexpr float Knees = 0.8f; // units below the chest: floors and steps hide nobody if the camera is above them
    return Target && high.y > std::min(Target->y - Knees, _eye.y) &&
           (meets({{}, _low, _high}) || std::ranges::any_of(_ways, meets));
}

bool OcclusionFader::Beam::IsAnyMet(const Mesh& mesh, size_t first, size_t count, const glm::mat4& place,
                                    auto meets) const
{
    for (size_t i = first; i + 2 < first + count; i += 3)
    {
        const auto corner = [&](size_t k) {
            return glm::vec3(place * glm::vec4(mesh.Vertices()[mesh.Indices()[i + k]].position, 1));
        };
        const Triangle triangle{corner(0), corner(1), corner(2)};
        const auto& [a, b, c] = triangle;
        if (Overlaps(glm::min(a, glm::min(b, c)), glm::max(a, glm::max(b, c))) && meets(triangle)) return true;
    }
    return false;
}

static bool TouchesAny(const auto& ways, const Triangle& triangle)
{
    return std::ranges::any_of(ways, [&](const auto& way) { return Touches(way.solid, triangle); });
}

OcclusionFader::Obstruction OcclusionFader::Beam::FindObstruction(const Mesh& mesh, size_t first, size_t count,
                                                                  const glm::mat4& place) const
{
    Looks met;
    bool hides = false, willHide = false, isAtEye = false;
    IsAnyMet(mesh, first, count, place, [&](const Triangle& triangle) {
        Meet(triangle, met);
        hides = hides || TouchesAny(std::span(_ways).first(AtEye), triangle);
        willHide = willHide || Touches(_ways[Next].solid, triangle);
        isAtEye = isAtEye || Touches(_ways[AtEye].solid, triangle);
        return hides && isAtEye; // no other triangle can change the result
    });
    if (isAtEye || met.count() >= Covering) return hides ? Obstruction::Covers : Obstruction::AtCamera;
    return hides                    ? Obstruction::Hides
           : willHide               ? Obstruction::WillHide
           : met.count() >= Filling ? Obstruction::Crowds
                                    : Obstruction::None;
}

OcclusionFader::Obstruction OcclusionFader::Beam::FindObstruction(const Mesh& mesh, const glm::mat4& place) const
{
    const glm::vec3 middle = place * glm::vec4(mesh.Centre(), 1);
    const float radius = mesh.Radius() * glm::length(glm::vec3(place[1]));
    return Overlaps(middle - radius, middle + radius) ? FindObstruction(mesh, 0, mesh.Indices().size(), place)
                                                      : Obstruction::None;
}

bool OcclusionFader::Beam::IsBlockedBy(const Mesh& mesh, size_t first, size_t count, const glm::mat4& place) const
{
    return IsAnyMet(mesh, first, count, place, [&](const Triangle& triangle) { return TouchesAny(_lines, triangle); });
}

// Returns whether a line passes through an upright column.
static bool Crosses(glm::vec3 from, glm::vec3 to, glm::vec3 foot, float radius, float low, float high)
{
    const glm::vec2 way(to.x - from.x, to.z - from.z), start(from.x - foot.x, from.z - foot.z);
    const float length = glm::dot(way, way) + 1e-6f, half = glm::dot(start, way),
                root = half * half - length * (glm::dot(start, start) - radius * radius);
    if (root <= 0) return false;
    const float in = glm::clamp((-half - std::sqrt(root)) / length, 0.0f, 1.0f),
                out = glm::clamp((-half + std::sqrt(root)) / length, 0.0f, 1.0f);
    const float first = glm::mix(from.y, to.y, in) - foot.y, last = glm::mix(from.y, to.y, out) - foot.y;
    return in < out && std::max(first, last) > low && std::min(first, last) < high;
}

OcclusionFader::Obstruction OcclusionFader::Beam::FindBodyObstruction(glm::vec3 feet, float tall) const
{
    if (!Target) return Obstruction::None;
    const auto covers = [&](glm::vec3 eye, glm::vec3 who) {
        const float wide = 0.35f + tall * 0.14f;
        return std::ranges::any_of(std::array{-0.6f, 0.2f}, [&](float above) {
            return Crosses(eye, who + glm::vec3(0, above, 0), feet, wide, 0, tall);
        });
    };
    return covers(_eye, _who)           ? Obstruction::Hides
           : covers(_nextEye, _nextWho) ? Obstruction::WillHide
                                        : Obstruction::None;
}

int OcclusionFader::Beam::LooksAt(glm::vec3 foot, float radius, float low, float high) const
{
    return int(std::ranges::count_if(
        _looks, [&](glm::vec3 look) { return Crosses(_eye, _eye + look, foot, radius, low, high); }));
}

bool OcclusionFader::Beam::IsCrowdedBy(glm::vec3 middle, float radius, bool isAway) const
{
    constexpr float Slim = 0.4f;
    // Lines of view: many, because it may be an opponent; fewer, so that it doesn't flicker as it breathes.
    constexpr int Most = 20, Fewer = 14;
    return glm::all(glm::lessThan(middle - radius, _high)) && glm::all(glm::lessThan(_low, middle + radius)) &&
           LooksAt(middle - glm::vec3(0, radius, 0), radius * Slim, 0, 2 * radius) >= (isAway ? Fewer : Most);
}

float OcclusionFader::Fading::UpdateOpacity(float ghost)
{
    // Camera speed, units per second: beyond it, nothing fades gradually. Across: for what hides the character.
    constexpr float Another = 90, Across = 42;
    if (EyeOrbitSpeed > Another && !IsObstructing()) _inWay = -1;
    const double now = Clock::Time();
    const bool isAway = now < _inWay + Stays;
    const bool isUrgent = isAway && (_way == Obstruction::Hides || _way == Obstruction::Covers);
    // A body that has disappeared comes back only when nothing is in the way any more.
    const float goal = !isAway ? 1 : _way >= Obstruction::AtCamera ? 0 : std::min(ghost, _share);
    const float seconds = isUrgent                                                                     ? Urgent
                          : isAway && (_way == Obstruction::WillHide || _way == Obstruction::AtCamera) ? Ahead
                                                                                                       : Gentle;
    const float step = float(now - std::exchange(_asked, now)) / seconds;
    if (EyeOrbitSpeed > (isUrgent ? Across : Another)) _share = goal;
    return _share += glm::clamp(goal - _share, -step, step);
}
}
