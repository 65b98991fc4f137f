#pragma once
#include "physics/Triangle.h"
#include <cstdint>
#include <glm/mat3x3.hpp>

namespace Platform
{
// A sphere, capsule or box in the world. All are a box, the core, with everything that is within `radius` around it:
// the core of a sphere is a point, that of a capsule a line.
struct RoundedBox
{
    glm::vec3 centre{0};
    float radius = 0;
    glm::vec3 halfSize{0}; // of the core, along `axes`
    glm::mat3 axes{1};     // of length 1

    bool IsSphere() const { return halfSize == glm::vec3(0); }
    glm::vec3 BoundsHalfSize() const; // of the axis-aligned bounding box
    glm::vec3 NearestOfCore(glm::vec3 point) const;
    glm::vec3 Nearest(glm::vec3 point) const; // the point itself if it lies inside
};
RoundedBox MakeCapsule(glm::vec3 p0, glm::vec3 p1, float radius);

// The result of moving a body towards a resting one.
struct SweepResult
{
    enum Outcome : uint8_t { Misses, Hits, TouchesAtStart }; // searches ignore what touches at the start
    Outcome outcome = Misses;
    float distance = 0; // from the start to the hit
    glm::vec3 point{0}; // where the bodies touch
};

bool Touches(const RoundedBox& a, const RoundedBox& b);
bool Touches(const RoundedBox& a, const Triangle& b);
// `direction` has length 1.
SweepResult Sweep(const RoundedBox& moving, glm::vec3 direction, float maxDistance, const RoundedBox& resting);
SweepResult Sweep(const RoundedBox& moving, glm::vec3 direction, float maxDistance, const Triangle& resting);
glm::vec3 Nearest(const Triangle& triangle, glm::vec3 point);
}
