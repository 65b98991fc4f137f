#include "physics/Queries.h"
#include "physics/ColliderMap.h"

namespace Platform
{
namespace
{
thread_local std::vector<Triangle> triangles; // of the surface that is searched

struct Search
{
    RoundedBox moving;
    glm::vec3 direction{0};
    float length = 0;
};

// Returns the first triangle on the way, but none if one touches the start.
SweepResult SweepSurface(const Search& search, const PlacedSurface& surface)
{
    surface.Find({search.moving.centre, search.direction * search.length, search.moving.Reach() + glm::vec3(0.001f)},
                 triangles);
    SweepResult first{SweepResult::Never, search.length};
    for (const Triangle& triangle : triangles)
    {
        const SweepResult one = Sweep(search.moving, search.direction, first.way, triangle);
        if (one.when == SweepResult::Already) return {};
        if (one.when == SweepResult::Later) first = one;
    }
    return first;
}

size_t Cast(Search search, LayerMask mask, std::span<RayHit> hits)
{
    const float way = glm::length(search.direction);
    if (hits.empty() || !(way > 0) || !std::isfinite(way) || !(search.length > 0) ||
        !std::isfinite(glm::dot(search.moving.centre, glm::vec3(1))))
        return 0;
    search.direction /= way;
    search.length = std::min(search.length, 1e5f);
    size_t count = 0;
    const SweptBounds bounds{search.moving.centre, search.direction * search.length, search.moving.Reach()};
    ColliderMap::Each(bounds, mask.bits, [&](uint32_t place) {
        for (const PlacedShape& shape : ColliderMap::At(place).shapes)
        {
            const SweepResult result = shape.surface ? SweepSurface(search, *shape.surface)
                                                     : Sweep(search.moving, search.direction, search.length, shape.box);
            if (result.when != SweepResult::Later || !IsAlive(shape.collider->Id())) continue;
            if (count < hits.size()) ++count;
            size_t at = count - 1;
            for (; at > 0 && hits[at - 1].distance > result.way; --at)
                hits[at] = hits[at - 1];
            hits[at] = {result.point, result.way, *shape.collider, shape.collider->Host()};
            if (count == hits.size()) search.length = hits.back().distance; // farther ones no longer matter
        }
    });
    return count;
}

size_t Overlap(const RoundedBox& box, LayerMask mask, std::span<Ref<Collider>> found, Per per)
{
    if (!std::isfinite(glm::dot(box.centre, glm::vec3(1)) + box.radius)) return 0;
    ColliderMap::Refresh();
    size_t count = 0;
    ColliderMap::Each({box.centre, glm::vec3(0), box.Reach()}, mask.bits, [&](uint32_t place) {
        for (const PlacedShape& shape : ColliderMap::At(place).shapes)
        {
            if (count == found.size()) return;
            if (!IsAlive(shape.collider->Id()) || !Touches(box, shape)) continue;
            found[count++] = *shape.collider;
            if (per == Per::Object) return;
        }
    });
    return count;
}
}

bool Touches(const RoundedBox& box, const PlacedShape& shape)
{
    if (!shape.surface) return Touches(box, shape.box);
    shape.surface->Find({box.centre, glm::vec3(0), box.Reach()}, triangles);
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

size_t BoxCastAll(glm::vec3 centre, glm::vec3 half, glm::quat rotation, glm::vec3 direction, float length,
                  LayerMask mask, std::span<RayHit> hits)
{
    ColliderMap::Refresh();
    return Cast({{centre, 0, half, glm::mat3_cast(rotation)}, direction, length}, mask, hits);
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
    // Searches ever larger boxes until one has a triangle. That may be in a corner, with a nearer one outside the box,
    // so it searches once more as far as the triangle is away.
    const float farthest = glm::length(point - shape->box.centre) + glm::length(shape->box.half) + 1;
    glm::vec3 best = point;
    float distance = 1;
    for (bool isFound = false; !isFound && distance < 2 * farthest; distance *= 2)
    {
        const auto look = [&](float reach) {
            shape->surface->Find({point, glm::vec3(0), glm::vec3(reach)}, triangles);
            float least = 1e30f;
            for (const Triangle& triangle : triangles)
                if (const glm::vec3 one = Nearest(triangle, point); glm::distance(one, point) < least)
                {
                    least = glm::distance(one, point);
                    best = one;
                }
            return least;
        };
        const float least = look(distance);
        isFound = !triangles.empty();
        if (isFound && least > distance) look(least);
    }
    return best;
}

void RaycastJob::Schedule(glm::vec3 from, glm::vec3 direction, float distance, LayerMask mask, size_t maxHitCount)
{
    Complete();
    ColliderMap::Refresh();
    const std::span<RayHit> hits(_hits.data(), std::min(maxHitCount, _hits.size()));
    _job = Jobs::For(1, 1, [this, from, direction, distance, mask, hits](size_t, size_t) {
        _count = Cast({{from}, direction, distance}, mask, hits);
    });
    ColliderMap::Await(_job);
}
}
