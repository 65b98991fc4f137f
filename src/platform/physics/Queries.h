#pragma once
#include "physics/Collider.h"
#include "runtime/Jobs.h"
#include "runtime/Layers.h"
#include <span>

// What stands where, for the main thread. All see places as they are now, triggers too, and allocate nothing.
namespace Platform
{
struct RayHit
{
    glm::vec3 point{0};
    float distance = 0; // from the start
    Ref<Platform::Collider> collider;
    Ref<Platform::Object> object; // on which that one stands
};

// These fill `hits`, the nearest ones first, and say how many there are. What touches the start already doesn't count.
size_t RayCast(glm::vec3 origin, glm::vec3 direction, float length, LayerMask mask, std::span<RayHit> hits);
size_t SphereCast(glm::vec3 centre, float radius, glm::vec3 direction, float length, LayerMask mask, std::span<RayHit> hits);
size_t BoxCastAll(glm::vec3 centre, glm::vec3 half, glm::quat rotation, glm::vec3 direction, float length, LayerMask mask, std::span<RayHit> hits);

// These fill `found`, in any order: with all colliders, or with one of each object.
enum class Per : uint8_t { Collider, Object };
size_t OverlapSphere(glm::vec3 centre, float radius, LayerMask mask, std::span<Ref<Collider>> found, Per per = Per::Collider);
size_t OverlapCapsule(glm::vec3 p0, glm::vec3 p1, float radius, LayerMask mask, std::span<Ref<Collider>> found, Per per = Per::Collider);

// The point itself when it lies inside, or when the collider is hidden.
glm::vec3 ClosestPoint(const Collider& collider, glm::vec3 point);

// One ray cast on another thread, again and again. Colliders that change meanwhile wait for its end.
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
