#pragma once
#include "physics/SweptBounds.h"
#include <glm/mat3x3.hpp>

namespace Platform
{
// A ball, capsule or box in the world. All are a box with round edges: that of a ball has no size.
struct RoundedBox
{
    glm::vec3 centre{0};
    float radius = 0;
    glm::vec3 half{0}; // of the box inside, along its axes
    glm::mat3 axes{1};

    bool IsBall() const { return half == glm::vec3(0); }
    glm::vec3 Reach() const;                        // half the size of its bounding box
    glm::vec3 NearestInside(glm::vec3 point) const; // nearest point of the box inside
    glm::vec3 Nearest(glm::vec3 point) const;       // the point itself if it lies within
};
RoundedBox MakeCapsule(glm::vec3 p0, glm::vec3 p1, float radius);

using Triangle = std::array<glm::vec3, 3>;

// The result of moving a body towards a resting one. Already: they touch at the start, which is no hit.
struct SweepResult
{
    enum : uint8_t { Never, Later, Already } when = Never;
    float way = 0; // distance until then
    glm::vec3 point{0};
};

bool Touches(const RoundedBox& a, const RoundedBox& b);
bool Touches(const RoundedBox& a, const Triangle& b);
SweepResult Sweep(const RoundedBox& moving, glm::vec3 direction, float length, const RoundedBox& resting);
SweepResult Sweep(const RoundedBox& moving, glm::vec3 direction, float length, const Triangle& resting);
glm::vec3 Nearest(const Triangle& triangle, glm::vec3 point);
}
