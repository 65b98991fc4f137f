#include "core/Angles.h"
#include "core/Log.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "entities/GroundPlane.h"
#include "entities/ObstacleAvoidance.h"
#include "entities/Rotation.h"
#include "world/MapManager.h"

// Position, rotation and nearby entities, and how an entity starts and stops walking. GameEntityWalk.cpp has what
// follows in each frame.
namespace GameMain
{
static std::string ToText(glm::vec3 position)
{
    return fmt::format("({}, {}, {})", position.x, position.y, position.z);
}

// ---- position

glm::vec3 GameEntity::GetPixelPosition() const { return _actor->GetInternalPosition(); }
glm::vec3 GameEntity::GetBlendingPosition() const { return _actor->GetBlendingPosition(); }
float GameEntity::GetDistance(const IGameEntity& other) const
{
    return GetDistanceFromDestPixelPosition(other.GetPixelPosition());
}
float GameEntity::GetDistanceFromDestPixelPosition(glm::vec3 position) const
{
    return GroundLength(position - GetPixelPosition());
}

void GameEntity::SetPixelPosition(glm::vec3 position, bool forceSetY)
{
    if (!forceSetY && MapManager::Instantiated() && MapManager::Instance().IsMapReady())
        position.y = MapManager::Instance().GetHeight(position.x, position.z);
    _actor->SetPixelPosition(position);
}

void GameEntity::SyncPixelPosition(float x, float z) { _actor->Push(x, z); }

glm::vec3 GameEntity::GetRandomPositionInFanRange(const IGameEntity& other) const
{
    constexpr float Distance = 80; // units
    const glm::vec3 ahead = other.GetActor()->GetLocalTransform().Rotation() * glm::vec3(0, 0, Distance);
    const glm::vec3 position = GetPixelPosition() + ahead;
    return {position.x, MapManager::Instance().GetHeight(position.x, position.z), position.z};
}

// Moves the entity to the nearest free position in one of eight directions.
bool GameEntity::TryEscapeBlockedArea()
{
    constexpr glm::vec2 Directions[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {-1, -1}, {1, -1}, {-1, 1}};
    constexpr float MinDistance = 1, Step = 0.1f; // units
    constexpr int StepCount = 41;
    const glm::vec3 position = GetPixelPosition();
    const bool isObstacle = BlocksMovement(*this); // a star, a door or an NPC would flee from itself
    if (isObstacle || !IsBlocked(position.x, position.z)) return false;
    float distance = MinDistance;
    for (int step = 0; step < StepCount; ++step, distance += Step)
        for (const glm::vec2 direction : Directions)
        {
            const glm::vec3 candidate = position + glm::vec3(direction.x, 0, direction.y) * distance;
            if (IsBlocked(candidate.x, candidate.z)) continue;
            _actor->SetPixelPosition(candidate);
            _actor->SetSrcPixelPosition(candidate);
            _actor->SetDestPixelPosition(candidate);
            Log::Info("Moved to {0} at distance {1}", ToText(candidate), distance);
            return true;
        }
    return false;
}

// ---- rotation, in degrees: see Rotation.h

float GameEntity::GetRotation() const { return ClampDegree(_actor->GetRotation()); }
float GameEntity::GetAdvancingRotation() const { return _actor->GetAdvancingRotation(); }
void GameEntity::SetRotation(float rotation) { _actor->SetRotation(rotation); }
void GameEntity::SetAdvancingRotation(float rotation) { _actor->SetAdvancingRotation(ClampDegree(rotation)); }
void GameEntity::BlendRotation(float rotation, float blendTime) { _actor->BlendRotation(rotation, blendTime); }
void GameEntity::LookAtDestPixelPosition(glm::vec3 position) { _actor->LookAt(position.x, position.z); }
void GameEntity::LookAtDestEntity(const IGameEntity& other) { _actor->LookAt(*other.GetActor()); }

float GameEntity::GetAdvancingRotationFromDirPixelPosition(glm::vec3 direction)
{
    if (direction.x == 0 && direction.z == 0) return 180; // as for +z
    const float degrees = glm::degrees(std::atan2(-direction.x, -direction.z));
    return degrees < 0 ? degrees + 360 : degrees;
}

float GameEntity::GetRotationFromDestPixelPosition(glm::vec3 position) const
{
    const glm::vec3 offset = position - GetPixelPosition();
    return ClampDegree(glm::degrees(std::atan2(offset.x, offset.z))) + 180;
}

bool GameEntity::SetAdvancingRotationFromDestPixelPosition(glm::vec3 position)
{
    if (!CanMoveToDestPixelPosition(position))
    {
        Log::Info("Failed to move next position {}", ToText(position));
        return false;
    }
    SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(position - GetPixelPosition()));
    return true;
}

float GameEntity::GetSignedDegreeFromDirPixelPosition(glm::vec3 direction)
{
    constexpr float MinLength = 0.00001f;
    const float length = glm::length(direction);
    const float cosine = length < MinLength ? 0 : glm::clamp(direction.z / length, -1.0f, 1.0f);
    const float degrees = glm::degrees(std::acos(cosine));
    return direction.x < 0 ? -degrees : degrees;
}

glm::vec3 GameEntity::PlainCoord_GetRotatedPixelPosition(float centerX, float centerZ, float distance, float rotation)
{
    const float yaw = glm::radians(rotation);
    return {centerX + std::sin(yaw) * distance, 0, centerZ + std::cos(yaw) * distance};
}

// ---- nearby entities

template<class Condition> Ref<IGameEntity> GameEntity::FindClosest(float range, Condition isWanted) const
{
    Ref<IGameEntity> closest;
    float closestDistance = std::numeric_limits<float>::max();
    for (const auto& other : CharacterManager::Instance().GetAliveEntities())
    {
        if (other.get() == this) continue;
        const float distance = GetDistance(*other);
        if (distance > range || distance >= closestDistance || !isWanted(*other)) continue;
        closestDistance = distance;
        closest = *other;
    }
    return closest;
}

Ref<IGameEntity> GameEntity::GetClosestEntity(float range, bool isOnlyPC) const
{
    // Skips invisible entities: attacks must not reveal them, and they must not hide others.
    return FindClosest(range, [&](const GameEntity& other) {
        return (!isOnlyPC || other.IsPC()) && IsAttackable(other) && other.CanPickInstance();
    });
}
Ref<IGameEntity> GameEntity::GetClosestMine(float range) const
{
    return FindClosest(range, [](const GameEntity& other) { return other.IsResource(); });
}

bool GameEntity::IsInDustRange() const
{
    constexpr float PlayerRange = 20, OtherRange = 10; // units
    const Ref<IGameEntity> main = GetMainEntity();
    return main && GetDistance(*main) <= (IsPC() ? PlayerRange : OtherRange);
}

// ---- walking

bool GameEntity::CanMove() const { return _actor->CanMove(); }
bool GameEntity::IsMoving() const { return _actor->IsMoving(); }
bool GameEntity::IsWaiting() const { return _actor->IsWaiting(); }
bool GameEntity::IsLock() const { return _actor->IsLock(); }
void GameEntity::SetRunMode() { _actor->SetRunMode(); }
void GameEntity::SetWalkMode() { _actor->SetWalkMode(); }

void GameEntity::StartMoving()
{
    _actor->Move();
    UpdateHasteEffects(true);
}

void GameEntity::EndMoving(float blendingTime)
{
    _isGoing = false;
    if (!_actor->IsMoving() && _actor->IsAttacked()) return; // the motion of the hit goes on
    _actor->Stop(blendingTime);
    UpdateHasteEffects(false);
}

void GameEntity::EndGoing()
{
    if (!_actor->IsWaiting()) EndMoving(StopBlendTime);
    _isGoing = false;
}

void GameEntity::Stop()
{
    // An entity that is pushed while running must stop now; nothing stops it later.
    const bool isPushedWhileStanding = _actor->IsSyncing() && !IsMoving();
    if (isPushedWhileStanding || IsLock() || _actor->IsUsingSkill()) return;
    if (!_actor->IsWaiting()) EndMoving(StopBlendTime);
    _actor->OnStop();
}

bool GameEntity::CanWalk() const
{
    return !_actor->IsSyncing() && !_actor->IsSleep() && !_actor->IsUsingMovingSkill() && !IsLock();
}

// A skill that moves its user can be steered.
void GameEntity::TurnDuringMovingSkill(float rotation)
{
    if (_actor->IsUsingMovingSkill() && !_actor->IsSyncing() && !_actor->IsSleep()) SetAdvancingRotation(rotation);
}

bool GameEntity::Goto(glm::vec3 destination, float rotation)
{
    if (!CanWalk())
    {
        TurnDuringMovingSkill(rotation);
        return _actor->IsUsingMovingSkill() && !_actor->IsSyncing();
    }
    const glm::vec3 position = GetPixelPosition();
    if (IsMain() && CanMoveToDestPixelPosition(destination)) destination = FindFreeDestination(destination, position);
    if (!CanMoveToDestPixelPosition(destination))
    {
        if (!_actor->IsWaiting()) EndMoving(StopBlendTime);
        return true;
    }
    constexpr float SameDestination = 1; // units; a walking target changes the destination by less
    if (GroundDistance(_actor->GetDestinationPixelPosition(), destination) > SameDestination)
        _avoidanceDirection = glm::vec3(0);
    _actor->SetSrcPixelPosition(position);
    _actor->SetDestPixelPosition({destination.x, position.y, destination.z});
    _destRot = rotation;
    _isGoing = true;
    // First, because the event for the start reports it.
    SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(destination - position));
    if (!IsMoving()) StartMoving();
    return true;
}

bool GameEntity::CanMoveToDestPixelPosition(glm::vec3 position) const
{
    const glm::vec3 current = GetPixelPosition();
    return position.x != current.x || position.z != current.z;
}

bool GameEntity::MoveToDestPixelPositionDirection(glm::vec3 position)
{
    return Goto(position, GetAdvancingRotationFromDirPixelPosition(position - GetPixelPosition()));
}
void GameEntity::MoveToDestEntityDirection(const IGameEntity& other)
{
    MoveToDestPixelPositionDirection(other.GetPixelPosition());
}

// Returns how far to look for obstacles: as far as a horse's head is in front of its rider. With slow frames it is two
// steps; otherwise the entity would get stuck in corners.
float GameEntity::GetLookAhead() const
{
    constexpr float HorseHead = 1.2f; // units
    return std::max(HorseHead, 2 * _actor->GetStepLength());
}

// Called in each frame while the player steers.
void GameEntity::WalkInDirection(float rotation, glm::vec3 direction)
{
    if (!CanWalk()) return TurnDuringMovingSkill(rotation);
    _isGoing = false;
    const glm::vec3 position = GetPixelPosition();
    const glm::vec3 lastAvoidance = std::exchange(_avoidanceDirection, glm::vec3(0));
    const float lookAhead = GetLookAhead();
    const glm::vec3 freeDirection = SlideAlongWalls(position, direction, lookAhead, lastAvoidance);
    if (freeDirection != direction)
    {
        direction = _avoidanceDirection = freeDirection;
        rotation = GetAdvancingRotationFromDirPixelPosition(freeDirection);
    }
    else if (IsMountingHorse() && FreeFraction(position, direction * lookAhead) < 1)
        return EndGoing(); // otherwise the horse's head would be inside the wall
    if (_avoidanceDirection != lastAvoidance) _actor->SmoothTurns(); // a wall turns the entity, not the player
    SetAdvancingRotation(rotation);
    if (!IsMoving()) StartMoving();
    constexpr float DestinationDistance = 3; // units; the destination stays ahead until the player stops steering
    _actor->SetSrcPixelPosition(GetPixelPosition());
    _actor->SetDestPixelPosition(GetPixelPosition() + direction * DestinationDistance);
}

void GameEntity::MoveToDirection(float rotation)
{
    const glm::vec2 direction = DirectionOf(rotation);
    WalkInDirection(rotation, {direction.x, 0, direction.y});
}

void GameEntity::MoveToCameraDirection(float rotation, const Transform& camera)
{
    const glm::vec3 direction =
        glm::angleAxis(glm::radians(rotation), glm::vec3(0, 1, 0)) * (camera.Rotation() * glm::vec3(0, 0, 1));
    WalkInDirection(GetAdvancingRotationFromDirPixelPosition(direction), direction);
}
}
