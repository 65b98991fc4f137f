#include "actors/Actor.h"
#include "core/Angles.h"
#include "core/GameTypes.h"
#include "core/Timer.h"
#include "drawing/InSight.h"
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
    if (_isParalysis) return;
    const float elapsed = Clock::Delta();
    _secondElapsed = std::max(elapsed - _delay, 0.0f);
    _delay = std::max(_delay - elapsed, 0.0f);
    _localTime += _secondElapsed;
}

void Actor::PhysicsProcess()
{
    const bool wasPushed = IsPushing();
    _physicsObject.Update(Clock::Delta());
    _movement += _physicsObject.GetMovement();
    if (wasPushed && !IsPushing() && GetMotionName() == NAME_WAIT) OnStop(); // may have reported a position on the way
}

bool Actor::GetNextPosition(const SectorGrids& sector, glm::vec3 source, glm::vec3 destination)
{
    const glm::vec3 way = destination - source;
    const float distance = glm::length(way);
    if (distance == 0) return true;
    const glm::vec3 step = distance < 1 ? way : way / distance;
    const auto inSector = [](float place) { return std::abs(int(place)) % SectorGrids::Side; };
    for (auto left = int(std::ceil(distance)); left--;)
    {
        source += step;
        if (HasAttr(sector.CellAt(inSector(source.x), inSector(source.z)), AttrFlags::Block)) return false;
    }
    return true;
}

void Actor::MoveTo()
{
    constexpr int32_t Time = 234;
    ElapsedTimer::SetServerTime(Time);
    if (_entity) _entity->PushTCPState(Time, {DebugMove.x, 0, DebugMove.y}, DebugMoveRotation, FUNC_MOVE, 0);
}

void Actor::SetPixelPosition(glm::vec3 position)
{
    if (_horse) _horse->SetPixelPosition(position);
    _pixelPosition = position;
}

void Actor::UpdateHeightPosition()
{
    constexpr float Nowhere = 9000; // units; far outside the map, an actor keeps its height
    glm::vec3 position = _pixelPosition;
    if ((position.x <= Nowhere || position.z <= Nowhere) && MapManager::Instantiated())
        position.y = MapManager::Instance().GetHeight(position.x, position.z) + _physicsObject.GetMovement().y;
    SetPixelPosition(position);
}

// ---- rotation

void Actor::SetRotationInternal(float rotation)
{
    _rotation = glm::angleAxis(glm::radians(rotation), glm::vec3(0, 1, 0));
}

void Actor::SetRotation(float rotation)
{
    if (_horse) _horse->SetRotation(rotation);
    _curRotation = _rotEnd = rotation;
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
    _rotEnd = rotation;
}

void Actor::RotationProcess()
{
    if (_horse) _horse->RotationProcess();
    _curRotation = _rotEnd;
    SetRotationInternal(ClampDegree(_rotEnd));
}

void Actor::SmoothTurns()
{
    constexpr double Moment = 0.5;
    if (_horse) _horse->SmoothTurns();
    _softUntil = Clock::Time() + Moment;
}

void Actor::ShowRotation()
{
    constexpr float Speed = glm::radians(400.0f); // per second
    const float left = 2 * std::acos(std::min(std::abs(glm::dot(_seenRotation, _rotation)), 1.0f)),
                step = Speed * Clock::Delta();
    const bool isSoft = IsMoving() && Clock::Time() < _softUntil && left > step;
    _seenRotation = isSoft ? glm::slerp(_seenRotation, _rotation, step / left) : _rotation;
    _localTransform->SetLocalRotation(_lean * _seenRotation);
}

void Actor::LookAt(const IActor& other)
{
    const glm::vec3 target = other.GetInternalPosition();
    LookAt(target.x, target.z);
}

void Actor::LookAt(float x, float z)
{
    const glm::vec3 way(x - _pixelPosition.x, 0, z - _pixelPosition.z);
    SetRotation(ToAngles(LookRotation(way)).y + 180);
}

// ---- movement caused by motions

int32_t Actor::CalculateDuration(int32_t speed, int32_t duration)
{
    return int32_t(duration * TimeAtSpeed(speed) / 100);
}

glm::vec3 Actor::GetMotionMovementPosition() const
{
    if (!_raceMotionData || !_raceMotionData->IsAccumulationMotion || _raceMotionData->MotionDuration <= 0)
        return glm::vec3(0);
    const int32_t duration = CalculateDuration(int32_t(_movSpd * 100), 10000);
    if (duration <= 0) return glm::vec3(0);
    return _raceMotionData->AccumulationPosition / _raceMotionData->MotionDuration * (10000.0f / float(duration)) *
           Clock::Delta();
}

void Actor::AccumulationMovement()
{
    if (_isRealDead && Clock::Time() > _motion.EndTime) return; // killed while falling: no other motion follows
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
    if (_highlightEffect) _highlightEffect->Mount = horse ? horse->Host() : nullptr;
    if (!horse) return;
    horse->_body->Rider = _body;
    horse->SetPixelPosition(_pixelPosition);
    horse->SetRotation(_curRotation);
    horse->SetAdvancingRotation(_curRotation);
}

// ---- display in the scene

// Tilts a dead body along the slope below it. On a bridge or a stair it lies flat.
void Actor::LieOnGround()
{
    if (!_isRealDead || !MapManager::Instantiated() || !MapManager::Instance().IsMapReady())
        return void(_lean = {1, 0, 0, 0});
    constexpr float Far = 0.6f, Speed = 6, Above = 0.2f;
    const auto height = [this](float x, float z) {
        return MapManager::Instance().GetTerrainHeight(_pixelPosition.x + x, _pixelPosition.z + z);
    };
    if (_pixelPosition.y > height(0, 0) + Above) return;
    const glm::vec3 up =
        glm::normalize(glm::vec3(height(-Far, 0) - height(Far, 0), 2 * Far, height(0, -Far) - height(0, Far)));
    _lean = glm::slerp(_lean, glm::quat(glm::vec3(0, 1, 0), up), std::min(Speed * Clock::Delta(), 1.0f));
}

void Actor::EntityTransform()
{
    if (_horse)
    {
        _horse->EntityTransform();
        _pixelPosition = _horse->_pixelPosition;
    }
    OnUpdateModels();
    if (!_isParalysis) _pixelPosition += _movement;
    _movement = glm::vec3(0);
    _position = _pixelPosition;

    const Ref<IGameEntity> main =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : nullptr;
    const bool isElsewhere = !IsEnemy() && !IsPC() && main && main->IsSoul(); // a soul only meets players and monsters
    Host()->SetPosition(isElsewhere ? glm::vec3(0) : _position);
    LieOnGround();
    ShowRotation();
    UpdateCollisionPoint();
    UpdateFishing();
}

void Actor::OnLateUpdate()
{
    if (_horse) _horse->OnLateUpdate();
    for (const Ref<ActorModel>& model : _models)
        model->Place();
}
}
