#include "actors/Actor.h"
#include "actors/Effects.h"
#include "core/Log.h"
#include "drawing/Outline.h"
#include "entities/IGameEntity.h"
#include "physics/Queries.h"
#include "runtime/Clock.h"
#include "runtime/Layers.h"
#include "webapi/RemoteConfig.h"
#include "world/MapManager.h"

// Detects who is hit by the attacks of an actor. The effects of a hit are in ActorReactions.cpp.
namespace GameMain
{
static constexpr size_t MostVictims = 16; // minus one: the victim that fills the list isn't hit

static const API::RemoteGameConfig& Settings()
{
    static const API::RemoteGameConfig plain;
    return API::RemoteConfig::Instantiated() ? API::RemoteConfig::Instance().GetCurrentServer() : plain;
}

bool Actor::IsInSplashTime() const { return _splashArea.DisappearingTime > Clock::Time(); }
bool Actor::IsInvisible() const { return _isRealDead || Clock::Time() < _invisibleTime; }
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
    const Ref<Actor> victim = SplashAttackProcess();
    return PlayHitSoundFor(victim ? victim : NormalAttackProcess());
}

bool Actor::PlayHitSoundFor(const Ref<Actor>& victim) const // one sound, even for several victims
{
    if (victim) PlayHitSound(victim->IsStone() ? "stone" : victim->IsDoor() || victim->IsBuilding() ? "wood" : "flesh");
    return bool(victim);
}

Ref<Actor> Actor::VictimOf(const Collider& collider) const
{
    const Ref<Actor> victim = ActorColliderCache::GetActor(collider);
    if (!victim || victim.Get() == this || victim->IsInvisible() || !_entity || !victim->_entity) return {};
    return _entity->IsAttackable(*victim->_entity) && !victim->IsInSafe() ? victim : nullptr;
}

// ---- areas

void Actor::OpenSplashArea(const MotionEventDataAttack& event)
{
    _splashArea.IsEnableHitProcess = event.IsEnableHitProcess;
    _splashArea.Skill = _motion.Skill;
    _splashArea.MotionKey = _motion.MotionKey;
    _splashArea.DisappearingTime = Clock::Time() + double(event.DurationTime);
    _splashArea.Attack = event.AttackData;
    _splashArea.HittingActors.clear();
    _splashArea.SphereInstances.clear();
    const float turn = glm::radians(_curRotation - 90), sin = std::sin(turn), cos = std::cos(turn);
    const glm::vec3 step = glm::angleAxis(glm::radians(_advancingRotation), glm::vec3(0, 1, 0)) *
                           (_horse ? *_horse : *this).GetMotionMovementPosition();
    for (const SphereData& sphere : event.CollisionData.SphereData)
    {
        const glm::vec3 p = sphere.Position; // ahead is -z; left and right are swapped
        _splashArea.SphereInstances.push_back(
            {_pixelPosition + glm::vec3(p.x * sin + p.z * cos, p.y, p.x * cos - p.z * sin), sphere.Radius});
        if (glm::length(step) > sphere.Radius) // a long step would carry the attacker past the victims
            _splashArea.SphereInstances.push_back({_splashArea.SphereInstances.back().Position - step, sphere.Radius});
    }
    if (!IsInSafe()) PlayHitSoundFor(SplashAttackProcess()); // with slow frames, the next frame comes after its end
}

Ref<Actor> Actor::SplashAttackProcess()
{
    constexpr float Wider = 1.5f;
    if (!IsInSplashTime()) return {};
    const AttackData& attack = _splashArea.Attack;
    const size_t limit = attack.HitLimitCount > 0 ? size_t(attack.HitLimitCount) : MostVictims;
    HittingActorList& list = _splashArea.HittingActors;
    Ref<Actor> met;
    for (const AreaSphere& sphere : _splashArea.SphereInstances)
    {
        std::array<Ref<Collider>, MaxColliders> found;
        const size_t count =
            OverlapSphere(sphere.Position, sphere.Radius * Wider, {1u << Layer_Entity_Defending}, found, Per::Object);
        for (const Ref<Collider>& collider : std::span(found).first(count))
        {
            const Ref<Actor> victim = collider ? VictimOf(*collider) : nullptr;
            if (!victim || std::ranges::find(list, victim, &HittingActor::Actor) != list.end()) continue;
            if (attack.AttackType == ATTACK_TYPE_SNIPE && _flyTarget.IsObject() && !IsSameFlyTarget(*victim)) continue;
            list.push_back({victim, Clock::Time() + double(attack.InvisibleTime)});
            if (list.size() >= limit) continue;
            _atkPixelPosition = _pixelPosition;
            ProcessDataAttackSuccess(attack, *victim, ClosestPoint(*collider, sphere.Position), _splashArea.Skill,
                                     _splashArea.IsEnableHitProcess);
            met = victim;
        }
    }
    return met;
}

// ---- attacks with a weapon

static float RangeOf(EnumAnimationMode mode)
{
    const float range = Settings().AttackRange;
    switch (mode)
    {
    case MODE_ONEHAND_SWORD:
    case MODE_DUALHAND_SWORD:
    case MODE_FAN:
    case MODE_BELL: return range * 3;
    case MODE_HORSE_BELL: return range * 1.5f;
    default: return range;
    }
}

Ref<Actor> Actor::NormalAttackProcess()
{
    if (!_raceMotionData || !_raceMotionData->IsAttackingMotion)
        return {};                       // a slow frame may begin during an attack and end after it
    const auto motion = _raceMotionData; // keeps it alive while victims react
    const MotionAttackData& attack = motion->MotionAttackData;
    const float now = GetAttackingElapsedTime(), before = now - Clock::Delta() * _motion.SpeedRatio;
    if (_hitBoxList.empty()) // room for the whole attack; a hit stops the motion, which repeats some capsules
    {
        size_t capsules = 32;
        for (const HitData& window : attack.HitDataContainer)
            capsules += window.HitCapsules.size();
        _hitBoxList.reserve(capsules);
    }
    Ref<Actor> met;
    for (const HitData& window : attack.HitDataContainer)
        for (size_t i = window.FindIndexOfTime(before);
             i < window.HitCapsules.size() && window.HitCapsules[i].Time <= now; ++i)
            if (const Ref<Actor> victim = HitWithCapsule(attack, window, window.HitCapsules[i])) met = victim;
    return met;
}

// Returns the body of the character that a skill is aimed at, if it is still near. The second half of a skill
// always hits it, wherever it has moved since.
static Ref<Collider> BodyOfMeant(const FlyTarget& aim, glm::vec3 from)
{
    constexpr float Reach = 3.5f;
    const auto* meant = aim.IsObject() ? dynamic_cast<const Actor*>(aim.GetFlyTarget()) : nullptr;
    if (!meant || glm::distance(meant->GetInternalPosition(), from) > Reach) return {};
    const auto bodies = meant->GetDefendingPointInstance().GetColliders();
    return bodies.empty() ? Ref<Collider>() : Ref<Collider>(bodies[0]);
}

// Moves a point with the height of the ground. Otherwise an attack would miss victims who stand higher or lower.
glm::vec3 Actor::OverGround(glm::vec3 place) const
{
    if (MapManager::Instantiated() && MapManager::Instance().IsMapReady())
        place.y += MapManager::Instance().GetHeight(place.x, place.z) - _pixelPosition.y;
    return place;
}

Ref<Actor> Actor::HitWithCapsule(const MotionAttackData& attack, const HitData& window, const HitDataCapsule& capsule)
{
    constexpr float Metres = 0.01f, HeightInSaddle = 100;
    glm::vec3 start = capsule.Start;
    if (_motionMode == MODE_HORSE_BELL) start.y = HeightInSaddle;
    const glm::vec3 end = start + (capsule.End - start) * GetReachScale();
    const glm::vec3 p0 = OverGround(_localTransform->PointToWorld(start * Metres)),
                    p1 = OverGround(_localTransform->PointToWorld(end * Metres));
    const float radius = RangeOf(_motionMode);
    _hitBoxList.push_back({p1, p0, capsule.Start, radius});

    std::array<Ref<Collider>, MaxColliders + 1> found;
    size_t count = OverlapCapsule(p0, p1, radius, {1u << Layer_Entity_Defending}, std::span(found).first(MaxColliders),
                                  Per::Object);
    const bool isSkill = attack.MotionType != MOTION_TYPE_NORMAL && attack.MotionType != MOTION_TYPE_COMBO;
    if (isSkill && capsule.Time * 2 >= window.AttackStartTime + window.AttackEndTime)
        if (const Ref<Collider> body = BodyOfMeant(_flyTarget, _pixelPosition)) found[count++] = body;
    const size_t limit = isSkill && attack.HitLimitCount > 0 ? size_t(attack.HitLimitCount) : MostVictims;
    Ref<Actor> met;
    for (const Ref<Collider>& collider : std::span(found).first(count))
    {
        const Ref<Actor> victim = collider ? VictimOf(*collider) : nullptr;
        if (!victim) continue;
        const auto isOfThisBlow = [&](const HitDataEntry& entry) { return entry.Window == &window; };
        const auto known = std::ranges::find_if(
            _hitData, [&](const HitDataEntry& entry) { return isOfThisBlow(entry) && entry.Actor == victim; });
        const double until = Clock::Time() + double(attack.InvisibleTime);
        if (known == _hitData.end())
            _hitData.push_back({{victim, until}, &window});
        else if (attack.MotionType == MOTION_TYPE_COMBO || known->Until > Clock::Time())
            continue;
        else
            known->Until = until;
        const size_t victims = size_t(std::ranges::count_if(_hitData, isOfThisBlow));
        if (victims > 1 && victims >= limit) break;
        ProcessDataAttackSuccess(attack, *victim, ClosestPoint(*collider, p0), _motion.Skill, true);
        met = victim;
    }
    return met;
}
}
