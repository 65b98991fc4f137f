#include "physics/RoundedBox.h"
#include "physics/Gjk.h"
#include <glm/geometric.hpp>

namespace Platform
{
namespace
{
constexpr float Fine = 1e-4f; // units; tolerance with which moving bodies are stopped

Corners CornersOf(const RoundedBox& box, glm::vec3 from)
{
    Corners corners{{box.centre - from}};
    for (int axis = 0; axis < 3; ++axis)
    {
        if (box.half[axis] == 0) continue;
        const glm::vec3 out = box.axes[axis] * box.half[axis];
        for (int i = 0; i < corners.count; ++i)
        {
            corners.points[corners.count + i] = corners.points[i] - out;
            corners.points[i] += out;
        }
        corners.count *= 2;
    }
    return corners;
}

Corners CornersOf(const Triangle& t, glm::vec3 from) { return {{t[0] - from, t[1] - from, t[2] - from}, 3}; }

// Moves on until two round bodies touch. `gap(way)` is the shortest vector from the inner box of the resting one to
// that of the moving one. Both are convex, so the gap never shrinks faster than now, and no step goes too far.
template<class F> SweepResult Approach(float radius, glm::vec3 direction, float length, F gap)
{
    float way = 0;
    for (int i = 0; i < 100; ++i)
    {
        const glm::vec3 apart = gap(way);
        const float distance = glm::length(apart);
        if (i == 0 && distance <= radius) return {SweepResult::Already};
        if (distance <= radius + Fine) break;
        const float closing = -glm::dot(apart, direction) / distance;
        if (!(closing > 0)) return {};
        way += (distance - radius) / closing;
        if (!(way <= length)) return {};
    }
    return {SweepResult::Later, way};
}

SweepResult SweepBox(glm::vec3 from, glm::vec3 direction, float length, const RoundedBox& box)
{
    const glm::vec3 start = (from - box.centre) * box.axes, way = direction * box.axes; // in the box's own axes
    float first = -1e30f, last = 1e30f;
    for (int i = 0; i < 3; ++i)
    {
        if (way[i] == 0)
        {
            if (std::abs(start[i]) > box.half[i]) return {};
            continue;
        }
        const float a = (-box.half[i] - start[i]) / way[i], b = (box.half[i] - start[i]) / way[i];
        first = std::max(first, std::min(a, b));
        last = std::min(last, std::max(a, b));
    }
    if (first > last || last < 0 || first > length) return {};
    if (first <= 0) return {SweepResult::Already};
    return {SweepResult::Later, first, from + direction * first};
}

SweepResult SweepTriangle(glm::vec3 from, glm::vec3 direction, float length, const Triangle& t)
{
    constexpr float Edge = 1e-5f; // so that nothing slips through between two triangles
    const glm::vec3 ab = t[1] - t[0], ac = t[2] - t[0], p = glm::cross(direction, ac);
    const float determinant = glm::dot(ab, p);
    if (determinant == 0) return {};
    const glm::vec3 s = from - t[0], q = glm::cross(s, ab);
    const float u = glm::dot(s, p) / determinant, v = glm::dot(direction, q) / determinant;
    if (!(u >= -Edge && v >= -Edge && u + v <= 1 + Edge)) return {};
    const float way = glm::dot(ac, q) / determinant;
    if (!(way > 0 && way <= length)) return {};
    return {SweepResult::Later, way, from + direction * way};
}
}

glm::vec3 RoundedBox::Reach() const
{
    return glm::abs(axes[0]) * half.x + glm::abs(axes[1]) * half.y + glm::abs(axes[2]) * half.z + glm::vec3(radius);
}

glm::vec3 RoundedBox::NearestInside(glm::vec3 point) const
{
    if (IsBall()) return centre;
    return centre + axes * glm::clamp((point - centre) * axes, -half, half);
}

glm::vec3 RoundedBox::Nearest(glm::vec3 point) const
{
    const glm::vec3 inside = NearestInside(point), out = point - inside;
    const float distance = glm::length(out);
    return distance <= radius ? point : inside + out * (radius / distance);
}

RoundedBox MakeCapsule(glm::vec3 p0, glm::vec3 p1, float radius)
{
    const glm::vec3 along = p1 - p0;
    const float length = glm::length(along);
    if (!(length > 0)) return {p0, radius};
    const glm::vec3 y = along / length,
                    x = glm::normalize(glm::cross(y, std::abs(y.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0)));
    return {(p0 + p1) * 0.5f, radius, {0, length / 2, 0}, glm::mat3(x, y, glm::cross(x, y))};
}

glm::vec3 Nearest(const Triangle& t, glm::vec3 point)
{
    const glm::vec3 shares = SharesOfNearest(t[0] - point, t[1] - point, t[2] - point);
    return t[0] * shares.x + t[1] * shares.y + t[2] * shares.z;
}

bool Touches(const RoundedBox& a, const RoundedBox& b)
{
    const float radius = a.radius + b.radius;
    const glm::vec3 gap = a.IsBall()   ? a.centre - b.NearestInside(a.centre)
                          : b.IsBall() ? b.centre - a.NearestInside(b.centre)
                                       : GjkSeparation(CornersOf(a, a.centre), CornersOf(b, a.centre));
    return glm::dot(gap, gap) <= radius * radius;
}

bool Touches(const RoundedBox& a, const Triangle& b)
{
    const glm::vec3 gap =
        a.IsBall() ? a.centre - Nearest(b, a.centre) : GjkSeparation(CornersOf(a, a.centre), CornersOf(b, a.centre));
    return glm::dot(gap, gap) <= a.radius * a.radius;
}

template<class T>
SweepResult SweepShape(const RoundedBox& moving, glm::vec3 direction, float length, float radius, const T& resting,
                       auto nearest)
{
    const glm::vec3 from = moving.centre;
    SweepResult result;
    if (moving.IsBall())
        result = Approach(radius, direction, length,
                          [&](float way) { return from + direction * way - nearest(from + direction * way); });
    else
    {
        const Corners a = CornersOf(moving, from), b = CornersOf(resting, from);
        result = Approach(radius, direction, length, [&](float way) { return GjkSeparation(a, b, direction * way); });
    }
    result.point = nearest(from + direction * result.way);
    return result;
}

SweepResult Sweep(const RoundedBox& moving, glm::vec3 direction, float length, const RoundedBox& resting)
{
    if (moving.IsBall() && moving.radius + resting.radius == 0)
        return SweepBox(moving.centre, direction, length, resting);
    SweepResult result = SweepShape(moving, direction, length, moving.radius + resting.radius, resting,
                                    [&](glm::vec3 p) { return resting.NearestInside(p); });
    if (result.when == SweepResult::Later) result.point = resting.Nearest(moving.centre + direction * result.way);
    return result;
}

SweepResult Sweep(const RoundedBox& moving, glm::vec3 direction, float length, const Triangle& resting)
{
    if (moving.IsBall() && moving.radius == 0) return SweepTriangle(moving.centre, direction, length, resting);
    return SweepShape(moving, direction, length, moving.radius, resting,
                      [&](glm::vec3 p) { return Nearest(resting, p); });
}
}
