#pragma once
#include "animation/BoneAnimator.h"
#include "physics/Collider.h"
#include "races/RaceData.h"
#include <span>

namespace GameMain
{
using namespace VuriZaz;
class Actor;
class PointInstance;

// A collision sphere of an actor. Positions are those of its centre in the scene.
struct DynamicSphereInstance
{
    glm::vec3 Position{0}, LastPosition{0};
    glm::vec3 BasePosition{0}; // relative to its bone or the actor
    float Radius = 0;
};

// A point that follows the centre of a sphere. Not used yet.
struct PointInstanceData
{
    glm::vec3 Position{0}, Sphere{0};
    void Update() { Position = Sphere; }
};

// A group of spheres that move with the same bone, or with the actor.
struct CollisionPointInstance
{
    EnumPart ModelIndex = PART_MAIN;
    std::string BoneName;
    bool IsAttached = false;                   // to a bone, not to the actor
    Ref<Object> AttachedTransform{};           // what the spheres follow: the bone, the model or the actor
    Ref<BoneAnimator> Bones{};                 // if set, the bone is one of its poses and needs no object of its own
    int Bone = -1;                             // index in `Bones`
    uint32_t FirstSphere = 0, SphereCount = 0; // range in PointInstance::GetSpheres()

    const Object& FollowedObject(const Object& actor) const
    {
        // NOLINTNEXTLINE(bugprone-return-const-ref-from-parameter): actors outlive it
        return AttachedTransform ? *AttachedTransform : actor;
    }
    // Relative to the followed object.
    BonePose BonePosition() const { return AttachedTransform && Bone >= 0 && Bones ? Bones->PoseOf(Bone) : BonePose(); }
};

// A contact: a sphere of another actor that touches one of this actor.
struct ColliderActor
{
    Ref<SphereCollider> Collider; // of the other actor
    Ref<GameMain::Actor> Actor;
    Ref<PointInstance> Target;                 // spheres of the other actor
    uint32_t TargetSphere = 0, SelfSphere = 0; // indices of the two that touch
};

// A set of collision spheres of an actor, and what touches them. An actor has two: those of its "Body" keep it away
// from others, the "Defending" ones can be hit. All spheres are colliders on the component's own object.
class PointInstance final : public Component
{
public:
    void SetActor(Ref<Actor> actor) { _actor = actor; }
    Ref<Actor> GetActor() const { return _actor; }
    void SetOwner(uint32_t vid); // tells projectiles whom they have hit
    void Add(CollisionPointInstance group, const std::vector<SphereData>& spheres);
    void Clear();    // removes the spheres, also from the contacts of others
    void OnUpdate(); // moves the colliders to their spheres; creates missing ones at their bones
    bool HasColliders() const { return _colliders.size() == _spheres.size(); } // true after the first OnUpdate()

    std::vector<DynamicSphereInstance>& GetSpheres() { return _spheres; }
    std::span<const DynamicSphereInstance> GetSpheres() const { return _spheres; }
    std::vector<CollisionPointInstance>& GetPoints() { return _points; }
    std::span<const Ref<SphereCollider>> GetColliders() const { return _colliders; } // one for each sphere
    std::span<const ColliderActor> GetActorColliders() const { return _colliderActors; }
    std::span<const Ref<Collider>> GetOtherColliders() const { return _colliderOthers; } // map objects that touch it

    void TriggerEnter(Ref<Collider> other) override;
    void TriggerExit(Ref<Collider> other) override;
    void Deactivated() override;

private:
    void CreateColliders();
    void ClearContacts();

    Ref<Actor> _actor;
    uint32_t _owner = 0;
    std::vector<DynamicSphereInstance> _spheres;
    std::vector<Ref<SphereCollider>> _colliders;
    std::vector<CollisionPointInstance> _points;
    std::vector<ColliderActor> _colliderActors;
    std::vector<Ref<Collider>> _colliderOthers;
};

// Finds the actor to which a sphere's collider belongs. Returns null for all other colliders.
struct ActorColliderCache
{
    static Ref<Actor> GetActor(const Collider& collider);
    static Ref<PointInstance> GetPoint(const Collider& collider);
};
}
