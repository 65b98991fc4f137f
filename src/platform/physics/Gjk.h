#pragma once
#include <array>
#include <glm/geometric.hpp>
#include <glm/vec3.hpp>

namespace Platform
{
// The corners of a convex body.
struct Corners
{
    std::array<glm::vec3, 8> points{};
    int count = 1;
};

// Returns the shortest vector from b to a, which is displaced by `moved`; zero if they overlap.
glm::vec3 GjkSeparation(const Corners& a, const Corners& b, glm::vec3 moved = glm::vec3(0));

// Returns the barycentric coordinates of the triangle's point that is nearest to the origin.
template<class V> V SharesOfNearest(V a, V b, V c)
{
    const V ab = b - a, ac = c - a;
    const auto ab1 = -glm::dot(ab, a), ac1 = -glm::dot(ac, a);
    if (ab1 <= 0 && ac1 <= 0) return {1, 0, 0};
    const auto ab2 = -glm::dot(ab, b), ac2 = -glm::dot(ac, b);
    if (ab2 >= 0 && ac2 <= ab2) return {0, 1, 0};
    const auto outsideAb = ab1 * ac2 - ab2 * ac1;
    if (outsideAb <= 0 && ab1 >= 0 && ab2 <= 0) return {ab2 / (ab2 - ab1), ab1 / (ab1 - ab2), 0};
    const auto ab3 = -glm::dot(ab, c), ac3 = -glm::dot(ac, c);
    if (ac3 >= 0 && ab3 <= ac3) return {0, 0, 1};
    const auto outsideAc = ab3 * ac1 - ab1 * ac3;
    if (outsideAc <= 0 && ac1 >= 0 && ac3 <= 0) return {ac3 / (ac3 - ac1), 0, ac1 / (ac1 - ac3)};
    const auto outsideBc = ab2 * ac3 - ab3 * ac2, from2 = ac2 - ab2, from3 = ab3 - ac3;
    if (outsideBc <= 0 && from2 >= 0 && from3 >= 0) return {0, from3 / (from2 + from3), from2 / (from2 + from3)};
    return V(outsideBc, outsideAc, outsideAb) / (outsideBc + outsideAc + outsideAb);
}
}
