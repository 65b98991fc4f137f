#pragma once
#include <array>
#include <glm/geometric.hpp>
#include <glm/vec3.hpp>

namespace Platform
{
// The corners of a convex body: a point, a triangle or a box.
struct Corners
{
    std::array<glm::vec3, 8> points{};
    int count = 1;
};

// Returns the shortest vector from b to a, where a is first moved by `displacementOfA`. Zero if the bodies overlap.
// This is the algorithm of Gilbert, Johnson and Keerthi.
glm::vec3 GjkSeparation(const Corners& a, const Corners& b, glm::vec3 displacementOfA = glm::vec3(0));

// Returns the barycentric coordinates of the triangle's point that is nearest to the origin. It is a corner, on an edge
// or within the triangle, depending on the region in which the origin lies.
template<class V> V NearestBarycentric(V a, V b, V c)
{
    const V ab = b - a, ac = c - a;
    // Positions of the origin along both edges, seen from each corner.
    const auto abFromA = -glm::dot(ab, a), acFromA = -glm::dot(ac, a);
    if (abFromA <= 0 && acFromA <= 0) return {1, 0, 0};
    const auto abFromB = -glm::dot(ab, b), acFromB = -glm::dot(ac, b);
    if (abFromB >= 0 && acFromB <= abFromB) return {0, 1, 0};
    const auto weightOfC = abFromA * acFromB - abFromB * acFromA;
    if (weightOfC <= 0 && abFromA >= 0 && abFromB <= 0)
        return {abFromB / (abFromB - abFromA), abFromA / (abFromA - abFromB), 0};
    const auto abFromC = -glm::dot(ab, c), acFromC = -glm::dot(ac, c);
    if (acFromC >= 0 && abFromC <= acFromC) return {0, 0, 1};
    const auto weightOfB = abFromC * acFromA - abFromA * acFromC;
    if (weightOfB <= 0 && acFromA >= 0 && acFromC <= 0)
        return {acFromC / (acFromC - acFromA), 0, acFromA / (acFromA - acFromC)};
    const auto weightOfA = abFromB * acFromC - abFromC * acFromB;
    const auto bcFromB = acFromB - abFromB, cbFromC = abFromC - acFromC;
    if (weightOfA <= 0 && bcFromB >= 0 && cbFromC >= 0)
        return {0, cbFromC / (bcFromB + cbFromC), bcFromB / (bcFromB + cbFromC)};
    return V(weightOfA, weightOfB, weightOfC) / (weightOfA + weightOfB + weightOfC);
}
}
