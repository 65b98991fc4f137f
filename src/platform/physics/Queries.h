#pragma once
#include "physics/Collider.h"
#include "runtime/Jobs.h"
#include "runtime/Layers.h"
#include <span>

// Searches for colliders, on the main thread. They use current places, find triggers, too, and allocate nothing.
namespace Platform
{
struct RayHit
{
    glm::vec3 point{0};
    float distance = 0; // from the start
    Ref<Platform::Collider> collider;
    Ref<Platform::Object> object; // the collider's object
};

// These fill `hits`, nearest first, and return their number. Colliders that touch the start don't count.
size_t RayCast(glm::vec3 origin, glm::vec3 direction, float length, LayerMask mask, std::span<RayHit> hits);
size_t SphereCast(glm::vec3 centre, float radius, glm::vec3 direction, float length, LayerMask mask,
                  std::span<RayHit> hits);
size_t BoxCastAll(glm::vec3 centre, glm::vec3 half, glm::quat rotation, glm::vec3 direction, float length,
                  LayerMask mask, std::span<RayHit> hits);

// These fill `found`, in any order, with all colliders or with one of each object, and return their number.
enum class Per : uint8_t { Collider, Object };
size_t OverlapSphere(glm::vec3 centre, float radius, LayerMask mask, std::span<Ref<Collider>> found,
                     Per per = Per::Collider);
size_t OverlapCapsule(glm::vec3 p0, glm::vec3 p1, float radius, LayerMask mask, std::span<Ref<Collider>> found,
                      Per per = Per::Collider);

// Returns the point itself if it is inside, or if the collider is hidden.
glm::vec3 ClosestPoint(const Collider& collider, glm::vec3 point);

// A ray cast on another thread, which can be repeated. Changes of colliders wait for its end.
class RaycastJob
{
public:
    explicit RaycastJob(size_t capacity) : _hits(capacity) {}
    RaycastJob(const RaycastJob&) = delete;
    ~RaycastJob() { Complete(); }
    void Schedule(glm::vec3 from, glm::vec3 direction, float distance, LayerMask mask, size_t maxHitCount = 1);
    void Complete() { Jobs::Complete(_job); }
    std::span<const RayHit> GetHits() const { return {_hits.data(), _count}; } // after Complete

private:
    std::vector<RayHit> _hits;
    size_t _count = 0;
    JobHandle _job;
};
}
