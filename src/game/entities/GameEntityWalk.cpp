#include "core/Log.h"
#include "entities/GameEntity.h"
#include "entities/GroundPlane.h"
#include "entities/ObstacleAvoidance.h"
#include "world/MapManager.h"

// The movement of an entity in each frame: towards its destination, around obstacles, and not through other characters.
namespace GameMain
{
void GameEntity::EnableSkipCollision()
{
    if (IsMain()) return Log::Error("GameEntity.EnableSkipCollision - You should not skip your own collisions!!");
    _actor->EnableSkipCollision();
}

void GameEntity::BlockMovement() { _actor->BlockMovement(); }

Actor& GameEntity::GetMovingActor() const { return _horse.IsMounting() ? *_horse.GetActor() : *_actor; }

void GameEntity::MovementProcess()
{
    if (_isGoing && IsMoving())
    {
        if (!IsMain())
            UpdateCommandedWalk();
        else if (UpdateOwnWalk())
            return; // an emotion has begun
    }
    if (IsMoving() || _actor->IsUsingMovingSkill()) SetRotation(GetAdvancingRotation());
    if (IsMain()) ShowDust();
}

// ---- the player's own walk

// Turns the movement of this frame along `offset`, but not beyond its end. Otherwise the entity would run to and fro
// over an item that it is to pick up.
void GameEntity::RedirectMovement(glm::vec3 offset)
{
    Actor& actor = GetMovingActor();
    const float fraction = GroundLength(actor.GetMovementPosition()) / GroundLength(offset);
    actor.SetMovementPosition(offset * std::min(1.0f, fraction));
}

// Returns true if the player has arrived and started an emotion there.
bool GameEntity::UpdateOwnWalk()
{
    const glm::vec3 position = GetPixelPosition(), destination = _actor->GetDestinationPixelPosition();
    const glm::vec3 lastAvoidance = _avoidanceDirection;
    const bool isAvoiding = SteerAroundObstacle(destination);
    if (_avoidanceDirection != lastAvoidance) _actor->SmoothTurns();
    if (isAvoiding) return false;

    const glm::vec3 remaining(destination.x - position.x, 0, destination.z - position.z);
    SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(destination - _actor->GetSourcePixelPosition()));
    RedirectMovement(remaining);
    constexpr float Arrived = 0.01f; // units
    if (GroundLength(remaining) > Arrived) return false;

    EndMoving(StopBlendTime);
    BlockMovement();
    if (_moveAfterFunc.Func != FUNC_EMOTION) return false;
    _moveAfterFunc.Func = FUNC_WAIT;
    ProcessFunctionEmotion(_moveAfterFunc.Arg, _moveAfterFunc.ArgExpanded);
    return true;
}

// Leads the entity around an obstacle. Returns false if there is none, or no way around it. To a near destination it
// takes the shortest path. On the way to others, it goes around posts and corners on the side where it began, and stops
// at a wall that leads no nearer.
bool GameEntity::SteerAroundObstacle(glm::vec3 destination)
{
    const glm::vec3 position = GetPixelPosition();
    const glm::vec3 toDestination(destination.x - position.x, 0, destination.z - position.z);
    const glm::vec3 lastAvoidance = std::exchange(_avoidanceDirection, glm::vec3(0));
    if (!MapManager::Instantiated() || MapManager::Instance().IsAttrOn(destination.x, destination.z, AttrFlags::Block))
        return false;
    if (FreeFraction(position, toDestination) == 1) return false;

    glm::vec3 offset;
    if (const std::optional<glm::vec3> waypoint = FindFirstWaypoint(position, destination))
    {
        offset = *waypoint;
        RedirectMovement(offset);
    }
    else
    {
        constexpr float Persistence = 0.5f; // keeps the entity on its side of the obstacle
        const glm::vec3 desired = glm::normalize(toDestination) + lastAvoidance * Persistence;
        offset = SlideAlongWalls(position, desired, GetLookAhead());
        // Without a change, the direction is free, or there is no way. The entity then goes straight on, but remembers
        // its side of the obstacle.
        const bool hasFoundWay = offset != desired, wasAvoiding = lastAvoidance != glm::vec3(0);
        if (!hasFoundWay && (!wasAvoiding || FreeFraction(position, offset) < 1))
        {
            _avoidanceDirection = lastAvoidance;
            return false;
        }
    }
    _avoidanceDirection = glm::normalize(offset);
    _actor->SetSrcPixelPosition(position); // the straight path begins here again
    SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(_avoidanceDirection));
    return true;
}

// ---- walks that the server has commanded

void GameEntity::UpdateCommandedWalk()
{
    const glm::vec3 position = GetPixelPosition(), source = _actor->GetSourcePixelPosition(),
                    destination = _actor->GetDestinationPixelPosition();
    const float length = GroundDistance(source, destination), travelled = GroundDistance(source, position);
    // The first command of a run has the position where it starts, in whole units. Only its rotation tells the
    // direction.
    constexpr float MaxStartError = 1.5f; // units
    const bool isStartOfRun = length < MaxStartError && _moveAfterFunc.Func == FUNC_MOVE;
    SetAdvancingRotation(isStartOfRun ? _destRot : GetAdvancingRotationFromDirPixelPosition(destination - source));

    const float maxOvershoot = isStartOfRun ? 3 : 1; // units beyond the destination while the next command is late
    if (travelled - length > maxOvershoot)
    {
        // Turns back.
        _actor->SetSrcPixelPosition(position);
        SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(destination - position));
        if (_moveAfterFunc.Func == FUNC_MOVE) _moveAfterFunc.Func = FUNC_WAIT;
        return;
    }
    const float travelledAfterFrame = GroundDistance(source, position + _actor->GetMovementPosition());
    if (travelled <= length && length <= travelledAfterFrame) FinishCommandedWalk(destination);
}

// Starts the action that the server has commanded for the end of the walk.
void GameEntity::FinishCommandedWalk(glm::vec3 destination)
{
    const auto stopGoing = [&] {
        _actor->DisableSkipCollision();
        _isGoing = false;
    };
    if (IsDead() || _actor->IsKnockDown()) return stopGoing();
    const MoveAfterFunc action = _moveAfterFunc;
    if (action.Func == FUNC_MOVE) return; // runs on until the next command
    if (action.Func & FUNC_SKILL)
    {
        SetAdvancingRotation(_destRot);
        BlendRotation(_destRot, MotionBlendTime);
        return StartAction(action.Func, action.Arg, _destRot);
    }
    stopGoing();
    BlockMovement();
    if (action.Func == FUNC_EMOTION)
    {
        _moveAfterFunc.Func = FUNC_WAIT;
        return ProcessFunctionEmotion(action.Arg, action.ArgExpanded);
    }

    const bool isAttack = action.Func == FUNC_ATTACK || action.Func == FUNC_COMBO || action.Func == FUNC_MOB_SKILL;
    const bool turnsByItself = action.Func == FUNC_COMBO;
    if (isAttack && IsMoving()) EndMoving(StopBlendTime);
    SetPixelPosition({destination.x, 0, destination.z}, false);
    if (!turnsByItself) SetAdvancingRotation(_destRot);
    if (isAttack)
    {
        if (!turnsByItself) SetRotation(_destRot);
        return StartAction(action.Func, action.Arg, _destRot);
    }
    BlendRotation(_destRot, MotionBlendTime);
    if (!_actor->IsWaiting()) EndMoving(StopBlendTime);
}

// ---- reports

void GameEntity::CheckMovement() // reports the movement to the event handler
{
    const bool isWalking = IsMoving() || _actor->IsUsingMovingSkill();
    if (!_actor->GetEventHandler() || _actor->IsSyncing() || !isWalking) return;
    constexpr float MinMovement = 0.01f, ReportedDistance = 3; // units
    if (GroundLength(_actor->GetMovementPosition()) <= MinMovement) return _actor->OnWaiting();
    // Reports a detour as such; otherwise others would see the player run through the house.
    const bool isAvoiding = _isGoing && IsMoving() && _avoidanceDirection != glm::vec3(0);
    const glm::vec3 offset = isAvoiding ? _avoidanceDirection * ReportedDistance
                                        : _actor->GetDestinationPixelPosition() - GetPixelPosition();
    _actor->OnMoving({offset.x, 0, offset.z});
}

void GameEntity::ShowDust()
{
    const bool isRiding = IsMountingHorse();
    const float interval = isRiding ? 5.0f : 2.5f; // units between two clouds
    if (_isSoul || GroundDistance(_lastDustPosition, GetPixelPosition()) <= interval || !IsInDustRange()) return;
    _lastDustPosition = GetPixelPosition();
    AttachEffect(isRiding ? EFFECT_HORSE_DUST : EFFECT_DUST);
}

// ---- collisions

void GameEntity::AvoidObjects()
{
    if (MapManager::Instantiated() && MapManager::Instance().IsMapReady() &&
        MapManager::Instance().CheckAdvancing(*this))
        BlockMovement();
}

// Stops the player at obstacles and other characters. A soul walks through characters.
void GameEntity::CheckAdvancing()
{
    const bool isStoppedByOthers = !_isSoul && (_actor->CanSkipCollision() || StopAtOthers());
    if (isStoppedByOthers || !MapManager::Instantiated() ||
        FreeFraction(GetPixelPosition(), _actor->GetMovementPosition()) == 1 || StepPastCorner())
    {
        _lastFreeStepTime = Clock::Time();
        return;
    }
    BlockMovement();
    TryEscapeBlockedArea(); // the player may be inside a wall
    GiveUpBlockedWalk();
}

// The way may barely touch a corner. If the step of this frame would end inside it, this makes the step a little
// longer. Returns false if there is a real obstacle.
bool GameEntity::StepPastCorner()
{
    constexpr float Extension = 2e-3f; // units; more than FreeFraction() ignores
    const glm::vec3 step = _actor->GetMovementPosition(), longerStep = step + NormalizedOrZero(step) * Extension;
    if (FreeFraction(GetPixelPosition(), longerStep) < 1) return false;
    GetMovingActor().SetMovementPosition(longerStep);
    return true;
}

// Ends a walk to a position that can't be reached. Otherwise the player would run in place until the next command.
void GameEntity::GiveUpBlockedWalk()
{
    constexpr double Patience = 1; // seconds; StuckRecovery needs less to find a way around the obstacle
    const bool isWalking = _isGoing && IsMoving(); // a skill that moves its user goes on
    if (isWalking && Clock::Time() - _lastFreeStepTime <= Patience) return;
    if (isWalking) EndGoing();
    _lastFreeStepTime = Clock::Time(); // the next walk gets as much time
}

// Returns true if another character stops the player. The player slides along one character per frame; the next one
// blocks.
bool GameEntity::StopAtOthers()
{
    const Actor& actor = GetMovingActor();
    const auto movesAwayFrom = [&](const Actor& other) {
        const glm::vec3 toOther = (other.GetInternalPosition() - GetPixelPosition()) * glm::vec3(1, 0, 1);
        return glm::dot(actor.GetMovementPosition(), toOther) < 0;
    };
    bool hasSlid = false;
    for (const ColliderActor& contact : actor.GetActorCollisions())
    {
        const Ref<Actor> other = contact.Actor;
        const bool isOwn = other == _actor || other == _horse.GetActor();
        if (!other || isOwn || IsUsingSkill() || Actor::SkipActorCollision(*other)) continue;
        // Bodies that have got into each other can always part, although some of their spheres get closer meanwhile.
        if (!actor.TestActorCollision(contact) || movesAwayFrom(*other)) continue;
        const Ref<IGameEntity> entity = other->GetEntity();
        if (entity && BlocksMovement(*entity)) continue; // an obstacle: the walk leads around it
        if (!std::exchange(hasSlid, true))
        {
            _actor->AdjustCollisionMovement(*other);
            if (!actor.TestActorCollision(contact))
            {
                // Aims at the destination again. A player who is only pushed has none, or an old one.
                if (IsMoving()) MoveToDestPixelPositionDirection(_actor->GetDestinationPixelPosition());
                continue;
            }
        }
        BlockMovement();
        return true;
    }
    return false;
}

// ---- distance between fighting players

static constexpr float ArmsLength = 1.3f; // units

// Ends another player's run at arm's length from the local player. The news of a stop arrives late: the attacker would
// run on through the player, and both would attack back to back. Runners with a destination farther behind pass, unless
// the player has just charged at them.
void GameEntity::StopRunnerAtPlayer()
{
    const auto* player = dynamic_cast<const GameEntity*>(GetMainEntity().Get());
    const bool isAttacking = _moveAfterFunc.Func == FUNC_ATTACK || _moveAfterFunc.Func == FUNC_COMBO;
    if (!player || (!isAttacking && _moveAfterFunc.Func != FUNC_MOVE)) return;

    const glm::vec3 step = _actor->GetMovementPosition() * glm::vec3(1, 0, 1);
    const glm::vec3 playerPosition = player->GetPixelPosition(), toPlayer = playerPosition - GetPixelPosition();
    const float stepLength = glm::length(step);
    if (GetDistance(*player) - stepLength > ArmsLength || !IsAttackable(*player)) return;
    if (glm::dot(toPlayer, step) <= 0) return; // runs away from the player

    // A destination this near behind the player still means the player.
    constexpr float MaxBehindInAttack = 3, MaxBehindAfterCharge = 6; // units
    constexpr double ChargeDuration = 0.6;                           // seconds
    float maxBehind = 0;
    if (isAttacking)
        maxBehind = MaxBehindInAttack;
    else if (Clock::Time() - player->_lastChargeTime < ChargeDuration)
        maxBehind = MaxBehindAfterCharge;
    const glm::vec3 behindPlayer = _actor->GetDestinationPixelPosition() - playerPosition;
    if (glm::dot(behindPlayer, step) > maxBehind * stepLength) return;

    BlockMovement();
    if (!isAttacking) return EndGoing();
    _destRot = GetAdvancingRotationFromDirPixelPosition(toPlayer);
    FinishCommandedWalk(GetPixelPosition());
}

// Keeps two players who fight each other at arm's length, although attacks carry the attacker forward. They step back
// if they are nearer: that happens if both run, because each sees the other a little late. Monsters keep their distance
// by themselves.
void GameEntity::KeepArmsLength()
{
    constexpr float MinDistance = 1.1f, StepBackSpeed = 4; // units; units per second
    if (IsUsingSkill() || _actor->IsPushing()) return;
    if (_isGoing && !IsMain()) StopRunnerAtPlayer();
    if (!IsAttacking()) return;
    const Ref<IGameEntity> rival = IsMain() ? GetClosestEntity(ArmsLength, /*isOnlyPC=*/true) : GetMainEntity();
    if (!rival) return;
    const float distance = GetDistance(*rival);
    if (distance >= ArmsLength || !IsAttackable(*rival)) return;

    const glm::vec3 toRival = (rival->GetPixelPosition() - GetPixelPosition()) * glm::vec3(1, 0, 1);
    if (glm::dot(_actor->GetMovementPosition(), toRival) >= 0) BlockMovement();
    if (distance <= 0 || distance >= MinDistance) return;
    const float stepBack = std::min(MinDistance - distance, StepBackSpeed * Clock::Delta());
    GetMovingActor().AddMovement(toRival / distance * -stepBack);
}
}
