#pragma once
#include "animation/BoneAnimator.h"
#include "physics/Collider.h"
#include "races/RaceData.h"
#include <span>

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// A sphere of a body in the world, and where it was before.
struct DynamicSphereInstance
{
    glm::vec3 Position{0}, LastPosition{0};
    glm::vec3 BasePosition{0}; // seen from its bone or the actor
    float Radius = 0;
};

// A point that follows a sphere's middle.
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
    Ref<Object> AttachedTransform{}; // the bone's, or that of the body
    Ref<BoneAnimator> Bones{};       // then the bone needs no transform of its own
    int Bone = -1;
    uint32_t First = 0, Count = 0; // of the point's spheres

    const Object& Body(const Object& actor) const
    { return AttachedTransform ? *AttachedTransform : actor; } // NOLINT(bugprone-return-const-ref-from-parameter): actors outlive it
    BonePlace Place() const { return AttachedTransform && Bone >= 0 && Bones ? Bones->PlaceOf(Bone) : BonePlace(); } // in the body
};

// A sphere of another actor that touches one of ours.
class PointInstance;
struct ColliderActor
{
    Ref<SphereCollider> Collider; // the other one's
    Ref<GameMain::Actor> Actor;
    Ref<PointInstance> Target;
    uint32_t TargetSphere = 0, SelfSphere = 0;
};

// The spheres of an actor that touch others ("Body"), or those that can be hit ("Defending"), and what touches them. All are colliders on its one object.
class PointInstance final : public Component
{
public:
    void SetActor(Ref<Actor> actor) { _actor = actor; }
    Ref<Actor> GetActor() const { return _actor; }
    void SetOwner(uint32_t vid); // of the colliders
    void Add(CollisionPointInstance piece, const std::vector<SphereData>& spheres);
    void Clear();    // the spheres go, also from the lists of those that they touch
    void OnUpdate(); // the colliders go to their spheres; new ones stand where their bones are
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

// Whose sphere a collider is. None for all others.
struct ActorColliderCache
{
    static Ref<Actor> GetActor(const Collider& collider);
    static Ref<PointInstance> GetPoint(const Collider& collider);
};
}
