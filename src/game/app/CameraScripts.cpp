#include "app/CameraController.h"
#include "core/Log.h"
#include "entities/IGameEntity.h"
#include "entities/Rotation.h"
#include "machine/Random.h"
#include "model/GamePlayer.h"
#include "runtime/Clock.h"
#include "ui/InputAction.h"

// Camera movement besides touch: scripts, shakes, and the automatic return behind a walking character.
namespace GameMain
{
constexpr float Around = 6.28f;

bool CameraController::ChangeCameraValue(EnCameraValueType enCameraValueType, float flValue, float flTimeRate)
{
    if (ZoomPlay || _isShaking) return false;
    using Type = EnCameraValueType;
    const size_t index = size_t(enCameraValueType);
    if (index > size_t(Type::FieldOfView)) return false;
    float& value = enCameraValueType == Type::ZoomOffset
                       ? _zoomOffset
                       : _now.*CsCameraValue::Blended[index > size_t(Type::ZoomOffset) ? index - 1 : index];
    const float before = value;
    value = std::lerp(value, flValue, std::clamp(flTimeRate, 0.0f, 1.0f));
    return value != before;
}

void CameraController::CameraSetValue(float flUpAndDownValue, float flRightAndLeftValue, float flZoom,
                                      float flHeightPlayerCenter)
{
    _now.UpAndDown = flUpAndDownValue;
    _now.RightAndLeft = flRightAndLeftValue;
    _now.Zoom = flZoom;
    HeightPlayerCenter = flHeightPlayerCenter;
    ZoomPlay = true;
    Log::Info("CameraSetValue     flUpAndDown = {} // flRightAndLeft = {} // flZoom = {} // PlayerCenter = {}",
              flUpAndDownValue, flRightAndLeftValue, flZoom, flHeightPlayerCenter);
}

void CameraController::ResetCamera()
{
    ZoomPlay = false;
    Host()->Get<Camera>()->Layers = _layers;
    _now.Length = 5.5f;
    _now.Height = 4.5f;
    _now.Pivot2D_X = 0;
    _now.Pivot2D_Y = 0.5f;
    _now.UpAndDown = 0.2f;
    _now.Zoom = 1.05f;
    HeightPlayerCenter = 0.5f;
    if (_target) _now.RightAndLeft = glm::radians(_target->Angles().y);
}

void CameraController::ChangeCamera(bool bUpDown, bool bRightLeft, bool bZoom, float flUpAndDown, float flRightAndLeft,
                                    float flZoom, float flDuration)
{
    if (bUpDown) Start(*this, ChangeUpAndDown(flUpAndDown, flDuration));
    if (bRightLeft) Start(*this, ChangeRightAndLeftFor(flRightAndLeft));
    if (bZoom) Start(*this, ChangeZoom(flZoom, flDuration));
}

Routine CameraController::ChangeUpAndDown(float goal, float duration)
{
    while (_isShaking)
        co_await NextFrame{};
    for (float time = 0; time <= duration && !IsTouched(); co_await NextFrame{})
    {
        time += Clock::Delta();
        _now.UpAndDown = std::lerp(_now.UpAndDown, goal, duration > 0 ? std::min(time / duration, 1.0f) : 1);
    }
}

Routine CameraController::ChangeZoom(float goal, float duration)
{
    while (_isShaking)
        co_await NextFrame{};
    for (float time = 0; time <= duration && !IsTouched(); co_await NextFrame{})
    {
        time += Clock::Delta();
        _now.Zoom = std::lerp(_now.Zoom, goal, duration > 0 ? std::min(time / duration, 1.0f) : 1);
    }
}

Routine CameraController::ChangeRightAndLeftFor(float goal)
{
    _chaseSpeed = 4;
    for (float time = 0; time < 1 && !IsTouched(); time += Clock::Delta())
    {
        ChangeRightAndLeft(goal, Clock::Delta());
        co_await NextFrame{};
    }
}

// Turns one step along the shorter way around.
void CameraController::ChangeRightAndLeft(float flRightAndLeftValue, float dt)
{
    float way = flRightAndLeftValue - _now.RightAndLeft;
    if (std::abs(way) > Around / 2) way -= std::copysign(Around, way);
    const float now = _now.RightAndLeft + way * std::clamp(_chaseSpeed * dt, 0.0f, 1.0f);
    _now.RightAndLeft = now < 0 ? now + Around : now >= Around ? now - Around : now;
}

void CameraController::AutoChangeRightAndLeft(float dt)
{
    const Ref<IGameEntity> hero = GamePlayer::Instantiated() ? GamePlayer::Instance().GetMainActor() : nullptr;
    if (!hero || !hero->IsMoving()) return;
    const glm::vec2 stick(InputAction::Find("Horizontal")->Value(), InputAction::Find("Vertical")->Value());
    const float angle = std::abs(std::atan2(stick.x, stick.y));
    if (stick != glm::vec2(0) && angle > 0.5f && angle < 2.5f) return; // the character walks sideways
    _chaseSpeed = stick != glm::vec2(0) ? 0.5f : 4;
    const glm::vec2 ahead = DirectionOf(hero->GetRotation());
    ChangeRightAndLeft(std::fmod(std::atan2(ahead.x, ahead.y) + Around, Around), dt);
}

void CameraController::AutoChangeUpAndDown(float dt)
{
    constexpr float Rest = 1.5f, Return = 1.5f, Usual = 0.2f; // seconds; radians
    const Ref<IGameEntity> hero = GamePlayer::Instantiated() ? GamePlayer::Instance().GetMainActor() : nullptr;
    if (!hero || hero->IsMoving() || hero->IsAttacking())
        _chase = {};
    else if ((_chase.resting += dt) >= Rest && _chase.returning < Return)
    {
        _chase.returning = std::min(_chase.returning + dt, Return);
        _now.UpAndDown = std::lerp(_now.UpAndDown, Usual, _chase.returning / Return);
    }
}

void CameraController::DoShake(int32_t nShakeLevel, bool bBlur)
{
    struct Level
    {
        int32_t level;
        float duration, amount;
    };
    constexpr Level Levels[] = {{1, 0.1f, 0.05f}, {2, 0.2f, 0.1f},  {3, 0.2f, 0.2f},
                                {4, 0.2f, 0.4f},  {10, 0.8f, 0.3f}, {11, 1.2f, 0.4f}};
    if (_isShaking || IsDragged()) return;
    const auto found = std::ranges::find(Levels, nShakeLevel, &Level::level);
    found == std::end(Levels) ? DoShake(_shakeAmount, _shakeDuration, bBlur)
                              : DoShake(found->amount, found->duration, bBlur);
}

void CameraController::DoShake(float amount, float endTime, bool)
{
    _shakeAmount = amount;
    _shakeDuration = endTime;
    _shakeEndTime = Clock::Time() + double(endTime);
    _unshaken = Host()->Position();
    _isShaking = true;
}

void CameraController::LateUpdate(float)
{
    if (!_isShaking) return;
    _isShaking = !IsDragged() && Clock::Time() < _shakeEndTime;
    Host()->SetPosition(_isShaking ? _unshaken + Random::InUnitSphere() * _shakeAmount : _unshaken);
}
}
