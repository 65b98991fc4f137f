#include "physics/RoundedBox.h"
#include "physics/Gjk.h"
#include <glm/geometric.hpp>

namespace Platform
{
namespace
{
// Returns the corners of the core relative to `origin`. Axes without a size don't double them.
Corners CornersOf(const RoundedBox& box, glm::vec3 origin)
{
    Corners corners{{box.centre - origin}};
    for (int axis = 0; axis < 3; ++axis)
    {
        if (box.halfSize[axis] == 0) continue;
        const glm::vec3 toSide = box.axes[axis] * box.halfSize[axis];
        for (int i = 0; i < corners.count; ++i)
        {
            corners.points[corners.count + i] = corners.points[i] - toSide;
            corners.points[i] += toSide;
        }
        corners.count *= 2;
    }
    return corners;
}

Corners CornersOf(const Triangle& t, glm::vec3 origin) { return {{t[0] - origin, t[1] - origin, t[2] - origin}, 3}; }

// Moves a body on until its gap to a resting one is no wider than `radius`, the sum of both radii. `gapAt(distance)` is
// the shortest vector from the core of the resting body to that of the moving one. Both are convex, so the gap never
// shrinks faster than now, and no step goes too far.
template<class F> SweepResult Approach(float radius, glm::vec3 direction, float maxDistance, F gapAt)
{
    constexpr float Tolerance = 1e-4f; // units
    constexpr int MaxSteps = 100;
    float distance = 0;
    for (int i = 0; i < MaxSteps; ++i)
    {
        const glm::vec3 gap = gapAt(distance);
        const float width = glm::length(gap);
        if (i == 0 && width <= radius) return {SweepResult::TouchesAtStart};
        if (width <= radius + Tolerance) break;
        const float closingRate = -glm::dot(gap, direction) / width; // units per unit of movement
        if (!(closingRate > 0)) return {};
        distance += (width - radius) / closingRate;
        if (!(distance <= maxDistance)) return {};
    }
    return {SweepResult::Hits, distance};
}

SweepResult SweepPointToBox(glm::vec3 start, glm::vec3 direction, float maxDistance, const RoundedBox& box)
{
    const glm::vec3 localStart = (start - box.centre) * box.axes, localDirection = direction * box.axes;
    float enter = -1e30f, leave = 1e30f; // distances between which the point is inside
    for (int axis = 0; axis < 3; ++axis)
    {
        if (localDirection[axis] == 0)
        {
            if (std::abs(localStart[axis]) > box.halfSize[axis]) return {};
            continue;
        }
        const float a = (-box.halfSize[axis] - localStart[axis]) / localDirection[axis];
        const float b = (box.halfSize[axis] - localStart[axis]) / localDirection[axis];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    if (enter > leave || leave < 0 || enter > maxDistance) return {};
    if (enter <= 0) return {SweepResult::TouchesAtStart};
    return {SweepResult::Hits, enter, start + direction * enter};
}

// The algorithm of Möller and Trumbore; u and v are the barycentric coordinates of corners 1 and 2.
SweepResult SweepPointToTriangle(glm::vec3 start, glm::vec3 direction, float maxDistance, const Triangle& t)
{
    constexpr float EdgeTolerance = 1e-5f; // so that no point slips through between two triangles
    const glm::vec3 edge1 = t[1] - t[0], edge2 = t[2] - t[0], p = glm::cross(direction, edge2);
    const float determinant = glm::dot(edge1, p);
    if (determinant == 0) return {}; // parallel to the triangle
    const glm::vec3 fromCorner = start - t[0], q = glm::cross(fromCorner, edge1);
    const float u = glm::dot(fromCorner, p) / determinant, v = glm::dot(direction, q) / determinant;
    if (!(u >= -EdgeTolerance && v >= -EdgeTolerance && u + v <= 1 + EdgeTolerance)) return {};
    const float distance = glm::dot(edge2, q) / determinant;
    if (!(distance > 0 && distance <= maxDistance)) return {};
    return {SweepResult::Hits, distance, start + direction * distance};
}

// `nearestOfResting(point)` returns the nearest point of the resting body's core.
template<class T>
SweepResult SweepBody(const RoundedBox& moving, glm::vec3 direction, float maxDistance, float radius, const T& resting,
                      auto nearestOfResting)
{
    const glm::vec3 start = moving.centre;
    SweepResult result;
    if (moving.IsSphere())
        result = Approach(radius, direction, maxDistance, [&](float distance) {
            const glm::vec3 centre = start + direction * distance;
            return centre - nearestOfResting(centre);
        });
    else
    {
        const Corners a = CornersOf(moving, start), b = CornersOf(resting, start);
        result = Approach(radius, direction, maxDistance,
                          [&](float distance) { return GjkSeparation(a, b, direction * distance); });
    }
    result.point = nearestOfResting(start + direction * result.distance);
    return result;
}
}

glm::vec3 RoundedBox::BoundsHalfSize() const
{
    return glm::abs(axes[0]) * halfSize.x + glm::abs(axes[1]) * halfSize.y + glm::abs(axes[2]) * halfSize.z +
           glm::vec3(radius);
}

glm::vec3 RoundedBox::NearestOfCore(glm::vec3 point) const
{
    if (IsSphere()) return centre;
    return centre + axes * glm::clamp((point - centre) * axes, -halfSize, halfSize);
}

glm::vec3 RoundedBox::Nearest(glm::vec3 point) const
{
    const glm::vec3 ofCore = NearestOfCore(point), fromCore = point - ofCore;
    const float distance = glm::length(fromCore);
    return distance <= radius ? point : ofCore + fromCore * (radius / distance);
}

RoundedBox MakeCapsule(glm::vec3 p0, glm::vec3 p1, float radius)
{
    const glm::vec3 line = p1 - p0;
    const float length = glm::length(line);
    if (!(length > 0)) return {p0, radius};
    // The line is the y axis. The others may be any at right angles.
    const glm::vec3 y = line / length;
    const glm::vec3 notParallel = std::abs(y.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0);
    const glm::vec3 x = glm::normalize(glm::cross(y, notParallel));
    return {(p0 + p1) * 0.5f, radius, {0, length / 2, 0}, glm::mat3(x, y, glm::cross(x, y))};
}

glm::vec3 Nearest(const Triangle& t, glm::vec3 point)
{
    const glm::vec3 weights = NearestBarycentric(t[0] - point, t[1] - point, t[2] - point);
    return t[0] * weights.x + t[1] * weights.y + t[2] * weights.z;
}

static glm::vec3 GapBetweenCores(const RoundedBox& a, const RoundedBox& b)
{
    if (a.IsSphere()) return a.centre - b.NearestOfCore(a.centre);
    if (b.IsSphere()) return b.centre - a.NearestOfCore(b.centre);
    return GjkSeparation(CornersOf(a, a.centre), CornersOf(b, a.centre));
}

bool Touches(const RoundedBox& a, const RoundedBox& b)
{
    const glm::vec3 gap = GapBetweenCores(a, b);
    const float radius = a.radius + b.radius;
    return glm::dot(gap, gap) <= radius * radius;
}

bool Touches(const RoundedBox& a, const Triangle& b)
{
    const glm::vec3 gap =
        a.IsSphere() ? a.centre - Nearest(b, a.centre) : GjkSeparation(CornersOf(a, a.centre), CornersOf(b, a.centre));
    return glm::dot(gap, gap) <= a.radius * a.radius;
}

SweepResult Sweep(const RoundedBox& moving, glm::vec3 direction, float maxDistance, const RoundedBox& resting)
{
    const float radius = moving.radius + resting.radius;
    if (moving.IsSphere() && radius == 0) return SweepPointToBox(moving.centre, direction, maxDistance, resting);
    SweepResult result = SweepBody(moving, direction, maxDistance, radius, resting,
                                   [&](glm::vec3 point) { return resting.NearestOfCore(point); });
    if (result.outcome == SweepResult::Hits)
        result.point = resting.Nearest(moving.centre + direction * result.distance);
    return result;
}

SweepResult Sweep(const RoundedBox& moving, glm::vec3 direction, float maxDistance, const Triangle& resting)
{
    if (moving.IsSphere() && moving.radius == 0)
        return SweepPointToTriangle(moving.centre, direction, maxDistance, resting);
    return SweepBody(moving, direction, maxDistance, moving.radius, resting,
                     [&](glm::vec3 point) { return Nearest(resting, point); });
}
}
