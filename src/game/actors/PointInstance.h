#pragma once
#include "animation/BoneAnimator.h"
#include "physics/Collider.h"
#include "races/RaceData.h"
#include <span>

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// A sphere of a body in the scene, and its position before.
struct DynamicSphereInstance
{
    glm::vec3 Position{0}, LastPosition{0};
    glm::vec3 BasePosition{0}; // relative to its bone or the actor
    float Radius = 0;
};

// A point that follows the centre of a sphere.
struct PointInstanceData
{
    glm::vec3 Position{0}, Sphere{0};
    void Update() { Position = Sphere; }
};

// Spheres that move with one bone, or with the actor.
struct CollisionPointInstance
{
    EnumPart ModelIndex = PART_MAIN;
    std::string BoneName;
    bool IsAttached = false;         // to a bone
    Ref<Object> AttachedTransform{}; // the transform of the bone or the body
    Ref<BoneAnimator> Bones{};       // if set, the bone needs no transform of its own
    int Bone = -1;
    uint32_t First = 0, Count = 0; // range in the spheres of the PointInstance

    const Object& Body(const Object& actor) const
    {
        return AttachedTransform ? *AttachedTransform : actor;
    } // NOLINT(bugprone-return-const-ref-from-parameter): actors outlive it
    // Relative to the body.
    BonePlace Place() const { return AttachedTransform && Bone >= 0 && Bones ? Bones->PlaceOf(Bone) : BonePlace(); }
};

// A sphere of another actor that touches one of this actor.
class PointInstance;
struct ColliderActor
{
    Ref<SphereCollider> Collider; // of the other actor
    Ref<GameMain::Actor> Actor;
    Ref<PointInstance> Target;
    uint32_t TargetSphere = 0, SelfSphere = 0;
};

// The spheres of an actor that touch others ("Body") or can be hit ("Defending"), and what touches them. All are
// colliders on the component's own object.
class PointInstance final : public Component
{
public:
    void SetActor(Ref<Actor> actor) { _actor = actor; }
    Ref<Actor> GetActor() const { return _actor; }
    void SetOwner(uint32_t vid); // sets the owner of the colliders
    void Add(CollisionPointInstance piece, const std::vector<SphereData>& spheres);
    void Clear();    // removes the spheres, also from the contacts of others
    void OnUpdate(); // moves the colliders to their spheres; creates missing ones at their bones
    bool IsPlaced() const { return _colliders.size() == _spheres.size(); }

    std::vector<DynamicSphereInstance>& GetSpheres() { return _spheres; }
    std::span<const DynamicSphereInstance> GetSpheres() const { return _spheres; }
    std::vector<CollisionPointInstance>& GetPoints() { return _points; }
    std::span<const Ref<SphereCollider>> GetColliders() const { return _colliders; } // one for each sphere
    std::span<const ColliderActor> GetActorColliders() const { return _colliderActors; }
    std::span<const Ref<Collider>> GetOtherColliders() const { return _colliderOthers; } // map objects

    void TriggerEnter(Ref<Collider> other) override;
    void TriggerExit(Ref<Collider> other) override;
    void Deactivated() override;

private:
    void MakeColliders();
    void LeaveOthers();

    Ref<Actor> _actor;
    uint32_t _owner = 0;
    std::vector<DynamicSphereInstance> _spheres;
    std::vector<Ref<SphereCollider>> _colliders;
    std::vector<CollisionPointInstance> _points;
    std::vector<ColliderActor> _colliderActors;
    std::vector<Ref<Collider>> _colliderOthers;
};

// Finds the actor whose sphere a collider is; null for all other colliders.
struct ActorColliderCache
{
    static Ref<Actor> GetActor(const Collider& collider);
    static Ref<PointInstance> GetPoint(const Collider& collider);
};
}
