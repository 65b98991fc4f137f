#include "actors/Actor.h"
#include "actors/CollisionShapes.h"
#include "actors/SphereJobs.h"
#include "physics/Queries.h"
#include "runtime/Layers.h"

// The collision spheres of an actor, what they touch, and how the actor gets past it.
namespace GameMain
{
static constexpr float SlideSpeed = 0.05f; // units per frame, along an obstacle

static void Shorten(glm::vec3& movement)
{
    if (const float length = glm::length(movement); length > SlideSpeed) movement *= SlideSpeed / length;
}

// ---- the spheres

void Actor::InitializeCollisionData()
{
    const Ref<Object> all = Object::Create("Colliders", _localTransform);
    const auto make = [&](const char* name, int32_t layer) {
        const Ref<Object> place = Object::Create(name, all);
        place->Layer = layer;
        const Ref<PointInstance> point = place->Add<PointInstance>();
        point->SetActor(Ref(*this));
        return point;
    };
    _bodyPointInstance = make("Body", Layer_Entity_Body);
    _defendingPointInstance = make("Defending", Layer_Entity_Defending);
}

void Actor::CreateCollisionInstances()
{
    if (std::exchange(_collisionInitialized, true)) return;
    for (const Ref<PointInstance>& point : {_bodyPointInstance, _defendingPointInstance})
        point->Clear();
    for (const AttachingData& data : _raceData->AttachingData)
    {
        const CollisionData& collision = data.CollisionData;
        const bool isBody = collision.CollisionType == COLLISION_TYPE_BODY;
        if (data.Type != ATTACHING_DATA_TYPE_COLLISION_DATA ||
            (!isBody && collision.CollisionType != COLLISION_TYPE_DEFENDING))
            continue;
        CollisionPointInstance piece{.BoneName = data.AttachingBoneName, .IsAttached = data.IsAttaching};
        FindBone(piece);
        (isBody ? _bodyPointInstance : _defendingPointInstance)->Add(std::move(piece), collision.SphereData);
    }
}

// Finds the bone of a sphere; again after each change of the model.
void Actor::FindBone(CollisionPointInstance& piece)
{
    if (!piece.IsAttached) piece.AttachedTransform = Host();
    if (piece.AttachedTransform) return;
    const Ref<ActorModel> model = GetModel(piece.ModelIndex);
    if (!model || !model->GetModel()) return;
    piece.Bones = model->GetModel()->InChildren<BoneAnimator>(true);
    piece.Bone = piece.Bones ? piece.Bones->Bones().Find(piece.BoneName) : -1;
    if (piece.Bone < 0 && piece.Bones && !piece.Bones->Bones().bones.empty()) piece.Bone = 0; // the root
    piece.AttachedTransform = piece.Bones ? piece.Bones->Host() : model->GetBone(piece.BoneName);
    if (!piece.AttachedTransform) piece.AttachedTransform = model->GetModel();
}

void Actor::UpdateAdvancingPoint()
{
    if (_horse) _horse->UpdateAdvancingPoint();
    SphereJobs::Advance(*_bodyPointInstance, *Host(), GetMovementPosition());
}

void Actor::UpdateCollisionPoint()
{
    for (const Ref<PointInstance>& point : {_bodyPointInstance, _defendingPointInstance})
    {
        for (CollisionPointInstance& piece : point->GetPoints())
            FindBone(piece);
        point->OnUpdate();
    }
    SphereJobs::Follow(*_defendingPointInstance, *Host());
}

void Actor::UpdateShopCollisions() // places them once, because shops aren't updated
{
    if (!IsShop()) return;
    for (const Ref<PointInstance>& point : {_bodyPointInstance, _defendingPointInstance})
        for (const Ref<SphereCollider>& collider : point->GetColliders())
            collider->SetCentre({0, 1, 0});
}

Ref<Object> Actor::CreateItemPickerCollider()
{
    if (_itemPicker) return {};
    _itemPicker = Object::Create("ItemPicker", _localTransform);
    _itemPicker->Add<SphereCollider>();
    return _itemPicker;
}

// ---- other actors

const PointInstance& Actor::CurrentPoint() const
{
    return IsAttacking() || IsWaiting() ? *_defendingPointInstance : *_bodyPointInstance;
}

std::span<const ColliderActor> Actor::GetActorCollisions() const { return CurrentPoint().GetActorColliders(); }

bool Actor::SkipActorCollision(const Actor& other)
{
    const uint32_t race = other._race;
    return other._isRealDead || (race >= 20101 && race <= 20299) || race == 30000 || race == 30001 ||
           (race >= 34001 && race <= 34099);
}

bool Actor::TestActorCollision(const ColliderActor& contact) const
{
    const PointInstance &own = CurrentPoint(), *target = contact.Target.Get();
    if (_skipCollision || !contact.Collider || !target || !contact.Actor || contact.Actor.Get() == this ||
        SkipActorCollision(*contact.Actor))
        return false;
    if (target->Host()->Layer != own.Host()->Layer || contact.SelfSphere >= own.GetSpheres().size()) return false;
    const DynamicSphereInstance& self = own.GetSpheres()[contact.SelfSphere];
    const glm::vec3 other = target->GetSpheres()[contact.TargetSphere].Position;
    // It doesn't move away from the other.
    return glm::distance(self.Position, other) <= glm::distance(self.LastPosition, other);
}

bool Actor::TestActorCollision() const
{
    return std::ranges::any_of(GetActorCollisions(),
                               [this](const ColliderActor& contact) { return TestActorCollision(contact); });
}

int32_t Actor::GetActorCollisionCount() const
{
    return int32_t(std::ranges::count_if(GetActorCollisions(),
                                         [this](const ColliderActor& contact) { return TestActorCollision(contact); }));
}

void Actor::BlockMovement()
{
    if (_horse)
        _horse->BlockMovement();
    else
        _movement = glm::vec3(0);
}

// Slides past a round obstacle. This changes the sphere and the whole movement.
void Actor::SlidePast(glm::vec3 centre, DynamicSphereInstance& sphere)
{
    const glm::vec3 aside = SphereCollisionInstance{centre}.GetCollisionMovementAdjust(sphere);
    if (aside == glm::vec3(0)) return;
    _movement += aside;
    sphere.Position += aside;
    if (glm::length(_movement) <= SlideSpeed) return;
    Shorten(_movement);
    sphere.Position = sphere.LastPosition + _movement;
}

void Actor::AdjustCollisionMovement(Actor& other)
{
    if (_horse) return _horse->AdjustCollisionMovement(other);
    if (IsAttacking()) return;
    if (other.IsStone() || other.IsDoor() || other.IsBuilding() || other.IsObject()) return BlockMovement();
    Shorten(_movement);
    for (DynamicSphereInstance& own : _bodyPointInstance->GetSpheres())
        for (const DynamicSphereInstance& theirs : std::as_const(*other._bodyPointInstance).GetSpheres())
            SlidePast(theirs.Position, own);
}

// ---- objects on the map

bool Actor::AvoidObject() { return TestObjectCollision() && AdjustCollisionMovement(); }

bool Actor::TestObjectCollision() const
{
    if (_horse) return _horse->TestObjectCollision();
    if (_skipCollision || _movement == glm::vec3(0)) return false;
    return std::ranges::any_of(_bodyPointInstance->GetOtherColliders(), [](const Ref<Collider>& one) {
        return one && one->Host()->Layer == Layer_Object_Collider;
    });
}

bool Actor::AdjustCollisionMovement() // true if there is no way past the obstacle
{
    if (_horse) return _horse->AdjustCollisionMovement();
    if (glm::dot(_movement, _movement) < 1e-10f) return true;
    Shorten(_movement);
    for (DynamicSphereInstance& sphere : _bodyPointInstance->GetSpheres())
        for (const Ref<Collider>& obstacle : _bodyPointInstance->GetOtherColliders())
            if (obstacle && RunsInto(*obstacle, sphere)) return true;
    return false;
}

bool Actor::RunsInto(const Collider& obstacle, DynamicSphereInstance& sphere)
{
    if (const auto* box = dynamic_cast<const BoxCollider*>(&obstacle))
    {
        if (box->Size().y > PlaneCollisionInstance::MostHeight)
            return OBBCollisionInstance(*box).MovementCollisionDynamicSphere(sphere);
        const PlaneCollisionInstance plane(*box);
        sphere.Position = sphere.LastPosition + plane.GetCollisionMovementAdjust(sphere);
        return plane.MovementCollisionDynamicSphere(sphere);
    }
    glm::vec3 centre;
    if (const auto* capsule = dynamic_cast<const CapsuleCollider*>(&obstacle))
        centre = capsule->Centre();
    else if (const auto* ball = dynamic_cast<const SphereCollider*>(&obstacle))
        centre = ball->Centre();
    else
        return false; // the ground has no sides
    centre = obstacle.Host()->PointToWorld(centre);
    SlidePast(centre, sphere);
    return SphereCollisionInstance{centre}.MovementCollisionDynamicSphere(sphere);
}

// ---- pushes and reach

// Returns whether a push moves this actor into the other one. The first step of the push decides.
bool Actor::TestPhysicsBlendingCollision(IActor& other)
{
    constexpr float FarApart = 8, Steps = 50;
    const glm::vec3 way = GetBlendingPosition() - other.GetInternalPosition();
    if (other.IsDead() || glm::dot(way, way) > FarApart * FarApart) return false;
    const bool isDefending = &CurrentPoint() == _defendingPointInstance.Get();
    const PointInstance& theirs = isDefending ? other.GetDefendingPointInstance() : other.GetBodyPointInstance();
    const glm::vec3 step = _physicsObject.GetLastPosition() / Steps;
    std::array<Ref<Collider>, MaxColliders> found;
    for (const DynamicSphereInstance& own : CurrentPoint().GetSpheres())
        for (const DynamicSphereInstance& sphere : theirs.GetSpheres())
        {
            const size_t count =
                OverlapSphere(sphere.Position, sphere.Radius, LayerMask(1u << theirs.Host()->Layer), found);
            if (std::any_of(found.begin(), found.begin() + count,
                            [&](const auto& one) { return ActorColliderCache::GetPoint(*one).Get() == &theirs; }))
                return glm::distance(own.Position, sphere.Position) >=
                       glm::distance(own.Position + step, sphere.Position);
        }
    return false;
}

bool Actor::IsClickableDistanceDestEntity(const Actor& target, float distance) const
{
    return std::ranges::any_of(
        std::as_const(*target._defendingPointInstance).GetSpheres(), [&](const DynamicSphereInstance& sphere) {
            return glm::length(glm::vec2(sphere.Position.x - _pixelPosition.x, sphere.Position.z - _pixelPosition.z)) <
                   sphere.Radius + distance;
        });
}
}
