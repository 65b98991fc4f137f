#include "physics/Queries.h"
#include "physics/ColliderMap.h"

namespace Platform
{
namespace
{
thread_local std::vector<Triangle> triangles; // of the surface that is searched

struct Search
{
    Solid moving;
    glm::vec3 direction{0};
    float length = 0;
};

// Returns the first triangle on the way, but none if one touches the start.
Meeting MeetSurface(const Search& search, const PlacedSurface& surface)
{
    surface.Find({search.moving.centre, search.direction * search.length, search.moving.Reach() + glm::vec3(0.001f)},
                 triangles);
    Meeting first{Meeting::Never, search.length};
    for (const Triangle& triangle : triangles)
    {
        const Meeting one = Meet(search.moving, search.direction, first.way, triangle);
        if (one.when == Meeting::Already) return {};
        if (one.when == Meeting::Later) first = one;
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
    const Passage passage{search.moving.centre, search.direction * search.length, search.moving.Reach()};
    ColliderMap::Each(passage, mask.bits, [&](uint32_t place) {
        for (const PlacedShape& shape : ColliderMap::At(place).shapes)
        {
            const Meeting meeting = shape.surface ? MeetSurface(search, *shape.surface)
                                                  : Meet(search.moving, search.direction, search.length, shape.solid);
            if (meeting.when != Meeting::Later || !IsAlive(shape.collider->Id())) continue;
            if (count < hits.size()) ++count;
            size_t at = count - 1;
            for (; at > 0 && hits[at - 1].distance > meeting.way; --at)
                hits[at] = hits[at - 1];
            hits[at] = {meeting.point, meeting.way, *shape.collider, shape.collider->Host()};
            if (count == hits.size()) search.length = hits.back().distance; // farther ones no longer matter
        }
    });
    return count;
}

size_t Overlap(const Solid& solid, LayerMask mask, std::span<Ref<Collider>> found, Per per)
{
    if (!std::isfinite(glm::dot(solid.centre, glm::vec3(1)) + solid.radius)) return 0;
    ColliderMap::Refresh();
    size_t count = 0;
    ColliderMap::Each({solid.centre, glm::vec3(0), solid.Reach()}, mask.bits, [&](uint32_t place) {
        for (const PlacedShape& shape : ColliderMap::At(place).shapes)
        {
            if (count == found.size()) return;
            if (!IsAlive(shape.collider->Id()) || !Touches(solid, shape)) continue;
            found[count++] = *shape.collider;
            if (per == Per::Object) return;
        }
    });
    return count;
}
}

bool Touches(const Solid& solid, const PlacedShape& shape)
{
    if (!shape.surface) return Touches(solid, shape.solid);
    shape.surface->Find({solid.centre, glm::vec3(0), solid.Reach()}, triangles);
    return std::ranges::any_of(triangles, [&](const Triangle& triangle) { return Touches(solid, triangle); });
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
    if (!shape->surface) return shape->solid.Nearest(point);
    // Searches ever larger boxes until one has a triangle. That may be in a corner, with a nearer one outside the box,
    // so it searches once more as far as the triangle is away.
    const float farthest = glm::length(point - shape->solid.centre) + glm::length(shape->solid.half) + 1;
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
