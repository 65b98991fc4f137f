#include "physics/Queries.h"
#include "physics/ColliderMap.h"

namespace Platform
{
namespace
{
thread_local std::vector<Triangle> triangles; // of the surface that is searched; kept to allocate nothing

struct ShapeCast
{
    RoundedBox shape;
    glm::vec3 direction{0};
    float maxDistance = 0;
};

// Returns the first hit triangle, but none if one touches the shape at the start.
SweepResult SweepSurface(const ShapeCast& cast, const PlacedSurface& surface)
{
    surface.FindTriangles({cast.shape.centre, cast.direction * cast.maxDistance,
                           cast.shape.BoundsHalfSize() + glm::vec3(0.001f)}, // against rounding errors
                          triangles);
    SweepResult first{SweepResult::Misses, cast.maxDistance};
    for (const Triangle& triangle : triangles)
    {
        const SweepResult result = Sweep(cast.shape, cast.direction, first.distance, triangle);
        if (result.outcome == SweepResult::TouchesAtStart) return {};
        if (result.outcome == SweepResult::Hits) first = result;
    }
    return first;
}

// Inserts a hit at its distance. If there is no room, the farthest one is dropped.
void InsertHit(std::span<RayHit> hits, size_t& count, const RayHit& hit)
{
    if (count < hits.size()) ++count;
    size_t index = count - 1;
    for (; index > 0 && hits[index - 1].distance > hit.distance; --index)
        hits[index] = hits[index - 1];
    hits[index] = hit;
}

size_t Cast(ShapeCast cast, LayerMask mask, std::span<RayHit> hits)
{
    constexpr float MaxDistance = 1e5f; // units
    const float length = glm::length(cast.direction);
    if (hits.empty() || !(length > 0) || !std::isfinite(length) || !(cast.maxDistance > 0) ||
        !std::isfinite(glm::dot(cast.shape.centre, glm::vec3(1))))
        return 0;
    cast.direction /= length;
    cast.maxDistance = std::min(cast.maxDistance, MaxDistance);
    size_t count = 0;
    const SweptBounds bounds{cast.shape.centre, cast.direction * cast.maxDistance, cast.shape.BoundsHalfSize()};
    ColliderMap::ForEachTouched(bounds, mask, [&](uint32_t entry) {
        for (const PlacedShape& shape : ColliderMap::GetEntry(entry).shapes)
        {
            const SweepResult result = shape.surface ? SweepSurface(cast, *shape.surface)
                                                     : Sweep(cast.shape, cast.direction, cast.maxDistance, shape.box);
            if (result.outcome != SweepResult::Hits || !IsAlive(shape.collider->Id())) continue;
            InsertHit(hits, count, {result.point, result.distance, *shape.collider, shape.collider->Host()});
            if (count == hits.size()) cast.maxDistance = hits.back().distance; // farther ones no longer matter
        }
    });
    return count;
}

size_t Overlap(const RoundedBox& box, LayerMask mask, std::span<Ref<Collider>> found, Per per)
{
    if (!std::isfinite(glm::dot(box.centre, glm::vec3(1)) + box.radius)) return 0;
    ColliderMap::Refresh();
    size_t count = 0;
    ColliderMap::ForEachTouched({box.centre, glm::vec3(0), box.BoundsHalfSize()}, mask, [&](uint32_t entry) {
        for (const PlacedShape& shape : ColliderMap::GetEntry(entry).shapes)
        {
            if (count == found.size()) return;
            if (!IsAlive(shape.collider->Id()) || !Touches(box, shape)) continue;
            found[count++] = *shape.collider;
            if (per == Per::Object) return;
        }
    });
    return count;
}

// Fills `triangles` with those in a cube around the point. Returns the distance to the nearest one, and its point in
// `nearest`; without any, a huge distance.
float FindNearest(const PlacedSurface& surface, glm::vec3 point, float halfSizeOfCube, glm::vec3& nearest)
{
    surface.FindTriangles({point, glm::vec3(0), glm::vec3(halfSizeOfCube)}, triangles);
    float minDistance = 1e30f;
    for (const Triangle& triangle : triangles)
    {
        const glm::vec3 candidate = Nearest(triangle, point);
        const float distance = glm::distance(candidate, point);
        if (distance < minDistance)
        {
            minDistance = distance;
            nearest = candidate;
        }
    }
    return minDistance;
}
}

bool Touches(const RoundedBox& box, const PlacedShape& shape)
{
    if (!shape.surface) return Touches(box, shape.box);
    shape.surface->FindTriangles({box.centre, glm::vec3(0), box.BoundsHalfSize()}, triangles);
    return std::ranges::any_of(triangles, [&](const Triangle& triangle) { return Touches(box, triangle); });
}

size_t RayCast(glm::vec3 origin, glm::vec3 direction, float length, LayerMask mask, std::span<RayHit> hits)
{
    ColliderMap::Refresh();
    return Cast({{origin}, direction, length}, mask, hits);
}

size_t SphereCast(glm::vec3 centre, float radius, glm::vec3 direction, float length, LayerMask mask,
                  std::span<RayHit> hits)
{
    ColliderMap::Refresh();
    return Cast({{centre, radius}, direction, length}, mask, hits);
}

size_t BoxCastAll(glm::vec3 centre, glm::vec3 halfSize, glm::quat rotation, glm::vec3 direction, float length,
                  LayerMask mask, std::span<RayHit> hits)
{
    ColliderMap::Refresh();
    return Cast({{centre, 0, halfSize, glm::mat3_cast(rotation)}, direction, length}, mask, hits);
}

size_t OverlapSphere(glm::vec3 centre, float radius, LayerMask mask, std::span<Ref<Collider>> found, Per per)
{
    return Overlap({centre, radius}, mask, found, per);
}

size_t OverlapCapsule(glm::vec3 p0, glm::vec3 p1, float radius, LayerMask mask, std::span<Ref<Collider>> found, Per per)
{
    return Overlap(MakeCapsule(p0, p1, radius), mask, found, per);
}

glm::vec3 ClosestPoint(const Collider& collider, glm::vec3 point)
{
    const PlacedShape* shape = ColliderMap::Find(collider);
    if (!shape) return point;
    if (!shape->surface) return shape->box.Nearest(point);
    // Searches ever larger cubes until one has a triangle. That may be in a corner, with a nearer one outside the cube,
    // so it searches once more as far as the triangle is away.
    const float farthest = glm::length(point - shape->box.centre) + glm::length(shape->box.halfSize) + 1;
    glm::vec3 nearest = point;
    for (float halfSize = 1; halfSize < 2 * farthest; halfSize *= 2)
    {
        const float distance = FindNearest(*shape->surface, point, halfSize, nearest);
        if (triangles.empty()) continue;
        if (distance > halfSize) FindNearest(*shape->surface, point, distance, nearest);
        break;
    }
    return nearest;
}

void RaycastJob::Schedule(glm::vec3 from, glm::vec3 direction, float distance, LayerMask mask, size_t maxHitCount)
{
    Complete();
    ColliderMap::Refresh();
    const std::span<RayHit> hits(_hits.data(), std::min(maxHitCount, _hits.size()));
    _job = Jobs::For(1, 1, [this, from, direction, distance, mask, hits](size_t, size_t) {
        _count = Cast({{from}, direction, distance}, mask, hits);
    });
    ColliderMap::AddRunningSearch(_job);
}
}
