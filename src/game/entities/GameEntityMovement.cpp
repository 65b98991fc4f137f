#include "core/Angles.h"
#include "core/Log.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "entities/ObstacleAvoidance.h"
#include "entities/Rotation.h"
#include "world/MapManager.h"

// Position, nearby entities and movement, both the player's own and that commanded by the server.
namespace GameMain
{
static constexpr float StopBlend = 0.15f;

static float GroundLength(glm::vec3 way) { return glm::length(glm::vec2(way.x, way.z)); }
static std::string Text(glm::vec3 position) { return fmt::format("({}, {}, {})", position.x, position.y, position.z); }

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
    const glm::vec3 ahead = other.GetActor()->GetLocalTransform().Rotation() * glm::vec3(0, 0, 80);
    const glm::vec3 position = GetPixelPosition() + ahead;
    return {position.x, MapManager::Instance().GetHeight(position.x, position.z), position.z};
}

bool GameEntity::TryEscapeBlockedArea()
{
    constexpr glm::vec2 Ways[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {-1, -1}, {1, -1}, {-1, 1}};
    const glm::vec3 here = GetPixelPosition();
    if (!IsClosed(here.x, here.z)) return false;
    float distance = 1;
    for (int step = 0; step <= 40; ++step, distance += 0.1f)
        for (const glm::vec2 way : Ways)
        {
            const glm::vec3 probe = here + glm::vec3(way.x, 0, way.y) * distance;
            if (IsClosed(probe.x, probe.z)) continue;
            _actor->SetPixelPosition(probe);
            _actor->SetSrcPixelPosition(probe);
            _actor->SetDestPixelPosition(probe);
            Log::Info("Moved to {0} at distance {1}", Text(probe), distance);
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
    if (direction.x == 0 && direction.z == 0) return 180;
    const float degrees = glm::degrees(std::atan2(-direction.x, -direction.z));
    return degrees < 0 ? degrees + 360 : degrees;
}

float GameEntity::GetRotationFromDestPixelPosition(glm::vec3 position) const
{
    const glm::vec3 way = position - GetPixelPosition();
    return ClampDegree(glm::degrees(std::atan2(way.x, way.z))) + 180;
}

bool GameEntity::SetAdvancingRotationFromDestPixelPosition(glm::vec3 position)
{
    if (!CanMoveToDestPixelPosition(position))
    {
        Log::Info("Failed to move next position {}", Text(position));
        return false;
    }
    SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(position - GetPixelPosition()));
    return true;
}

float GameEntity::GetSignedDegreeFromDirPixelPosition(glm::vec3 direction)
{
    const float length = glm::length(direction);
    const float degrees =
        glm::degrees(std::acos(length < 0.00001f ? 0 : glm::clamp(direction.z / length, -1.0f, 1.0f)));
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
    float nearest = std::numeric_limits<float>::max();
    for (const auto& other : CharacterManager::Instance().GetAliveEntities())
    {
        if (other.get() == this) continue;
        const float distance = GetDistance(*other);
        if (distance > range || distance >= nearest || !isWanted(*other)) continue;
        nearest = distance;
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
    constexpr float PlayerRange = 20, Range = 10;
    const Ref<IGameEntity> main = GetMainEntity();
    return main && GetDistance(*main) <= (IsPC() ? PlayerRange : Range);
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
    ShowMovingAffect(true);
}

void GameEntity::EndMoving(float blendingTime)
{
    _isGoing = false;
    if (!_actor->IsMoving() && _actor->IsAttacked()) return;
    _actor->Stop(blendingTime);
    ShowMovingAffect(false);
}

void GameEntity::EndGoing()
{
    if (!_actor->IsWaiting()) EndMoving(StopBlend);
    _isGoing = false;
}

void GameEntity::Stop()
{
    // An entity that is pushed while running must stop now; nothing stops it later.
    const bool isPushed = _actor->IsSyncing() && !IsMoving();
    if (isPushed || IsLock() || _actor->IsUsingSkill()) return;
    if (!_actor->IsWaiting()) EndMoving(StopBlend);
    _actor->OnStop();
}

// Returns whether the entity can't walk, because it is pushed, stunned, locked or moved by a skill. During such a skill
// it can turn.
bool GameEntity::IsMovementBlocked(float rotation)
{
    if (_actor->IsSyncing() || _actor->IsSleep()) return true;
    if (_actor->IsUsingMovingSkill())
    {
        SetAdvancingRotation(rotation);
        return true;
    }
    return IsLock();
}

bool GameEntity::Goto(glm::vec3 destination, float rotation)
{
    if (IsMovementBlocked(rotation)) return !_actor->IsSyncing() && _actor->IsUsingMovingSkill();
    const glm::vec3 here = GetPixelPosition();
    if (IsMain() && CanMoveToDestPixelPosition(destination)) destination = FreePlaceBeside(destination, here);
    if (!CanMoveToDestPixelPosition(destination))
    {
        if (!_actor->IsWaiting()) EndMoving(StopBlend);
        return true;
    }
    constexpr float Elsewhere = 1; // units; a walking target changes the destination by less
    if (GroundLength(destination - _actor->GetDestinationPixelPosition()) > Elsewhere) _aside = glm::vec3(0);
    _actor->SetSrcPixelPosition(here);
    _actor->SetDestPixelPosition({destination.x, here.y, destination.z});
    _destRot = rotation;
    _isGoing = true;
    // First, because the event for the start reports it.
    SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(destination - here));
    if (!IsMoving()) StartMoving();
    return true;
}

bool GameEntity::CanMoveToDestPixelPosition(glm::vec3 position) const
{
    const glm::vec3 here = GetPixelPosition();
    return position.x != here.x || position.z != here.z;
}

bool GameEntity::MoveToDestPixelPositionDirection(glm::vec3 position)
{
    return Goto(position, GetAdvancingRotationFromDirPixelPosition(position - GetPixelPosition()));
}
void GameEntity::MoveToDestEntityDirection(const IGameEntity& other)
{
    MoveToDestPixelPositionDirection(other.GetPixelPosition());
}

// Returns how far to look for walls: as far as a horse's head is before its rider. With slow frames it is two
// steps; otherwise the entity would get stuck in corners.
float GameEntity::LookAhead() const
{
    constexpr float Nose = 1.2f;
    return std::max(Nose, 2 * _actor->GetStepLength());
}

void GameEntity::WalkTowards(float rotation, glm::vec3 direction) // called in each frame
{
    if (IsMovementBlocked(rotation)) return;
    _isGoing = false;
    const glm::vec3 before = std::exchange(_aside, glm::vec3(0));
    const float look = LookAhead();
    if (const glm::vec3 free = SlideAlongWalls(GetPixelPosition(), direction, look, before); free != direction)
    {
        direction = _aside = free;
        rotation = GetAdvancingRotationFromDirPixelPosition(free);
    }
    else if (IsMountingHorse() && FreeLength(GetPixelPosition(), direction * look) < 1)
        return EndGoing();
    if (_aside != before) _actor->SmoothTurns(); // a wall turns the entity, not the player
    SetAdvancingRotation(rotation);
    if (!IsMoving()) StartMoving();
    _actor->SetSrcPixelPosition(GetPixelPosition());
    _actor->SetDestPixelPosition(GetPixelPosition() + direction * 3.0f);
}

void GameEntity::MoveToDirection(float rotation)
{
    const glm::vec2 direction = DirectionOf(rotation);
    WalkTowards(rotation, {direction.x, 0, direction.y});
}

void GameEntity::MoveToCameraDirection(float rotation, const Transform& camera)
{
    const glm::vec3 direction =
        glm::angleAxis(glm::radians(rotation), glm::vec3(0, 1, 0)) * (camera.Rotation() * glm::vec3(0, 0, 1));
    WalkTowards(GetAdvancingRotationFromDirPixelPosition(direction), direction);
}

// ---- movement in a frame

void GameEntity::EnableSkipCollision()
{
    if (IsMain()) return Log::Error("GameEntity.EnableSkipCollision - You should not skip your own collisions!!");
    _actor->EnableSkipCollision();
}

void GameEntity::BlockMovement() { _actor->BlockMovement(); }

void GameEntity::MovementProcess()
{
    const bool isWalking = _isGoing && IsMoving();
    if (isWalking && !(IsMain() ? WalkOwnWay() : WalkCommandedWay())) return;
    if (IsMoving() || _actor->IsUsingMovingSkill()) SetRotation(GetAdvancingRotation());
    if (IsMain()) RaiseDust();
}

// Moves by `way` at most. Otherwise the entity would run to and fro over the item that it is to pick up.
void GameEntity::Advance(glm::vec3 way)
{
    Actor& body = _horse.IsMounting() ? *_horse.GetActor() : *_actor;
    body.SetMovementPosition(way * std::min(1.0f, GroundLength(body.GetMovementPosition()) / GroundLength(way)));
}

bool GameEntity::WalkOwnWay()
{
    const glm::vec3 here = GetPixelPosition(), destination = _actor->GetDestinationPixelPosition(), before = _aside;
    const bool passes = PassesWall(destination);
    if (_aside != before) _actor->SmoothTurns();
    if (passes) return true;
    const glm::vec3 source = _actor->GetSourcePixelPosition(), way = destination - source,
                    rest(destination.x - here.x, 0, destination.z - here.z);
    SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(way));
    Advance(rest);
    constexpr float There = 0.01f;
    if (GroundLength(rest) > There) return true;
    EndMoving(StopBlend);
    BlockMovement();
    if (_moveAfterFunc.Func != FUNC_EMOTION) return true;
    _moveAfterFunc.Func = FUNC_WAIT;
    ProcessFunctionEmotion(_moveAfterFunc.Arg, _moveAfterFunc.ArgExpanded);
    return false;
}

// Leads the entity around a wall; returns false if there is none. A near destination has a shortest way. For others,
// the entity goes around posts and corners on the side where it began, and stays at a wall that leads no nearer.
bool GameEntity::PassesWall(glm::vec3 destination)
{
    const glm::vec3 here = GetPixelPosition(), ahead(destination.x - here.x, 0, destination.z - here.z),
                    before = std::exchange(_aside, glm::vec3(0));
    if (!MapManager::Instantiated() || MapManager::Instance().IsAttrOn(destination.x, destination.z, AttrFlags::Block))
        return false;
    if (FreeLength(here, ahead) == 1) return false;
    glm::vec3 free;
    if (const auto way = FindFirstWaypoint(here, destination))
    {
        free = *way;
        Advance(free);
    }
    else
    {
        const glm::vec3 asked = glm::normalize(ahead) + before * 0.5f;
        free = SlideAlongWalls(here, asked, LookAhead());
        if (free == asked && (before == glm::vec3(0) || FreeLength(here, free) < 1))
        {
            _aside = before;
            return false;
        }
    }
    _aside = glm::normalize(free);
    _actor->SetSrcPixelPosition(here); // the straight way begins here again
    SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(_aside));
    return true;
}

bool GameEntity::WalkCommandedWay()
{
    const glm::vec3 here = GetPixelPosition(), source = _actor->GetSourcePixelPosition(),
                    destination = _actor->GetDestinationPixelPosition();
    const float total = GroundLength(destination - source), travelled = GroundLength(here - source);
    // The first command of a run has the position where it starts, in whole units. Only its rotation tells the
    // direction.
    constexpr float Near = 1.5f, Patience = 1, LongPatience = 3;
    const bool isSettingOff = total < Near && _moveAfterFunc.Func == FUNC_MOVE;
    SetAdvancingRotation(isSettingOff ? _destRot : GetAdvancingRotationFromDirPixelPosition(destination - source));
    if (travelled - total > (isSettingOff ? LongPatience : Patience)) // the next command is late: turn back
    {
        _actor->SetSrcPixelPosition(here);
        SetAdvancingRotation(GetAdvancingRotationFromDirPixelPosition(destination - here));
        if (_moveAfterFunc.Func == FUNC_MOVE) _moveAfterFunc.Func = FUNC_WAIT;
    }
    else if (travelled <= total && total <= GroundLength(here + _actor->GetMovementPosition() - source))
        DoAfterMove(destination);
    return true;
}

void GameEntity::DoAfterMove(glm::vec3 destination)
{
    const auto stopGoing = [&] {
        _actor->DisableSkipCollision();
        _isGoing = false;
    };
    if (IsDead() || _actor->IsKnockDown()) return stopGoing();
    const MoveAfterFunc then = _moveAfterFunc;
    if (then.Func == FUNC_MOVE) return; // run on until the next command
    if (then.Func & FUNC_SKILL)
    {
        SetAdvancingRotation(_destRot);
        BlendRotation(_destRot, 0.1f);
        return Act(then.Func, then.Arg, _destRot);
    }
    stopGoing();
    BlockMovement();
    if (then.Func == FUNC_EMOTION)
    {
        _moveAfterFunc.Func = FUNC_WAIT;
        return ProcessFunctionEmotion(then.Arg, then.ArgExpanded);
    }
    const bool isAction = then.Func == FUNC_ATTACK || then.Func == FUNC_COMBO || then.Func == FUNC_MOB_SKILL;
    if (isAction && IsMoving()) EndMoving(StopBlend);
    SetPixelPosition({destination.x, 0, destination.z}, false);
    if (then.Func != FUNC_COMBO) SetAdvancingRotation(_destRot);
    if (isAction)
    {
        if (then.Func != FUNC_COMBO) SetRotation(_destRot);
        return Act(then.Func, then.Arg, _destRot);
    }
    BlendRotation(_destRot, 0.1f);
    if (!_actor->IsWaiting()) EndMoving(StopBlend);
}

void GameEntity::CheckMovement() // reports to the event handler
{
    if (!_actor->GetEventHandler() || _actor->IsSyncing() || !(IsMoving() || _actor->IsUsingMovingSkill())) return;
    if (GroundLength(_actor->GetMovementPosition()) <= 0.01f) return _actor->OnWaiting();
    constexpr float Ahead = 3; // units
    // Units; otherwise others would see a run through the house.
    const bool goesRound = _isGoing && IsMoving() && _aside != glm::vec3(0);
    const glm::vec3 way = goesRound ? _aside * Ahead : _actor->GetDestinationPixelPosition() - GetPixelPosition();
    _actor->OnMoving({way.x, 0, way.z});
}

void GameEntity::AvoidObjects()
{
    if (MapManager::Instantiated() && MapManager::Instance().IsMapReady() &&
        MapManager::Instance().CheckAdvancing(*this))
        BlockMovement();
}

// Stops the player at walls and other characters. The player slides along one character per frame; the next one blocks.
bool GameEntity::CheckAdvancing()
{
    if (!_isSoul && _actor->CanSkipCollision()) return false;
    if (!_isSoul && RunsIntoOthers()) return true;
    if (!MapManager::Instantiated() || FreeLength(GetPixelPosition(), _actor->GetMovementPosition()) == 1) return false;
    BlockMovement();
    TryEscapeBlockedArea(); // the player may be inside a wall
    return true;
}

bool GameEntity::RunsIntoOthers()
{
    Actor& body = _horse.IsMounting() ? *_horse.GetActor() : *_actor;
    bool hasSlid = false;
    for (const ColliderActor& contact : body.GetActorCollisions())
    {
        const Ref<Actor> other = contact.Actor;
        if (!other || other == _actor || other == _horse.GetActor() || IsUsingSkill() ||
            Actor::SkipActorCollision(*other))
            continue;
        if (!body.TestActorCollision(contact)) continue;
        if (const Ref<IGameEntity> person = other->GetEntity(); person && BlocksMovement(*person)) continue;
        if (!std::exchange(hasSlid, true))
        {
            _actor->AdjustCollisionMovement(*other);
            if (!body.TestActorCollision(contact))
            {
                MoveToDestPixelPositionDirection(_actor->GetDestinationPixelPosition());
                continue;
            }
        }
        BlockMovement();
        return true;
    }
    return false;
}

static constexpr float ArmsLength = 1.3f;

// Ends another player's run at arm's length from the local player. The news of a stop arrives late: the attacker would
// run on through the player, and both would attack back to back. Runners with a destination farther behind pass, unless
// the player has just charged at them.
void GameEntity::EndRunBeforePlayer()
{
    constexpr float Blow = 3, Goal = 6; // units; a destination this near behind the player still means the player
    constexpr double Moment = 0.6;
    const bool strikes = _moveAfterFunc.Func == FUNC_ATTACK || _moveAfterFunc.Func == FUNC_COMBO;
    const auto* player = dynamic_cast<const GameEntity*>(GetMainEntity().Get());
    if (!player || (!strikes && _moveAfterFunc.Func != FUNC_MOVE)) return;
    const glm::vec3 step = _actor->GetMovementPosition() * glm::vec3(1, 0, 1), place = player->GetPixelPosition(),
                    way = place - GetPixelPosition();
    const float length = glm::length(step), behind = strikes                                        ? Blow
                                                     : Clock::Time() - player->_chargeTime < Moment ? Goal
                                                                                                    : 0;
    if (GetDistance(*player) - length > ArmsLength || !IsAttackable(*player)) return;
    if (glm::dot(way, step) <= 0 || glm::dot(_actor->GetDestinationPixelPosition() - place, step) > behind * length)
        return;
    BlockMovement();
    if (!strikes) return EndGoing();
    _destRot = GetAdvancingRotationFromDirPixelPosition(way);
    DoAfterMove(GetPixelPosition());
}

// Attacks carry the attacker forward. Monsters keep their distance by themselves. Two players who fight each other stop
// at arm's length, and step back if they are nearer: that happens if both run, because each sees the other a little
// late.
void GameEntity::StopBeforeRival()
{
    constexpr float TooNear = 1.1f, Speed = 4; // units; units per second
    if (IsUsingSkill() || _actor->IsPushing()) return;
    if (_isGoing && !IsMain()) EndRunBeforePlayer();
    if (!IsAttacking()) return;
    const Ref<IGameEntity> rival = IsMain() ? GetClosestEntity(ArmsLength, true) : GetMainEntity();
    const float far = rival ? GetDistance(*rival) : ArmsLength;
    if (far >= ArmsLength || !IsAttackable(*rival)) return;
    const glm::vec3 way = (rival->GetPixelPosition() - GetPixelPosition()) * glm::vec3(1, 0, 1);
    if (glm::dot(_actor->GetMovementPosition(), way) >= 0) BlockMovement();
    Actor& body = _horse.IsMounting() ? *_horse.GetActor() : *_actor;
    if (far > 0 && far < TooNear) body.AddMovement(way / far * -std::min(TooNear - far, Speed * Clock::Delta()));
}

void GameEntity::RaiseDust()
{
    constexpr float Gap = 2.5f, HorseGap = 5;
    const bool rides = IsMountingHorse();
    if (_isSoul || GroundLength(GetPixelPosition() - _posDust) <= (rides ? HorseGap : Gap) || !IsInDustRange()) return;
    _posDust = GetPixelPosition();
    AttachEffect(rides ? EFFECT_HORSE_DUST : EFFECT_DUST);
}
}
