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
    if (glm::any(glm::lessThan(glm::abs(_velocity), glm::vec3(EPSILON)))) _velocity -= _friction * _direction;
    for (int i = 0; i < 3; ++i)
        if (_direction[i] * _velocity[i] < EPSILON) _velocity[i] = _direction[i] = 0; // stopped, or about to turn back
    position += _velocity;
}

void PhysicsObject::IncreaseExternalForce(glm::vec3 basePosition, float force)
{
    constexpr int MostSteps = 10;
    _velocity = _direction * (force / _mass);
    glm::vec3 offset(0);
    for (int step = 0; step == 0 || (step < MostSteps && !IsStopped(_velocity)); ++step)
    {
        Accumulate(offset);
        if (MapManager::Instantiated() && MapManager::Instance().IsPhysicalCollision(basePosition + offset))
            return Initialize();
    }
    _velocity = glm::vec3(0); // ends a strong push that is still fast by now
    SetLastPosition(offset, 2);
    if (_actor && CharacterManager::Instantiated())
        CharacterManager::Instance().AdjustCollisionWithOtherObjects(*_actor);
}

void PhysicsObject::SetLastPosition(glm::vec3 offset, float blendingTime)
{
    _lastPosition = offset;
    for (int i = 0; i < 3; ++i)
        _pushing[i].Setup(0, offset[i], blendingTime);
}

void PhysicsObject::Update(float elapsed)
{
    for (EaseOutInterpolation& axis : _pushing)
        if (axis.IsPlaying()) axis.Interpolate(elapsed);
}

bool PhysicsObject::IsBlending() const
{
    return _pushing[0].IsPlaying() || _pushing[1].IsPlaying() || _pushing[2].IsPlaying();
}
glm::vec3 PhysicsObject::GetMovement() const
{
    return {_pushing[0].GetChangingValue(), _pushing[1].GetChangingValue(), _pushing[2].GetChangingValue()};
}
}
