#include "actors/PhysicsObject.h"
#include "actors/Actor.h"
#include "entities/CharacterManager.h"
#include "world/MapManager.h"

namespace GameMain
{
static bool IsStopped(glm::vec3 velocity)
{
    return glm::all(glm::lessThan(glm::abs(velocity), glm::vec3(PhysicsObject::EPSILON)));
}

void PhysicsObject::Accumulate(glm::vec3& position)
{
    _velocity -= _friction * _direction;
    for (int i = 0; i < 3; ++i)
    {
        const bool hasStopped = _direction[i] * _velocity[i] < EPSILON; // or would turn back
        if (hasStopped) _velocity[i] = _direction[i] = 0;
    }
    position += _velocity;
}

void PhysicsObject::IncreaseExternalForce(glm::vec3 basePosition, float force)
{
    constexpr int MaxSteps = 10;  // ends strong pushes that are still fast by then
    constexpr float Duration = 2; // seconds
    _velocity = _direction * (force / _mass);
    glm::vec3 offset(0);
    for (int step = 0; step < MaxSteps; ++step)
    {
        Accumulate(offset);
        if (MapManager::Instantiated() && MapManager::Instance().IsPhysicalCollision(basePosition + offset))
            return Initialize();
        if (IsStopped(_velocity)) break;
    }
    _velocity = glm::vec3(0);
    SetLastPosition(offset, Duration);
    if (_actor && CharacterManager::Instantiated())
        CharacterManager::Instance().AdjustCollisionWithOtherObjects(*_actor);
}

void PhysicsObject::SetLastPosition(glm::vec3 offset, float blendingTime)
{
    _offset = offset;
    for (int i = 0; i < 3; ++i)
        _slide[i].Setup(0, offset[i], blendingTime);
}

void PhysicsObject::Update(float elapsed)
{
    for (EaseOutInterpolation& axis : _slide)
        if (axis.IsPlaying()) axis.Interpolate(elapsed);
}

bool PhysicsObject::IsBlending() const
{
    return _slide[0].IsPlaying() || _slide[1].IsPlaying() || _slide[2].IsPlaying();
}
glm::vec3 PhysicsObject::GetMovement() const
{
    return {_slide[0].GetChangingValue(), _slide[1].GetChangingValue(), _slide[2].GetChangingValue()};
}
}
