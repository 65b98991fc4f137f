#include "physics/Gjk.h"

namespace Platform
{
namespace
{
using Point = glm::dvec3;

constexpr int MaxIterations = 40;
constexpr double TouchingSquared = 1e-14; // bodies that are nearer than the root of this overlap
constexpr double Tolerance = 1e-9;        // relative; stops when another corner would bring less

// Up to four corners of the Minkowski difference of two bodies, which is the set of all vectors from a point of b to a
// point of a. The one that is nearest to the origin is the shortest vector between the bodies.
struct Simplex
{
    Point points[4];
    int count = 0;

    // Returns the simplex's point that is nearest to the origin, and keeps only the corners on which it depends. None
    // are left if the origin lies inside.
    Point ReduceToNearest()
    {
        if (count == 1) return points[0];
        if (count == 4) return ReduceTetrahedron();
        const Point weights = count == 3 ? NearestBarycentric(points[0], points[1], points[2]) : WeightsOnEdge();
        Point nearest(0);
        int kept = 0;
        for (int i = 0; i < count; ++i)
            nearest += points[i] * weights[i];
        for (int i = 0; i < count; ++i)
            if (weights[i] > 0) points[kept++] = points[i];
        count = kept;
        return nearest;
    }
    bool Has(const Point& point) const { return std::find(points, points + count, point) != points + count; }

private:
    Point WeightsOnEdge() const
    {
        const Point edge = points[1] - points[0];
        const double second = glm::clamp(-glm::dot(points[0], edge) / glm::dot(edge, edge), 0.0, 1.0);
        return {1 - second, second, 0};
    }
    Point ReduceTetrahedron()
    {
        Simplex bestFace;
        Point nearest(0);
        double minSquared = 1e300;
        for (int opposite = 0; opposite < 4; ++opposite) // the corner that isn't part of the face
        {
            const Point &a = points[(opposite + 1) % 4], &b = points[(opposite + 2) % 4],
                        &c = points[(opposite + 3) % 4];
            const Point normal = glm::cross(b - a, c - a);
            const bool isOriginOnInnerSide = glm::dot(normal, a) * glm::dot(normal, a - points[opposite]) > 0;
            if (isOriginOnInnerSide) continue;
            Simplex face{{a, b, c}, 3};
            const Point nearestOfFace = face.ReduceToNearest();
            const double squared = glm::dot(nearestOfFace, nearestOfFace);
            if (squared >= minSquared) continue;
            minSquared = squared;
            nearest = nearestOfFace;
            bestFace = face;
        }
        *this = bestFace; // empty when the origin lies inside
        return nearest;
    }
};

Point FarthestCorner(const Corners& corners, const Point& direction)
{
    const glm::vec3 floatDirection(direction);
    int best = 0;
    float max = glm::dot(corners.points[0], floatDirection);
    for (int i = 1; i < corners.count; ++i)
        if (const float distance = glm::dot(corners.points[size_t(i)], floatDirection); distance > max)
        {
            max = distance;
            best = i;
        }
    return corners.points[size_t(best)];
}
}

glm::vec3 GjkSeparation(const Corners& a, const Corners& b, glm::vec3 displacementOfA)
{
    const Point displacement(displacementOfA);
    Simplex simplex;
    Point separation = Point(a.points[0] - b.points[0]) + displacement;
    simplex.points[simplex.count++] = separation;
    for (int i = 0; i < MaxIterations; ++i)
    {
        const double squared = glm::dot(separation, separation);
        if (squared < TouchingSquared) return glm::vec3(0);
        const Point next = FarthestCorner(a, -separation) + displacement - FarthestCorner(b, separation);
        const double improvement = squared - glm::dot(separation, next);
        if (improvement <= Tolerance * squared || simplex.Has(next)) break;
        simplex.points[simplex.count++] = next;
        separation = simplex.ReduceToNearest();
        if (simplex.count == 0) return glm::vec3(0);
    }
    return separation;
}
}
