#include "actors/Actor.h"
#include "core/MathExtensions.h"
#include "core/Timer.h"
#include "entities/IGameEntity.h"
#include "world/MapManager.h"

// Pushes: who can be pushed, and where to.
namespace GameMain
{
double Actor::GetOwnerTime() const { return ElapsedTimer::GetTime() - _ownerTime; }

bool Actor::CanPushDestActor(const Actor& target) const
{
    constexpr double MaxOwnerTime = 3; // seconds after the last hit
    if (target.IsNPC() || target.IsStone() || target.IsDoor() || target.IsBuilding() || target.IsBoss()) return false;
    return target._isStunned || (target._ownerVID == _vid && target.GetOwnerTime() <= MaxOwnerTime);
}

// Sets the direction in which the target is pushed: away from where this actor has attacked.
void Actor::PushCircle(Actor& target) const
{
    target.SetFallingDirection(NormalizedOrZero(target._shownPosition - _attackPosition));
}

// Moves the actor to where the server has put it, or where a hit of the player pushes it. Does nothing if a wall is in
// the way or if the actor resists pushes.
void Actor::Push(float x, float z)
{
    constexpr int Samples = 100;              // on the path
    constexpr float Duration = 1;             // seconds
    constexpr float MaxDistanceOnFeet = 1.5f; // metres; an actor that is pushed farther falls
    if (_isResistFallen || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady()) return;
    const MapManager& map = MapManager::Instance();
    // The target is one unit above the ground, so the actor rises a little while it slides.
    const glm::vec3 target(x, map.GetHeight(x, z) + 1, z), path = target - _shownPosition;
    for (int i = 0; i < Samples; ++i)
        if (map.IsPhysicalCollision(_shownPosition + path * (float(i) / Samples))) return ResetBlendingPosition();
    SetBlendingPosition(target, Duration);
    if (IsUsingSkill() || glm::length(glm::vec2(path.x, path.z)) <= MaxDistanceOnFeet) return;
    InterceptOnceMotion(NAME_DAMAGE_FLYING, MotionBlendTime);
    PushOnceMotion(NAME_STAND_UP, MotionBlendTime);
}

void Actor::SetBlendingPosition(glm::vec3 position, float blendingTime)
{
    _physicsObject.SetLastPosition(position - _pixelPosition, blendingTime); // takes an offset, despite its name
}

glm::vec3 Actor::GetBlendingPosition() const
{
    return _physicsObject.IsBlending() ? _pixelPosition + _physicsObject.GetLastPosition() : _pixelPosition;
}
}
