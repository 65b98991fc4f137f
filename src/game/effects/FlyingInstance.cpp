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
constexpr float MinLength = 0.00001f; // shorter vectors have no direction

ParticleEffectManagerSystem& Runtime() { return ParticleEffectManagerSystem::GetSingleton(); }

float Random(float min, float max)
{
    static std::minstd_rand source;
    return std::uniform_real_distribution(min, max)(source);
}

float GroundHeight(glm::vec3 position) // without a map, the height of the position itself
{
    const bool hasMap = MapManager::Instantiated() && MapManager::Instance().IsMapReady();
    return hasMap ? MapManager::Instance().GetHeight(position.x, position.z) : position.y;
}

// Returns the first collider within the current and the next step, or null. The owner of a character's collider is its
// VID.
Ref<Collider> FindObstacle(glm::vec3 from, glm::vec3 step, const char* layer)
{
    constexpr float Radius = 0.1f; // of the projectile
    const float length = glm::length(step);
    LayerMask mask;
    if (length < MinLength || !ReadField(layer, mask)) return {};
    RayHit hit;
    const bool hasHit = SphereCast(from, Radius, step / length, 2 * length, mask, {&hit, 1});
    return hasHit ? hit.collider : Ref<Collider>();
}
}

glm::quat FlyingInstance::SafeRotationNormalizedArc(glm::vec3 from, glm::vec3 to)
{
    constexpr glm::vec3 Up(0, 1, 0); // a projectile turns back without turning upside down
    return MatrixHelper::SafeRotationNormalizedArc(from, to, Up);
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
        constexpr float MaxSpread = glm::pi<float>() / 3;
        const float roll = Random(0, glm::two_pi<float>());
        // The average of two random numbers is mostly near the middle.
        const float spread = (Random(-MaxSpread, MaxSpread) + Random(-MaxSpread, MaxSpread)) / 2;
        _rotation = _rotation * glm::angleAxis(roll, Ahead) * glm::angleAxis(spread, glm::vec3(0, 1, 0));
    }
    for (const FlyAttachData& data : _flyData.attachData)
    {
        if (data.type != FLY_ATTACH_EFFECT) continue;
        ParticleEntity particle;
        if (data.attachEffect)
            particle =
                Runtime().CreateParticles(data.attachEffect, _position, {1, 0, 0, 0}, ParticleEffectStopAction::Keep);
        _attachEffectInstances.push_back({&data, particle, data.tail ? std::make_unique<FlyTrail>(data) : nullptr});
    }
    SetTargetDirection();
    UpdateAttachInstance(_startTime, 0);
}

void FlyingInstance::SetTargetDirection()
{
    constexpr float ParallelHeight = 0.5f; // units above the target
    glm::vec3 offset = _target->TargetPosition() - _position;
    if (_flyData.maintainParallel) offset.y += ParallelHeight;
    const float distance = glm::length(offset);
    if (distance >= MinLength) _rotation = SafeRotationNormalizedArc(Ahead, offset / distance) * _rotation;
    _velocity = _rotation * (Ahead * _flyData.initialVelocity);
    _acceleration = _rotation * _acceleration;
}

void FlyingInstance::AdjustDirectionForHoming(glm::vec3 target)
{
    const float distance = glm::length(target - _position), speed = glm::length(_velocity);
    if (distance < MinLength || speed < MinLength) return;
    const glm::vec3 wanted = (target - _position) / distance, current = _velocity / speed,
                    difference = wanted - current;
    if (glm::dot(difference, difference) < 0.001f) return;
    glm::quat turn = SafeRotationNormalizedArc(current, wanted);
    const float maxHalfAngle = _flyData.homingMaxAngle; // turn.w is the cosine of half the angle
    const bool isLimited = maxHalfAngle <= glm::pi<float>();
    if (isLimited && turn.w <= 0.9999f && turn.w <= std::cos(maxHalfAngle))
    {
        const float scale = std::sin(maxHalfAngle) / std::sqrt(1 - turn.w * turn.w);
        turn = glm::normalize(glm::quat(std::cos(maxHalfAngle), turn.x * scale, turn.y * scale, turn.z * scale));
    }
    _velocity = turn * _velocity;
    _acceleration = turn * _acceleration;
    _rotation = glm::normalize(turn * _rotation);
}

bool FlyingInstance::OnUpdate(double time, float deltaTime)
{
    if (!_isAlive) return false;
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
        constexpr bool HasBomb = false;
        Notify(&IFlyEventHandler::OnExplodingOutOfRange);
        Explode(HasBomb);
        return false;
    }
    if (HitTarget(before)) return true;
    // To save time, only every other frame tests. Each test covers two steps, so little of the path is left out at 60
    // frames a second, but more at lower frame rates.
    const bool testsOthers = _flyData.hitOnAnotherMonster && Clock::Frame() % 2 == 0;
    if (testsOthers) HitAnother(before, step);
    if (_isAlive && _flyData.hitOnBackground && HitsBackground(before, step))
    {
        Notify(&IFlyEventHandler::OnExplodingAtBackground);
        Explode();
    }
    return true;
}

bool FlyingInstance::HitTarget(glm::vec3 before)
{
    if (!_target->IsValidTarget() || (_hasHitTarget && _target->IsObject())) return false;
    const float squaredDistance =
        MatrixHelper::SquareDistanceBetweenLinesegmentAndPoint(_position, before, _target->TargetPosition());
    const bool isNear = squaredDistance < _flyData.bombRange * _flyData.bombRange;
    if (!isNear) return false;
    if (_target->IsPosition())
    {
        Explode();
        return true;
    }
    _hasHitTarget = true;
    if (_canAttack) _target->GetFlyTarget()->OnShootDamage();
    Notify(&IFlyEventHandler::OnExplodingAtTarget, _skillIndex);
    PierceOrExplode();
    return true;
}

void FlyingInstance::HitAnother(glm::vec3 before, glm::vec3 step)
{
    const Ref<Collider> obstacle = FindObstacle(before, step, "Entity_Defending");
    const uint32_t vid = obstacle ? obstacle->Owner() : 0;
    if (!vid || vid == _ownerVID) return;
    const bool isNew = _hitVids.insert(vid).second;
    if (!isNew) return;
    Notify(&IFlyEventHandler::OnExplodingAtAnotherTarget, _skillIndex, vid);
    PierceOrExplode();
}

bool FlyingInstance::HitsBackground(glm::vec3 before, glm::vec3 step) const
{
    return GroundHeight(_position) > _position.y || FindObstacle(before, step, "Object_Collider");
}

void FlyingInstance::PierceOrExplode()
{
    PlayHitSound();
    if (_pierceCount < 1) return Explode();
    --_pierceCount;
    ShowExplosion();
}

void FlyingInstance::PlayHitSound() const
{
    if (!_flyData.hitSound || !AudioEventManager::Instantiated()) return;
    constexpr float Volume = 0.4f, Pitch = 1;
    constexpr bool IsMovementSound = false;
    const Ref<IGameEntity> main =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : nullptr;
    const bool isOfMainActor = main && main->GetVID() == _ownerVID;
    AudioEventManager::Instance().RequestAudioEvent(_position, _flyData.hitSound, Volume, Pitch, int32_t(_ownerVID),
                                                    IsMovementSound, isOfMainActor);
}

void FlyingInstance::Explode(bool bomb)
{
    if (!_isAlive) return;
    _isAlive = false;
    if (bomb) ShowExplosion();
}

void FlyingInstance::ShowExplosion()
{
    if (!_flyData.hasBombEffect) return;
    RemoveAttached(); // a projectile that has pierced its victim flies on without them
    const auto play = [](const Asset<EffectAsset>& effect, glm::vec3 position) {
        if (effect) Runtime().CreateParticles(effect, position, {1, 0, 0, 0}, ParticleEffectStopAction::Destroy);
    };
    play(_flyData.bombEffect, _position);
    play(_flyData.groundEffect, {_position.x, GroundHeight(_position), _position.z});
}

void FlyingInstance::RemoveAttached()
{
    for (const AttachEffectInstance& attached : _attachEffectInstances)
        Runtime().Destroy(attached.particle);
    _attachEffectInstances.clear();
}

// Rotates the attached effects around the projectile. The x of the angular velocity turns around y, and its y around x.
void FlyingInstance::RotateAttached(float deltaTime)
{
    const glm::vec3 angles = _flyData.angularVelocity * deltaTime;
    const glm::quat aroundX = glm::angleAxis(angles.y, glm::vec3(1, 0, 0)),
                    aroundXY = aroundX * glm::angleAxis(angles.x, aroundX * glm::vec3(0, 1, 0)),
                    aroundXYZ = aroundXY * glm::angleAxis(angles.z, aroundXY * glm::vec3(0, 0, 1));
    _attachRotation = glm::normalize(aroundXYZ * _attachRotation);
}

void FlyingInstance::UpdateAttachInstance(double time, float deltaTime)
{
    RotateAttached(deltaTime);
    glm::vec3 position(0);
    glm::quat rotation(1, 0, 0, 0);
    for (const AttachEffectInstance& attached : _attachEffectInstances)
    {
        const FlyAttachData& data = *attached.data;
        const float periods = data.period != 0 ? float(time - _startTime) / data.period : 0; // since the start
        const auto placeBeside = [&](float distance) {
            rotation = _rotation * _attachRotation;
            position = _position + rotation * (glm::vec3(std::sin(data.roll), std::cos(data.roll), 0) * distance);
        };
        switch (data.flyType)
        {
        case FLY_ATTACH_TYPE_LINE:
            position = _position;
            rotation = _rotation;
            break;
        case FLY_ATTACH_TYPE_MULTI_LINE: placeBeside(data.distance); break;
        case FLY_ATTACH_TYPE_SINE: placeBeside(data.amplitude * std::sin(periods * glm::two_pi<float>())); break;
        case FLY_ATTACH_TYPE_EXP: placeBeside(data.amplitude * periods * std::exp(-periods)); break;
        default: break; // at the position of the previous one
        }
        Runtime().TRS(attached.particle, position, rotation);
        if (!attached.trail) continue;
        attached.trail->UpdateNewPosition(time, position);
        attached.trail->OnUpdate(time);
    }
}

void FlyingInstance::DrawTrails(const std::shared_ptr<const Material>& material) const
{
    for (const AttachEffectInstance& attached : _attachEffectInstances)
        if (attached.trail) attached.trail->Draw(material);
}
}
