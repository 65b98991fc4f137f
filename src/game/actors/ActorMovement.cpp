#include "actors/Actor.h"
#include "core/Angles.h"
#include "core/GameTypes.h"
#include "core/Timer.h"
#include "drawing/OcclusionFader.h"
#include "drawing/Outline.h"
#include "entities/CharacterManager.h"
#include "map/MapGrids.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"

// The position and rotation of an actor, and the steps of a frame that move it.
namespace GameMain
{
void Actor::UpdateTime()
{
    if (_isParalysed) return;
    const float elapsed = Clock::Delta();
    _localTime += std::max(elapsed - _hitStop, 0.0f);
    _hitStop = std::max(_hitStop - elapsed, 0.0f);
}

void Actor::PhysicsProcess()
{
    const bool wasPushed = IsPushing();
    _physicsObject.Update(Clock::Delta());
    _movement += _physicsObject.GetMovement();
    const bool hasPushEnded = wasPushed && !IsPushing();
    if (hasPushEnded && GetMotionName() == NAME_WAIT) OnStop(); // reports the final position
}

bool Actor::GetNextPosition(const SectorGrids& sector, glm::vec3 source, glm::vec3 destination)
{
    const glm::vec3 path = destination - source;
    const float distance = glm::length(path);
    if (distance == 0) return true;
    const glm::vec3 step = distance < 1 ? path : path / distance; // one metre, the size of a cell
    // X is negative in the scene, but positive on maps.
    const auto cellIndex = [](float coordinate) { return std::abs(int(coordinate)) % SectorGrids::Side; };
    const int steps = int(std::ceil(distance)); // the last one may end up to a metre beyond the destination
    for (int i = 1; i <= steps; ++i)
    {
        source += step;
        if (HasAttr(sector.CellAt(cellIndex(source.x), cellIndex(source.z)), AttrFlags::Block)) return false;
    }
    return true;
}

void Actor::MoveTo()
{
    constexpr int32_t ArrivalTime = 234; // any server time that is also the current one
    ElapsedTimer::SetServerTime(ArrivalTime);
    if (_entity) _entity->PushTCPState(ArrivalTime, {DebugMove.x, 0, DebugMove.y}, DebugMoveRotation, FUNC_MOVE, 0);
}

void Actor::SetPixelPosition(glm::vec3 position)
{
    if (_horse) _horse->SetPixelPosition(position);
    _pixelPosition = position;
}

void Actor::UpdateHeightPosition()
{
    constexpr float MaxCoordinate = 9000; // characters on screens stand beyond it, see WorldImage::Stage
    glm::vec3 position = _pixelPosition;
    const bool isOutsideMap = position.x > MaxCoordinate && position.z > MaxCoordinate;
    if (!isOutsideMap && MapManager::Instantiated())
        position.y = MapManager::Instance().GetHeight(position.x, position.z) + _physicsObject.GetMovement().y;
    SetPixelPosition(position);
}

// ---- rotation

void Actor::SetRotationInternal(float rotation)
{
    _modelRotation = glm::angleAxis(glm::radians(rotation), glm::vec3(0, 1, 0));
}

void Actor::SetRotation(float rotation)
{
    if (_horse) _horse->SetRotation(rotation);
    _currentRotation = _targetRotation = rotation;
}

void Actor::SetAdvancingRotation(float rotation)
{
    if (_horse) _horse->SetAdvancingRotation(rotation);
    _advancingRotation = rotation;
    SetRotationInternal(rotation);
}

void Actor::BlendRotation(float rotation, float blendTime) // reached in the next frame, regardless of `blendTime`
{
    if (_horse) _horse->BlendRotation(rotation, blendTime);
    _targetRotation = rotation;
}

void Actor::RotationProcess()
{
    if (_horse) _horse->RotationProcess();
    _currentRotation = _targetRotation;
    SetRotationInternal(ClampDegree(_targetRotation));
}

void Actor::SmoothTurns()
{
    constexpr double Duration = 0.5; // seconds
    if (_horse) _horse->SmoothTurns();
    _smoothTurnEnd = Clock::Time() + Duration;
}

void Actor::ShowRotation()
{
    constexpr float Speed = glm::radians(400.0f); // per second
    const float angle = 2 * std::acos(std::min(std::abs(glm::dot(_shownRotation, _modelRotation)), 1.0f));
    const float step = Speed * Clock::Delta();
    const bool isGradual = IsMoving() && Clock::Time() < _smoothTurnEnd && angle > step;
    _shownRotation = isGradual ? glm::slerp(_shownRotation, _modelRotation, step / angle) : _modelRotation;
    _localTransform->SetLocalRotation(_groundTilt * _shownRotation);
}

void Actor::LookAt(const IActor& other)
{
    const glm::vec3 target = other.GetInternalPosition();
    LookAt(target.x, target.z);
}

void Actor::LookAt(float x, float z)
{
    const glm::vec3 direction(x - _pixelPosition.x, 0, z - _pixelPosition.z);
    SetRotation(ToAngles(LookRotation(direction)).y + 180); // models look along -z
}

// ---- movement caused by motions

int32_t Actor::CalculateDuration(int32_t speed, int32_t duration)
{
    return int32_t(duration * TimeAtSpeed(speed) / 100);
}

// The offset by which the motion moves the actor in this frame, before the actor's rotation.
glm::vec3 Actor::GetMotionMovementPosition() const
{
    if (!_raceMotionData || !_raceMotionData->IsAccumulationMotion || _raceMotionData->MotionDuration <= 0)
        return glm::vec3(0);
    constexpr int32_t NormalDuration = 10000; // any large number, because CalculateDuration() rounds
    const int32_t duration = CalculateDuration(int32_t(_moveSpeed * 100), NormalDuration);
    if (duration <= 0) return glm::vec3(0);
    const float speed = float(NormalDuration) / float(duration);
    return _raceMotionData->AccumulationPosition / _raceMotionData->MotionDuration * speed * Clock::Delta();
}

void Actor::AccumulationMovement()
{
    // Nothing follows the motion in which an actor has died, so its movement would go on forever.
    if (_isDead && Clock::Time() > _motion.EndTime) return;
    (_horse ? *_horse : *this).AccumulationMovement(_advancingRotation);
}

void Actor::AccumulationMovement(float rotation)
{
    if (GetMotionName() != NAME_WAIT)
        _movement += glm::angleAxis(glm::radians(rotation), glm::vec3(0, 1, 0)) * GetMotionMovementPosition();
}

glm::vec3 Actor::GetMovementPosition() const { return _horse ? _horse->GetMovementPosition() : _movement; }

bool Actor::IsMovement() const
{
    return (_horse && _horse->IsMovement()) || _physicsObject.IsBlending() || _movement != glm::vec3(0);
}

void Actor::MountHorse(Ref<Actor> horse)
{
    _horse = horse;
    if (_outline) _outline->Mount = horse ? horse->Host() : nullptr;
    if (!horse) return;
    horse->_fadeGroup->Rider = _fadeGroup;
    horse->SetPixelPosition(_pixelPosition);
    horse->SetRotation(_currentRotation);
    horse->SetAdvancingRotation(_currentRotation);
}

// ---- display in the scene

// Tilts a dead body along the slope below it. On a bridge or a stair it lies flat.
void Actor::TiltDeadBody()
{
    if (!_isDead || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady())
    {
        _groundTilt = {1, 0, 0, 0};
        return;
    }
    constexpr float Reach = 0.6f;        // metres from the middle of the body to where the slope is measured
    constexpr float Speed = 6;           // share of the remaining tilt per second
    constexpr float MaxGroundGap = 0.2f; // metres; higher bodies lie on something built
    const auto height = [this](float x, float z) {
        return MapManager::Instance().GetTerrainHeight(_pixelPosition.x + x, _pixelPosition.z + z);
    };
    if (_pixelPosition.y > height(0, 0) + MaxGroundGap) return;
    const glm::vec3 groundNormal = glm::normalize(
        glm::vec3(height(-Reach, 0) - height(Reach, 0), 2 * Reach, height(0, -Reach) - height(0, Reach)));
    const glm::quat slope(glm::vec3(0, 1, 0), groundNormal); // turns the first into the second
    _groundTilt = glm::slerp(_groundTilt, slope, std::min(Speed * Clock::Delta(), 1.0f));
}

void Actor::EntityTransform()
{
    if (_horse)
    {
        _horse->EntityTransform();
        _pixelPosition = _horse->_pixelPosition;
    }
    OnUpdateModels();
    if (!_isParalysed) _pixelPosition += _movement;
    _movement = glm::vec3(0);
    _shownPosition = _pixelPosition;

    const Ref<IGameEntity> main =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : nullptr;
    // Souls only meet players and monsters. Everything else is moved out of their sight, to the map's corner.
    const bool isOutOfReach = !IsEnemy() && !IsPC() && main && main->IsSoul();
    Host()->SetPosition(isOutOfReach ? glm::vec3(0) : _shownPosition);
    TiltDeadBody();
    ShowRotation();
    UpdateCollisionPoint();
    UpdateFishing();
}

void Actor::OnLateUpdate()
{
    if (_horse) _horse->OnLateUpdate();
    for (const Ref<ActorModel>& model : _models)
        model->FollowBone();
}
}
