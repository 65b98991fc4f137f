#pragma once
#include "physics/Collider.h"
#include "runtime/Jobs.h"
#include "runtime/Layers.h"
#include <span>

// Searches for colliders, on the main thread. They use current positions, find triggers, too, and allocate nothing.
namespace Platform
{
struct RayHit
{
    glm::vec3 point{0};
    float distance = 0; // from the start
    Ref<Platform::Collider> collider;
    Ref<Platform::Object> object; // the collider's object
};

// These move a point, sphere or box and fill `hits` with the colliders on its path, nearest first. They return the
// number of hits. Colliders that are touched at the start don't count.
size_t RayCast(glm::vec3 origin, glm::vec3 direction, float length, LayerMask mask, std::span<RayHit> hits);
size_t SphereCast(glm::vec3 centre, float radius, glm::vec3 direction, float length, LayerMask mask,
                  std::span<RayHit> hits);
size_t BoxCastAll(glm::vec3 centre, glm::vec3 halfSize, glm::quat rotation, glm::vec3 direction, float length,
                  LayerMask mask, std::span<RayHit> hits);

// These fill `found`, in any order, with the colliders that the shape touches, and return their number. With
// Per::Object only one collider of each object is found.
enum class Per : uint8_t { Collider, Object };
size_t OverlapSphere(glm::vec3 centre, float radius, LayerMask mask, std::span<Ref<Collider>> found,
                     Per per = Per::Collider);
size_t OverlapCapsule(glm::vec3 p0, glm::vec3 p1, float radius, LayerMask mask, std::span<Ref<Collider>> found,
                      Per per = Per::Collider);

// Returns the point itself if it is inside, or if the collider is inactive.
glm::vec3 ClosestPoint(const Collider& collider, glm::vec3 point);

// A ray cast on another thread, which can be scheduled repeatedly. Changes of colliders wait for its end.
class RaycastJob
{
public:
    explicit RaycastJob(size_t maxHits) : _hits(maxHits) {}
    RaycastJob(const RaycastJob&) = delete;
    ~RaycastJob() { Complete(); }
    void Schedule(glm::vec3 from, glm::vec3 direction, float distance, LayerMask mask, size_t maxHitCount = 1);
    void Complete() { Jobs::Complete(_job); }
    std::span<const RayHit> GetHits() const { return {_hits.data(), _count}; } // valid after Complete()

private:
    std::vector<RayHit> _hits;
    size_t _count = 0;
    JobHandle _job;
};
}
