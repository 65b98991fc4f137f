#include "effects/FlyingInstance.h"
#include "effects/AudioEventManager.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "entities/CharacterManager.h"
#include "filelib/MatrixHelper.h"
#include "physics/Queries.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"
#include <glm/gtc/constants.hpp>
#include <glm/gtc/quaternion.hpp>
#include <random>

namespace GameMain
{
namespace
{
constexpr glm::vec3 Ahead(0, 0, -1);
constexpr float NoLength = 0.00001f;

ParticleEffectManagerSystem& Runtime() { return ParticleEffectManagerSystem::GetSingleton(); }

float Random(float least, float most)
{
    static std::minstd_rand source;
    return std::uniform_real_distribution(least, most)(source);
}

float GroundBelow(glm::vec3 place) // without a map, the height of `place` itself
{
    const bool hasMap = MapManager::Instantiated() && MapManager::Instance().IsMapReady();
    return hasMap ? MapManager::Instance().GetHeight(place.x, place.z) : place.y;
}

// Returns the first collider that a thick ray hits; its owner is the VID of a character. Null = none.
Ref<Collider> FirstInTheWay(glm::vec3 from, glm::vec3 step, const char* layer)
{
    constexpr float Thick = 0.1f;
    const float length = glm::length(step);
    LayerMask mask;
    RayHit hit;
    if (length < NoLength || !ReadField(layer, mask) ||
        !SphereCast(from, Thick, step / length, 2 * length, mask, {&hit, 1}))
        return {};
    return hit.collider;
}
}

glm::quat FlyingInstance::SafeRotationNormalizedArc(glm::vec3 from, glm::vec3 to)
{
    if (from == to) return {1, 0, 0, 0};
    const float alike = 1 + glm::dot(from, to);
    if (alike < 0.000001f) // half a turn, as upright as it can be
    {
        const glm::vec3 axis = std::abs(from.y) < 0.999f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0);
        return {0, glm::normalize(axis - from * glm::dot(axis, from))};
    }
    const float s = std::sqrt(2 * alike);
    return glm::normalize(glm::quat(s / 2, glm::cross(from, to) / s));
}

FlyingInstance::FlyingInstance(int32_t id, const FlyEffect& flyData, glm::vec3 startPosition,
                               std::shared_ptr<FlyTarget> target, bool canAttack)
    : _id(id), _flyData(flyData), _startTime(Clock::Time()), _pierceCount(flyData.pierceCount),
      _position(startPosition), _velocity(0), _acceleration(flyData.acceleration), _target(std::move(target)),
      _remainingRange(flyData.range), _canAttack(canAttack)
{
    const glm::quat cone = glm::angleAxis(_flyData.coneAngle, glm::vec3(1, 0, 0));
    _rotation = cone * glm::angleAxis(_flyData.rollAngle, cone * glm::vec3(0, 0, 1));
    if (_flyData.spreading)
    {
        constexpr float Widest = glm::pi<float>() / 3;
        const float roll = Random(0, glm::two_pi<float>()),
                    spread = (Random(-Widest, Widest) + Random(-Widest, Widest)) / 2;
        _rotation = _rotation * glm::angleAxis(roll, Ahead) * glm::angleAxis(spread, glm::vec3(0, 1, 0));
    }
    for (const FlyAttachData& data : _flyData.attachData)
    {
        if (data.type != FLY_ATTACH_EFFECT) continue;
        ParticleEntity particle;
        if (data.attachEffect)
            particle = Runtime().CreateParticles(data.attachEffect, _position, {1, 0, 0, 0}, false,
                                                 ParticleEffectStopAction::Keep);
        _attachEffectInstances.push_back({&data, particle, data.tail ? std::make_unique<FlyTrail>(data) : nullptr});
    }
    SetTargetDirection();
    UpdateAttachInstance(_startTime, 0);
}

void FlyingInstance::SetTargetDirection()
{
    const glm::vec3 way = _target->TargetPosition() + glm::vec3(0, _flyData.maintainParallel ? 0.5f : 0, 0) - _position;
    const float distance = glm::length(way);
    if (distance >= NoLength) _rotation = SafeRotationNormalizedArc(Ahead, way / distance) * _rotation;
    _velocity = _rotation * (Ahead * _flyData.initialVelocity);
    _acceleration = _rotation * _acceleration;
}

void FlyingInstance::AdjustDirectionForHoming(glm::vec3 target)
{
    const float distance = glm::length(target - _position), speed = glm::length(_velocity);
    if (distance < NoLength || speed < NoLength) return;
    const glm::vec3 wanted = (target - _position) / distance, now = _velocity / speed;
    if (glm::dot(wanted - now, wanted - now) < 0.001f) return;
    glm::quat turn = SafeRotationNormalizedArc(now, wanted);
    const float most = _flyData.homingMaxAngle; // half of the largest turn
    if (most <= glm::pi<float>() && turn.w <= 0.9999f && turn.w <= std::cos(most))
    {
        const float k = std::sin(most) / std::sqrt(1 - turn.w * turn.w);
        turn = glm::normalize(glm::quat(std::cos(most), turn.x * k, turn.y * k, turn.z * k));
    }
    _velocity = turn * _velocity;
    _acceleration = turn * _acceleration;
    _rotation = glm::normalize(turn * _rotation);
}

bool FlyingInstance::OnUpdate(double time, float deltaTime)
{
    if (!_alive) return false;
    if (_flyData.homing && time > _startTime + double(_flyData.homingStartTime) && _target->IsObject())
        AdjustDirectionForHoming(_target->TargetPosition());

    _velocity += _acceleration * deltaTime;
    _velocity.y += _flyData.gravity * deltaTime;
    const glm::vec3 before = _position, step = _velocity * deltaTime;
    _position += step;
    _remainingRange -= glm::length(step);
    UpdateAttachInstance(time, deltaTime);
    if (!(_remainingRange >= 0))
    {
        Tell(&IFlyEventHandler::OnExplodingOutOfRange);
        Explode(false);
        return false;
    }
    if (HitsTarget(before)) return true;
    if (_flyData.hitOnAnotherMonster && Clock::Frame() % 2 == 0) HitAnother(before, step);
    if (_alive && _flyData.hitOnBackground && HitsBackground(before, step))
    {
        Tell(&IFlyEventHandler::OnExplodingAtBackground);
        Explode(true);
    }
    return true;
}

bool FlyingInstance::HitsTarget(glm::vec3 before)
{
    if (!_target->IsValidTarget() || (_targetHitted && _target->IsObject())) return false;
    const float distance =
        MatrixHelper::SquareDistanceBetweenLinesegmentAndPoint(_position, before, _target->TargetPosition());
    if (!(distance < _flyData.bombRange * _flyData.bombRange)) return false;
    if (_target->IsPosition())
    {
        Explode(true);
        return true;
    }
    _targetHitted = true;
    if (_canAttack) _target->GetFlyTarget()->OnShootDamage();
    Tell(&IFlyEventHandler::OnExplodingAtTarget, _skillIndex);
    Pierce();
    return true;
}

void FlyingInstance::HitAnother(glm::vec3 before, glm::vec3 step)
{
    const Ref<Collider> met = FirstInTheWay(before, step, "Entity_Defending");
    const uint32_t vid = met ? met->Owner() : 0;
    if (!vid || vid == _ownerVID || !_hittedObjectSet.insert(vid).second) return;
    Tell(&IFlyEventHandler::OnExplodingAtAnotherTarget, _skillIndex, vid);
    Pierce();
}

bool FlyingInstance::HitsBackground(glm::vec3 before, glm::vec3 step) const
{
    return GroundBelow(_position) > _position.y || FirstInTheWay(before, step, "Object_Collider");
}

void FlyingInstance::Pierce()
{
    PlayHit();
    if (_pierceCount < 1) return Explode(true);
    --_pierceCount;
    Bomb();
}

void FlyingInstance::PlayHit() const
{
    if (!_flyData.hitSound || !AudioEventManager::Instantiated()) return;
    const Ref<IGameEntity> main =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : nullptr;
    AudioEventManager::Instance().RequestAudioEvent(_position, _flyData.hitSound, 0.4f, 1, int32_t(_ownerVID), false,
                                                    main && main->GetVID() == _ownerVID);
}

void FlyingInstance::Explode(bool bomb)
{
    if (std::exchange(_alive, false) && bomb) Bomb();
}

void FlyingInstance::Bomb()
{
    if (!_flyData.hasBombEffect) return;
    RemoveAttached();
    const auto play = [](const Asset<EffectAsset>& effect, glm::vec3 place) {
        if (effect) Runtime().CreateParticles(effect, place, {1, 0, 0, 0}, false, ParticleEffectStopAction::Destroy);
    };
    play(_flyData.bombEffect, _position);
    play(_flyData.groundEffect, {_position.x, GroundBelow(_position), _position.z});
}

void FlyingInstance::RemoveAttached()
{
    for (const AttachEffectInstance& one : _attachEffectInstances)
        Runtime().Destroy(one.particle);
    _attachEffectInstances.clear();
}

void FlyingInstance::UpdateAttachInstance(double time, float deltaTime)
{
    const glm::vec3 angles = _flyData.angularVelocity * deltaTime; // x turns about y, y about x
    const glm::quat first = glm::angleAxis(angles.y, glm::vec3(1, 0, 0)),
                    both = first * glm::angleAxis(angles.x, first * glm::vec3(0, 1, 0));
    _attachRotation = glm::normalize(both * glm::angleAxis(angles.z, both * glm::vec3(0, 0, 1)) * _attachRotation);

    glm::vec3 at(0);
    glm::quat rotation(1, 0, 0, 0);
    for (const AttachEffectInstance& one : _attachEffectInstances)
    {
        const FlyAttachData& data = *one.data;
        // Without a period: straight on.
        const float periods = data.period != 0 ? float(time - _startTime) / data.period : 0;
        const auto aside = [&](float distance) {
            rotation = _rotation * _attachRotation;
            at = _position + rotation * (glm::vec3(std::sin(data.roll), std::cos(data.roll), 0) * distance);
        };
        switch (data.flyType)
        {
        case FLY_ATTACH_TYPE_LINE:
            at = _position;
            rotation = _rotation;
            break;
        case FLY_ATTACH_TYPE_MULTI_LINE: aside(data.distance); break;
        case FLY_ATTACH_TYPE_SINE: aside(data.amplitude * std::sin(periods * glm::two_pi<float>())); break;
        case FLY_ATTACH_TYPE_EXP: aside(data.amplitude * periods * std::exp(-periods)); break;
        default: break; // at the position of the previous one
        }
        Runtime().TRS(one.particle, at, rotation);
        if (!one.trail) continue;
        one.trail->UpdateNewPosition(time, at);
        one.trail->OnUpdate(time);
    }
}

void FlyingInstance::DrawTrails(const std::shared_ptr<const Material>& material) const
{
    for (const AttachEffectInstance& one : _attachEffectInstances)
        if (one.trail) one.trail->Draw(material);
}
}
