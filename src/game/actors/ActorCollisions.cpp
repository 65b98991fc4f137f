#include "actors/Actor.h"
#include "actors/CollisionShapes.h"
#include "actors/SphereJobs.h"
#include "physics/Queries.h"
#include "runtime/Layers.h"
#include <cfloat>

// The collision spheres of an actor, what they touch, and how the actor gets past it.
namespace GameMain
{
static constexpr float SlideSpeed = 0.05f; // metres per frame, along an obstacle; slower at low frame rates

static void LimitToSlideSpeed(glm::vec3& movement)
{
    if (const float length = glm::length(movement); length > SlideSpeed) movement *= SlideSpeed / length;
}

// ---- collision spheres

void Actor::InitializeCollisionData()
{
    const Ref<Object> parent = Object::Create("Colliders", _localTransform);
    const auto create = [&](const char* name, int32_t layer) {
        const Ref<Object> holder = Object::Create(name, parent);
        holder->Layer = layer;
        const Ref<PointInstance> spheres = holder->Add<PointInstance>();
        spheres->SetActor(Ref(*this));
        return spheres;
    };
    _bodySpheres = create("Body", Layer_Entity_Body);
    _defendingSpheres = create("Defending", Layer_Entity_Defending);
}

void Actor::CreateCollisionSpheres()
{
    if (_hasCollisionSpheres) return;
    _hasCollisionSpheres = true;
    _bodySpheres->Clear();
    _defendingSpheres->Clear();
    for (const AttachingData& data : _raceData->AttachingData)
    {
        if (data.Type != ATTACHING_DATA_TYPE_COLLISION_DATA) continue;
        const EnumCollisionType type = data.CollisionData.CollisionType;
        if (type != COLLISION_TYPE_BODY && type != COLLISION_TYPE_DEFENDING) continue;
        CollisionPointInstance group{.BoneName = data.AttachingBoneName, .IsAttached = data.IsAttaching};
        FindBone(group);
        const Ref<PointInstance>& spheres = type == COLLISION_TYPE_BODY ? _bodySpheres : _defendingSpheres;
        spheres->Add(std::move(group), data.CollisionData.SphereData);
    }
}

// Finds the bone that a group of spheres follows, unless it is known. A change of the model destroys the known one.
// Without such a bone the spheres follow the root bone, and without a skeleton the model.
void Actor::FindBone(CollisionPointInstance& group)
{
    if (!group.IsAttached) group.AttachedTransform = Host();
    if (group.AttachedTransform) return;
    const Ref<ActorModel> holder = GetModel(group.ModelIndex);
    if (!holder || !holder->GetModel()) return;
    group.Bones = holder->GetModel()->FindInChildren<BoneAnimator>(true);
    if (!group.Bones)
    {
        const Ref<Object> bone = holder->GetBone(group.BoneName);
        group.Bone = -1;
        group.AttachedTransform = bone ? bone : holder->GetModel();
        return;
    }
    constexpr int Root = 0;
    group.Bone = group.Bones->Bones().Find(group.BoneName);
    if (group.Bone < 0 && !group.Bones->Bones().bones.empty()) group.Bone = Root;
    group.AttachedTransform = group.Bones->Host();
}

void Actor::UpdateAdvancingPoint()
{
    if (_horse) _horse->UpdateAdvancingPoint();
    SphereJobs::Advance(*_bodySpheres, *Host(), GetMovementPosition());
}

void Actor::UpdateCollisionPoint()
{
    for (const Ref<PointInstance>& spheres : {_bodySpheres, _defendingSpheres})
    {
        for (CollisionPointInstance& group : spheres->GetPoints())
            FindBone(group);
        spheres->OnUpdate();
    }
    SphereJobs::Follow(*_defendingSpheres, *Host()); // UpdateAdvancingPoint() moves those of the body
}

void Actor::UpdateShopCollisions() // places them once, because shops aren't updated
{
    if (!IsShop()) return;
    for (const Ref<PointInstance>& spheres : {_bodySpheres, _defendingSpheres})
        for (const Ref<SphereCollider>& collider : spheres->GetColliders())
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

// The spheres that collide with other actors. Attackers use the defending ones, also while they wait between attacks:
// those of most monsters are larger than the body, which keeps attackers outside of it.
const PointInstance& Actor::ActiveSpheres() const
{
    return IsAttacking() || IsWaiting() ? *_defendingSpheres : *_bodySpheres;
}

std::span<const ColliderActor> Actor::GetActorCollisions() const { return ActiveSpheres().GetActorColliders(); }

bool Actor::SkipActorCollision(const Actor& other)
{
    struct RaceRange
    {
        uint32_t First, Last;
    };
    // Newer pets, from 34100 on, aren't skipped.
    constexpr RaceRange Mounts{20101, 20299}, MarketStalls{30000, 30001}, Pets{34001, 34099};
    const auto isOneOf = [&](const RaceRange& range) {
        return other._race >= range.First && other._race <= range.Last;
    };
    return other._isDead || isOneOf(Mounts) || isOneOf(MarketStalls) || isOneOf(Pets);
}

bool Actor::TestActorCollision(const ColliderActor& contact) const
{
    const Ref<GameMain::Actor>& other = contact.Actor;
    if (_skipCollision || !contact.Collider || !contact.Target || !other) return false;
    if (other.Get() == this || SkipActorCollision(*other)) return false;

    const PointInstance &own = ActiveSpheres(), &theirs = *contact.Target;
    if (theirs.Host()->Layer != own.Host()->Layer || contact.SelfSphere >= own.GetSpheres().size()) return false;
    const DynamicSphereInstance& sphere = own.GetSpheres()[contact.SelfSphere];
    const glm::vec3 obstacle = theirs.GetSpheres()[contact.TargetSphere].Position;
    const bool movesAway = glm::distance(sphere.Position, obstacle) > glm::distance(sphere.LastPosition, obstacle);
    return !movesAway;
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

// Slides past a round obstacle. This changes the position of the sphere and the movement of the whole actor.
void Actor::SlidePast(glm::vec3 obstacleCentre, DynamicSphereInstance& sphere)
{
    const glm::vec3 sideStep = SphereCollisionInstance{obstacleCentre}.GetCollisionMovementAdjust(sphere);
    if (sideStep == glm::vec3(0)) return;
    _movement += sideStep;
    LimitToSlideSpeed(_movement);
    // The step may still lead a little towards the centre, if the actor walks straight at it. That would stop the
    // actor.
    const glm::vec3 towardsCentre = NormalizedOrZero((obstacleCentre - sphere.LastPosition) * glm::vec3(1, 0, 1));
    _movement -= towardsCentre * std::max(0.0f, glm::dot(_movement, towardsCentre));
    sphere.Position = sphere.LastPosition + _movement;
}

void Actor::AdjustCollisionMovement(Actor& other)
{
    if (_horse) return _horse->AdjustCollisionMovement(other);
    if (IsAttacking()) return;
    if (other.IsStone() || other.IsDoor() || other.IsBuilding() || other.IsObject()) return BlockMovement();
    LimitToSlideSpeed(_movement);
    // Only the two closest spheres count: side steps from several would cancel each other out, or lead back.
    DynamicSphereInstance* closest = nullptr;
    glm::vec3 obstacle(0);
    float minGap = FLT_MAX;
    for (DynamicSphereInstance& own : _bodySpheres->GetSpheres())
        for (const DynamicSphereInstance& theirs : std::as_const(*other._bodySpheres).GetSpheres())
        {
            const float gap = glm::distance(own.LastPosition, theirs.Position) - own.Radius - theirs.Radius;
            if (gap >= minGap) continue;
            minGap = gap;
            closest = &own;
            obstacle = theirs.Position;
        }
    if (!closest) return;
    SlidePast(obstacle, *closest);
    for (DynamicSphereInstance& sphere : _bodySpheres->GetSpheres())
        sphere.Position = sphere.LastPosition + _movement;
}

// ---- objects on the map

bool Actor::AvoidObject() { return TestObjectCollision() && !SlidePastObjects(); }

bool Actor::TestObjectCollision() const
{
    if (_horse) return _horse->TestObjectCollision();
    if (_skipCollision || _movement == glm::vec3(0)) return false;
    return std::ranges::any_of(_bodySpheres->GetOtherColliders(), [](const Ref<Collider>& obstacle) {
        return obstacle && obstacle->Host()->Layer == Layer_Object_Collider;
    });
}

// Changes the movement so that it slides past the objects it touches. Returns false if one of them stops it.
bool Actor::SlidePastObjects()
{
    constexpr float MinMovementSquared = 1e-10f;
    if (_horse) return _horse->SlidePastObjects();
    if (glm::dot(_movement, _movement) < MinMovementSquared) return false;
    LimitToSlideSpeed(_movement);
    for (DynamicSphereInstance& sphere : _bodySpheres->GetSpheres())
        for (const Ref<Collider>& obstacle : _bodySpheres->GetOtherColliders())
            if (obstacle && !SlidePastObject(*obstacle, sphere)) return false;
    return true;
}

bool Actor::SlidePastObject(const Collider& obstacle, DynamicSphereInstance& sphere)
{
    if (const auto* box = dynamic_cast<const BoxCollider*>(&obstacle))
    {
        if (box->Size().y > PlaneCollisionInstance::MaxHeight)
            return !OBBCollisionInstance(*box).MovementCollisionDynamicSphere(sphere);
        const PlaneCollisionInstance plane(*box); // tested where the sphere stands, without its movement
        sphere.Position = sphere.LastPosition + plane.GetCollisionMovementAdjust(sphere);
        return !plane.MovementCollisionDynamicSphere(sphere);
    }
    glm::vec3 centre;
    if (const auto* capsule = dynamic_cast<const CapsuleCollider*>(&obstacle))
        centre = capsule->Centre();
    else if (const auto* ball = dynamic_cast<const SphereCollider*>(&obstacle))
        centre = ball->Centre();
    else
        return true; // the ground stops nobody
    centre = obstacle.Host()->PointToWorld(centre);
    SlidePast(centre, sphere);
    return !SphereCollisionInstance{centre}.MovementCollisionDynamicSphere(sphere);
}

// ---- pushes and reach

// Returns whether a push moves this actor towards the other one, if that is near. The first step of the push and the
// first pair of spheres decide.
bool Actor::TestPhysicsBlendingCollision(IActor& other)
{
    constexpr float MaxDistance = 8; // metres
    constexpr float Steps = 50;      // of a whole push
    if (other.IsDead() || glm::distance(GetBlendingPosition(), other.GetInternalPosition()) > MaxDistance) return false;
    const bool isDefending = &ActiveSpheres() == _defendingSpheres.Get();
    const PointInstance& theirs = isDefending ? other.GetDefendingPointInstance() : other.GetBodyPointInstance();
    const glm::vec3 step = _physicsObject.GetLastPosition() / Steps; // from the offset of the whole push
    std::array<Ref<Collider>, MaxColliders> found;
    for (const DynamicSphereInstance& own : ActiveSpheres().GetSpheres())
        for (const DynamicSphereInstance& sphere : theirs.GetSpheres())
        {
            const size_t count =
                OverlapSphere(sphere.Position, sphere.Radius, LayerMask(1u << theirs.Host()->Layer), found);
            const bool hasCollider =
                std::ranges::any_of(std::span(found).first(count), [&](const Ref<Collider>& collider) {
                    return ActorColliderCache::GetPoint(*collider).Get() == &theirs;
                });
            if (!hasCollider) continue; // it is disabled
            const float before = glm::distance(own.Position, sphere.Position),
                        after = glm::distance(own.Position + step, sphere.Position);
            return before >= after;
        }
    return false;
}

bool Actor::IsClickableDistanceDestEntity(const Actor& target, float distance) const
{
    const std::span<const DynamicSphereInstance> spheres = std::as_const(*target._defendingSpheres).GetSpheres();
    return std::ranges::any_of(spheres, [&](const DynamicSphereInstance& sphere) {
        const glm::vec3 offset = sphere.Position - _pixelPosition;
        return glm::length(glm::vec2(offset.x, offset.z)) < sphere.Radius + distance;
    });
}
}
