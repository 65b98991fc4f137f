#include "physics/Gjk.h"

namespace Platform
{
namespace
{
using Point = glm::dvec3;

// Up to four corners of the difference of two bodies. Its point that is nearest to the origin is the vector from one
// body to the other.
struct Simplex
{
    Point points[4];
    int count = 0;

    // Keeps only the corners on which the nearest point depends.
    void Keep(const Point& shares)
    {
        int kept = 0;
        for (int i = 0; i < count; ++i)
            if (shares[i] > 0) points[kept++] = points[i];
        count = kept;
    }
    Point Nearest()
    {
        if (count == 1) return points[0];
        if (count == 4) return NearestOfFour();
        Point shares;
        if (count == 3)
            shares = SharesOfNearest(points[0], points[1], points[2]);
        else
        {
            const Point along = points[1] - points[0];
            const double second = glm::clamp(-glm::dot(points[0], along) / glm::dot(along, along), 0.0, 1.0);
            shares = {1 - second, second, 0};
            points[2] = Point(0);
        }
        const Point nearest = points[0] * shares.x + points[1] * shares.y + points[2] * shares.z;
        Keep(shares);
        return nearest;
    }
    Point NearestOfFour()
    {
        Simplex best;
        Point nearest(0);
        double least = 1e300;
        for (int left = 0; left < 4; ++left) // the corner that isn't part of the face
        {
            Simplex face{{points[(left + 1) % 4], points[(left + 2) % 4], points[(left + 3) % 4]}, 3};
            const Point normal = glm::cross(face.points[1] - face.points[0], face.points[2] - face.points[0]);
            if (glm::dot(normal, face.points[0]) * glm::dot(normal, face.points[0] - points[left]) > 0)
                continue; // the origin is on the inner side
            const Point one = face.Nearest();
            if (glm::dot(one, one) >= least) continue;
            least = glm::dot(one, one);
            nearest = one;
            best = face;
        }
        *this = best; // empty when the origin lies inside
        return nearest;
    }
    bool Has(const Point& point) const { return std::find(points, points + count, point) != points + count; }
};

Point Farthest(const Corners& corners, const Point& direction)
{
    const glm::vec3 way(direction);
    int best = 0;
    float most = glm::dot(corners.points[0], way);
    for (int i = 1; i < corners.count; ++i)
        if (const float one = glm::dot(corners.points[size_t(i)], way); one > most)
        {
            most = one;
            best = i;
        }
    return corners.points[size_t(best)];
}
}

glm::vec3 GjkSeparation(const Corners& a, const Corners& b, glm::vec3 moved)
{
    Simplex simplex;
    Point apart = Point(a.points[0] - b.points[0]) + Point(moved);
    simplex.points[simplex.count++] = apart;
    for (int i = 0; i < 40; ++i)
    {
        const double squared = glm::dot(apart, apart);
        if (squared < 1e-14) return glm::vec3(0);
        const Point next = Farthest(a, -apart) + Point(moved) - Farthest(b, apart);
        if (squared - glm::dot(apart, next) <= 1e-9 * squared || simplex.Has(next)) break;
        simplex.points[simplex.count++] = next;
        apart = simplex.Nearest();
        if (simplex.count == 0) return glm::vec3(0);
    }
    return apart;
}
}
