#include "actors/Actor.h"
#include "entities/IGameEntity.h"
#include "physics/Queries.h"
#include "runtime/Clock.h"
#include "runtime/Layers.h"
#include "webapi/RemoteConfig.h"
#include "world/MapManager.h"

// Detects who is hit by the attacks of an actor. The effects of a hit are in ActorReactions.cpp.
namespace GameMain
{
// The victim that reaches the limit isn't hit any more, so 16 means 15 hits. A limit of an attack (HitLimitCount)
// counts in the same way, except that a weapon always hits its first victim.
static constexpr size_t DefaultHitLimit = 16;

static size_t HitLimitOf(const AttackData& attack)
{
    return attack.HitLimitCount > 0 ? size_t(attack.HitLimitCount) : DefaultHitLimit;
}

static float AttackRange() // of the current server
{
    static const API::RemoteGameConfig defaults;
    return (API::RemoteConfig::Instantiated() ? API::RemoteConfig::Instance().GetCurrentServer() : defaults)
        .AttackRange;
}

bool Actor::IsInSplashTime() const { return _splashArea.DisappearingTime > Clock::Time(); }
bool Actor::IsInvisible() const { return _isDead || Clock::Time() < _hitProtectionEnd; }
bool Actor::IsInSafe() const
{
    return MapManager::Instantiated() &&
           MapManager::Instance().IsAttrOn(_pixelPosition.x, _pixelPosition.z, AttrFlags::BanPK);
}

bool Actor::IsValidAttacking() const
{
    if (!_raceMotionData || !_raceMotionData->IsAttackingMotion) return false;
    const float elapsed = GetAttackingElapsedTime();
    return std::ranges::any_of(_raceMotionData->MotionAttackData.HitDataContainer, [elapsed](const HitData& window) {
        return window.AttackStartTime <= elapsed && elapsed <= window.AttackEndTime;
    });
}

void Actor::ClearHitData()
{
    _hitData.clear();
    _hitBoxList.clear();
    _hitPositionList.clear();
}

bool Actor::AttackingProcess()
{
    Ref<Actor> victim = SplashAttackProcess();
    if (!victim) victim = NormalAttackProcess();
    if (victim) PlayHitSoundFor(*victim); // one sound, even for several victims
    return bool(victim);
}

void Actor::PlayHitSoundFor(const Actor& victim) const
{
    if (victim.IsStone())
        PlayHitSound("stone");
    else
        PlayHitSound(victim.IsDoor() || victim.IsBuilding() ? "wood" : "flesh");
}

// Returns the actor to which a collider belongs if this actor can hit it now, otherwise null. IsInvisible() isn't about
// sight here: it means dead, or protected after a hit.
Ref<Actor> Actor::FindVictim(const Collider& collider) const
{
    const Ref<Actor> victim = ActorColliderCache::GetActor(collider);
    if (!victim || victim.Get() == this || victim->IsInvisible() || !_entity || !victim->_entity) return {};
    return _entity->IsAttackable(*victim->_entity) && !victim->IsInSafe() ? victim : nullptr;
}

// ---- areas

void Actor::OpenSplashArea(const MotionEventDataAttack& event)
{
    _splashArea = {.IsEnableHitProcess = event.IsEnableHitProcess,
                   .Skill = _motion.Skill,
                   .MotionKey = _motion.MotionKey,
                   .DisappearingTime = Clock::Time() + double(event.DurationTime),
                   .Attack = event.AttackData};
    constexpr glm::vec3 Up(0, 1, 0);
    const glm::quat turn = glm::angleAxis(glm::radians(_currentRotation), Up);
    const glm::vec3 step =
        glm::angleAxis(glm::radians(_advancingRotation), Up) * (_horse ? *_horse : *this).GetMotionMovementPosition();
    for (const SphereData& sphere : event.CollisionData.SphereData) // in metres, unlike the capsules of weapons
    {
        const glm::vec3 offset = sphere.Position * glm::vec3(-1, 1, 1); // the files have left and right swapped
        const glm::vec3 centre = _pixelPosition + turn * offset;
        _splashArea.SphereInstances.push_back({centre, sphere.Radius});
        const bool couldSkipVictims = glm::length(step) > sphere.Radius; // the attacker moves far in this frame
        if (couldSkipVictims) _splashArea.SphereInstances.push_back({centre - step, sphere.Radius});
    }
    // Hits at once: with slow frames, the area may have ended by the next one.
    const Ref<Actor> victim = IsInSafe() ? nullptr : SplashAttackProcess();
    if (victim) PlayHitSoundFor(*victim);
}

// Returns one of the victims, or null.
Ref<Actor> Actor::SplashAttackProcess()
{
    constexpr float RadiusScale = 1.5f; // areas reach farther than the files say
    if (!IsInSplashTime()) return {};
    const AttackData& attack = _splashArea.Attack;
    const bool hitsOnlyTarget = attack.AttackType == ATTACK_TYPE_SNIPE && _flyTarget.IsObject();
    HittingActorList& victims = _splashArea.HittingActors;
    Ref<Actor> lastVictim;
    for (const AreaSphere& sphere : _splashArea.SphereInstances)
    {
        std::array<Ref<Collider>, MaxColliders> found;
        const size_t count = OverlapSphere(sphere.Position, sphere.Radius * RadiusScale, {1u << Layer_Entity_Defending},
                                           found, Per::Object);
        for (const Ref<Collider>& collider : std::span(found).first(count))
        {
            const Ref<Actor> victim = collider ? FindVictim(*collider) : nullptr;
            if (!victim || std::ranges::find(victims, victim) != victims.end()) continue;
            if (hitsOnlyTarget && !IsSameFlyTarget(*victim)) continue;
            victims.push_back(victim);
            if (victims.size() >= HitLimitOf(attack)) continue;
            _attackPosition = _pixelPosition;
            ProcessDataAttackSuccess(attack, *victim, ClosestPoint(*collider, sphere.Position), _splashArea.Skill,
                                     _splashArea.IsEnableHitProcess);
            lastVictim = victim;
        }
    }
    return lastVictim;
}

// ---- attacks with a weapon

// The distance from the weapon within which it hits. Short weapons get a wider radius.
static float HitRadiusOf(EnumAnimationMode mode)
{
    switch (mode)
    {
    case MODE_ONEHAND_SWORD:
    case MODE_DUALHAND_SWORD:
    case MODE_FAN:
    case MODE_BELL: return AttackRange() * 3;
    case MODE_HORSE_BELL: return AttackRange() * 1.5f;
    default: return AttackRange();
    }
}

// Tests all positions of the weapon since the last frame. Returns one of the victims, or null.
Ref<Actor> Actor::NormalAttackProcess()
{
    // Doesn't depend on IsValidAttacking(): a slow frame may begin during an attack and end after it.
    if (!_raceMotionData || !_raceMotionData->IsAttackingMotion) return {};
    const auto motion = _raceMotionData; // keeps it alive while victims react
    const MotionAttackData& attack = motion->MotionAttackData;
    if (_hitBoxList.empty()) ReserveHitBoxes(attack);

    const float now = GetAttackingElapsedTime(), lastFrame = now - Clock::Delta() * _motion.SpeedRatio;
    Ref<Actor> lastVictim;
    for (const HitData& window : attack.HitDataContainer)
        for (size_t i = window.FindIndexOfTime(lastFrame); i < window.HitCapsules.size(); ++i)
        {
            const HitDataCapsule& capsule = window.HitCapsules[i];
            if (capsule.Time > now) break;
            if (capsule.IsForPlayers && !IsPoly()) continue;
            if (const Ref<Actor> victim = HitWithCapsule(attack, window, capsule)) lastVictim = victim;
        }
    return lastVictim;
}

void Actor::ReserveHitBoxes(const MotionAttackData& attack) // saves allocations during the attack
{
    size_t capsules = 32; // spare ones: loops of the motion, and rounding between frames, repeat some
    for (const HitData& window : attack.HitDataContainer)
        capsules += window.HitCapsules.size();
    _hitBoxList.reserve(capsules);
}

// Returns the body of the character that a skill is aimed at, if it is still near.
static Ref<Collider> FindTargetBody(const FlyTarget& aim, glm::vec3 attacker)
{
    constexpr float MaxDistance = 3.5f; // metres
    const auto* target = aim.IsObject() ? dynamic_cast<const Actor*>(aim.GetFlyTarget()) : nullptr;
    if (!target || glm::distance(target->GetInternalPosition(), attacker) > MaxDistance) return {};
    const auto bodies = target->GetDefendingPointInstance().GetColliders();
    return bodies.empty() ? Ref<Collider>() : Ref<Collider>(bodies[0]);
}

// Moves a point of the weapon up or down with the ground below it. Otherwise an attack would miss victims who stand
// higher or lower than the attacker.
glm::vec3 Actor::FollowGround(glm::vec3 point) const
{
    if (MapManager::Instantiated() && MapManager::Instance().IsMapReady())
        point.y += MapManager::Instance().GetHeight(point.x, point.z) - _pixelPosition.y;
    return point;
}

// Returns whether an attack window can hit the victim now. If so, it can't hit the same victim again for a while.
bool Actor::TryRegisterHit(const Ref<Actor>& victim, const MotionAttackData& attack, const HitData& window)
{
    const double until = Clock::Time() + double(attack.InvisibleTime);
    const auto earlier = std::ranges::find_if(
        _hitData, [&](const HitDataEntry& entry) { return entry.Window == &window && entry.Actor == victim; });
    if (earlier == _hitData.end())
    {
        _hitData.push_back({&window, victim, until});
        return true;
    }
    if (attack.MotionType == MOTION_TYPE_COMBO || earlier->Until > Clock::Time()) return false;
    earlier->Until = until;
    return true;
}

// Hits everybody near one position of the weapon. Returns one of the victims, or null.
Ref<Actor> Actor::HitWithCapsule(const MotionAttackData& attack, const HitData& window, const HitDataCapsule& capsule)
{
    constexpr float MetresPerCentimetre = 0.01f; // the file has centimetres
    constexpr float HeightInSaddle = 100;        // centimetres
    glm::vec3 grip = capsule.Start;
    if (_motionMode == MODE_HORSE_BELL) grip.y = HeightInSaddle; // blades reach down to the ground
    const glm::vec3 tip = grip + (capsule.End - grip) * GetReachScale();
    const glm::vec3 start = FollowGround(_localTransform->PointToWorld(grip * MetresPerCentimetre));
    const glm::vec3 end = FollowGround(_localTransform->PointToWorld(tip * MetresPerCentimetre));
    const float radius = HitRadiusOf(_motionMode);
    // The two positions are the ends of the weapon, not two moments as for other spheres.
    _hitBoxList.push_back({.Position = end, .LastPosition = start, .BasePosition = capsule.Start, .Radius = radius});

    std::array<Ref<Collider>, MaxColliders + 1> found;
    size_t count = OverlapCapsule(start, end, radius, {1u << Layer_Entity_Defending},
                                  std::span(found).first(MaxColliders), Per::Object);
    const bool isSkill = attack.MotionType != MOTION_TYPE_NORMAL && attack.MotionType != MOTION_TYPE_COMBO;
    const bool isSecondHalf = capsule.Time * 2 >= window.AttackStartTime + window.AttackEndTime;
    if (isSkill && isSecondHalf) // also hits its target if that has moved a little
        if (const Ref<Collider> body = FindTargetBody(_flyTarget, _pixelPosition)) found[count++] = body;

    const size_t limit = isSkill ? HitLimitOf(attack) : DefaultHitLimit;
    Ref<Actor> lastVictim;
    for (const Ref<Collider>& collider : std::span(found).first(count))
    {
        const Ref<Actor> victim = collider ? FindVictim(*collider) : nullptr;
        if (!victim || !TryRegisterHit(victim, attack, window)) continue;
        const auto victims = size_t(std::ranges::count(_hitData, &window, &HitDataEntry::Window));
        if (victims > 1 && victims >= limit) break;
        ProcessDataAttackSuccess(attack, *victim, ClosestPoint(*collider, start), _motion.Skill, true);
        lastVictim = victim;
    }
    return lastVictim;
}
}
