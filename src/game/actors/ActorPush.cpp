#include "actors/Actor.h"
#include "core/Timer.h"
#include "entities/IGameEntity.h"
#include "world/MapManager.h"

// Pushes: who can be pushed, and where to.
namespace GameMain
{
static glm::vec3 DirectionOf(glm::vec3 way)
{
    const float length = glm::length(way);
    return length > 0.00001f ? way / length : glm::vec3(0);
}

double Actor::GetOwnerTime() const { return ElapsedTimer::GetTime() - _ownerTime; }

bool Actor::CanPushDestActor(const Actor& target) const
{
    constexpr double StaysOwner = 3; // seconds
    if (target.IsNPC() || target.IsStone() || target.IsDoor() || target.IsBuilding() || target.IsBoss()) return false;
    return target._isStun || (target._ownerVID == _selfVID && target.GetOwnerTime() <= StaysOwner);
}

void Actor::PushCircle(Actor& target) const
{
    target.SetFallingDirection(DirectionOf(target._position - _atkPixelPosition));
}

// Moves the actor to its position on the server, unless a wall is in the way.
void Actor::Push(float x, float z)
{
    constexpr int Samples = 100;
    constexpr float Falls = 1.5f; // units; an actor that is pushed farther falls
    if (_isResistFallen || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady()) return;
    const MapManager& map = MapManager::Instance();
    const glm::vec3 target(x, map.GetHeight(x, z) + 1, z), way = target - _position;
    for (int i = 0; i < Samples; ++i)
        if (map.IsPhysicalCollision(_position + way * (float(i) / Samples))) return ResetBlendingPosition();
    SetBlendingPosition(target, 1);
    if (IsUsingSkill() || glm::length(glm::vec2(way.x, way.z)) <= Falls) return;
    InterceptOnceMotion(NAME_DAMAGE_FLYING, 0.1f, 0, 1);
    PushOnceMotion(NAME_STAND_UP, 0.1f, 1);
}

void Actor::SetBlendingPosition(glm::vec3 position, float blendingTime)
{
    _physicsObject.SetLastPosition(position - _pixelPosition, blendingTime);
}

glm::vec3 Actor::GetBlendingPosition() const
{
    return _physicsObject.IsBlending() ? _pixelPosition + _physicsObject.GetLastPosition() : _pixelPosition;
}
}
