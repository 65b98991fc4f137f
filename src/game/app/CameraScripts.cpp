#include "app/CameraController.h"
#include "core/Log.h"
#include "entities/IGameEntity.h"
#include "entities/Rotation.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include "ui/InputAction.h"

// Camera movement besides touch: scripts, shakes, and the automatic return behind a walking character.
namespace GameMain
{
bool CameraController::ChangeCameraValue(EnCameraValueType type, float goal, float progress)
{
    if (ZoomPlay || _isShaking) return false;
    using Type = EnCameraValueType;
    const size_t index = size_t(type);
    if (index > size_t(Type::FieldOfView)) return false;
    // ZoomOffset isn't part of a view: the values after it have a smaller index there.
    const size_t indexInView = index > size_t(Type::ZoomOffset) ? index - 1 : index;
    float& value = type == Type::ZoomOffset ? _zoomOffset : _view.*CsCameraValue::Blended[indexInView];
    const float before = value;
    value = std::lerp(value, goal, std::clamp(progress, 0.0f, 1.0f));
    return value != before;
}

void CameraController::CameraSetValue(float upAndDown, float rightAndLeft, float zoom, float heightPlayerCenter)
{
    _view.UpAndDown = upAndDown;
    _view.RightAndLeft = rightAndLeft;
    _view.Zoom = zoom;
    HeightPlayerCenter = heightPlayerCenter;
    ZoomPlay = true;
    Log::Info("CameraSetValue     flUpAndDown = {} // flRightAndLeft = {} // flZoom = {} // PlayerCenter = {}",
              upAndDown, rightAndLeft, zoom, heightPlayerCenter);
}

void CameraController::ResetCamera()
{
    ZoomPlay = false;
    Host()->Get<Camera>()->Layers = _layers;
    _view.Length = 5.5f;
    _view.Height = 4.5f;
    _view.Pivot2D_X = 0;
    _view.Pivot2D_Y = 0.5f;
    _view.UpAndDown = 0.2f;
    _view.Zoom = 1.05f;
    HeightPlayerCenter = 0.5f; // not the initial 1: after a script the camera looks a little lower
    if (_target) _view.RightAndLeft = glm::radians(_target->Angles().y);
}

void CameraController::ChangeCamera(bool changesUpDown, bool changesRightLeft, bool changesZoom, float upAndDown,
                                    float rightAndLeft, float zoom, float seconds)
{
    if (changesUpDown) Start(*this, MoveValue(&CsCameraValue::UpAndDown, upAndDown, seconds));
    if (changesRightLeft) Start(*this, TurnTo(rightAndLeft));
    if (changesZoom) Start(*this, MoveValue(&CsCameraValue::Zoom, zoom, seconds));
}

Routine CameraController::MoveValue(float CsCameraValue::* value, float goal, float seconds)
{
    while (_isShaking)
        co_await NextFrame{};
    for (float time = 0; time <= seconds && !IsTouched(); co_await NextFrame{})
    {
        time += Clock::Delta();
        const float progress = seconds > 0 ? std::min(time / seconds, 1.0f) : 1;
        _view.*value = std::lerp(_view.*value, goal, progress); // from the value reached so far: fast at first
    }
}

// Turns for one second, which is enough for almost the whole way.
Routine CameraController::TurnTo(float goal)
{
    _turnSpeed = 4;
    for (float time = 0; time < 1 && !IsTouched(); time += Clock::Delta())
    {
        ChangeRightAndLeft(goal, Clock::Delta());
        co_await NextFrame{};
    }
}

// Turns one step in the shorter direction.
void CameraController::ChangeRightAndLeft(float goal, float dt)
{
    float difference = goal - _view.RightAndLeft;
    if (std::abs(difference) > FullTurn / 2) difference -= std::copysign(FullTurn, difference);
    float direction = _view.RightAndLeft + difference * std::clamp(_turnSpeed * dt, 0.0f, 1.0f);
    if (direction < 0)
        direction += FullTurn;
    else if (direction >= FullTurn)
        direction -= FullTurn;
    _view.RightAndLeft = direction;
}

// Turns the camera behind the walking character, but not while the character walks sideways.
void CameraController::AutoChangeRightAndLeft(float dt)
{
    const Ref<IGameEntity> character = MainCharacter();
    if (!character || !character->IsMoving()) return;
    const glm::vec2 stick(InputAction::Find("Horizontal")->Value(), InputAction::Find("Vertical")->Value());
    const bool isSteered = stick != glm::vec2(0);
    const float angle = std::abs(std::atan2(stick.x, stick.y)); // radians, 0 = forward
    if (isSteered && angle > 0.5f && angle < 2.5f) return;
    _turnSpeed = isSteered ? 0.5f : 4;
    const glm::vec2 direction = DirectionOf(character->GetRotation());
    ChangeRightAndLeft(std::fmod(std::atan2(direction.x, direction.y) + FullTurn, FullTurn), dt);
}

void CameraController::AutoChangeUpAndDown(float dt)
{
    constexpr float IdleTime = 1.5f, ResetDuration = 1.5f; // seconds
    constexpr float UsualTilt = 0.2f;                      // radians
    const Ref<IGameEntity> character = MainCharacter();
    if (!character || character->IsMoving() || character->IsAttacking())
    {
        _tiltReset = {};
        return;
    }
    _tiltReset.idleTime += dt;
    if (_tiltReset.idleTime < IdleTime || _tiltReset.resetTime >= ResetDuration) return;
    _tiltReset.resetTime = std::min(_tiltReset.resetTime + dt, ResetDuration);
    _view.UpAndDown = std::lerp(_view.UpAndDown, UsualTilt, _tiltReset.resetTime / ResetDuration);
}

// ---- shakes

void CameraController::DoShake(int32_t level, bool isBlurred)
{
    struct Shake
    {
        int32_t level;
        float duration, amount; // seconds, units
    };
    constexpr Shake Shakes[] = {{1, 0.1f, 0.05f}, {2, 0.2f, 0.1f},  {3, 0.2f, 0.2f},
                                {4, 0.2f, 0.4f},  {10, 0.8f, 0.3f}, {11, 1.2f, 0.4f}};
    if (_isShaking || IsDragged()) return;
    const auto found = std::ranges::find(Shakes, level, &Shake::level);
    if (found == std::end(Shakes))
        DoShake(_shakeAmount, _shakeDuration, isBlurred);
    else
        DoShake(found->amount, found->duration, isBlurred);
}

void CameraController::DoShake(float amount, float seconds, bool /*isBlurred*/)
{
    _shakeAmount = amount;
    _shakeDuration = seconds;
    _shakeEndTime = Clock::Time() + double(seconds);
    _positionBeforeShake = Host()->Position();
    _isShaking = true;
}

void CameraController::LateUpdate(float)
{
    if (!_isShaking) return;
    _isShaking = !IsDragged() && Clock::Time() < _shakeEndTime;
    const glm::vec3 offset = _isShaking ? Random::InUnitSphere() * _shakeAmount : glm::vec3(0);
    Host()->SetPosition(_positionBeforeShake + offset);
}
}
