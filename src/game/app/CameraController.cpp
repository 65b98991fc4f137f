#include "app/CameraController.h"
#include "app/TouchInfo.h"
#include "assets/Assets.h"
#include "core/Log.h"
#include "entities/IGameEntity.h"
#include "entities/Rotation.h"
#include "machine/Preferences.h"
#include "model/GamePlayer.h"
#include "runtime/Clock.h"
#include "runtime/Layers.h"
#include "runtime/SmoothDamp.h"
#include "ui/Input.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
// Returns the direction that the main character faces; null without one.
std::optional<glm::vec3> Ahead()
{
    const Ref<IGameEntity> hero = GamePlayer::Instantiated() ? GamePlayer::Instance().GetMainActor() : nullptr;
    if (!hero) return {};
    const glm::vec2 way = DirectionOf(hero->GetRotation());
    return glm::vec3(way.x, 0, way.y);
}

float GetMapHeight(glm::vec3 vtPos)
{
    const bool isThere = MapManager::Instantiated() && MapManager::Instance().IsMapReady();
    return isThere ? MapManager::Instance().GetHeight(std::abs(vtPos.x), vtPos.z)
                   : std::numeric_limits<float>::lowest();
}
}

void CameraController::Created()
{
    const Ref<Camera> camera = Host()->Get<Camera>();
    camera->Near = _nearClip;
    _farClip = camera->Far;
    _layers = camera->Layers;
    Log::Info("InitializeHeightInfo     m_nHeightMapZeroY = {}", 0);
}

void CameraController::Started()
{
    // Duration; height, width and forward offsets; length, height, ScreenYHeight; pivot; angles up and around; zoom;
    // field of view
    _firstEnter = {0, -0.4f, 0.05f, 0.15f, 2.3f, 3.2f, 0.3f, 0.3f, 0.43f, 0.25f, 0, 1.5f, 40};
    _auto = {0.5f, 0, 0.05f, 0.15f, 5.5f, 4.5f, 0.2f, 0, 0.5f, 0.2f, 0.7853f, 1.05f, 45};
    _quarterView = {0.5f, 0, 0, 0.15f, 6.5f, 8, -0.35f, 0, 0.5f, 0.2f, 0.7853f, 0.9f, 45};
    _flight = {1, 0, 0.05f, 0.15f, 5.5f, 4.5f, 0.2f, 0, 0.5f, -0.038f, 0.9512911f, 1.1f, 45};
    _now = _auto;
    ChangeNewState(EnumCameraMode::CameraAuto);
    if (const auto layer = Layers::Find("GameEntity")) Host()->Get<Camera>()->CullDistances[size_t(*layer)] = 64;
}

void CameraController::ChangeNewState(EnumCameraMode enNewCameraMode)
{
    Log::Info("#####     CsInGameCamera.ChangeState         enNewCameraState = {}", EnumName(enNewCameraMode));
    _blendTime = 0;
    const auto keep = [this](CsCameraValue& preset, float screenYHeight) {
        preset = _now;
        preset.Duration = 0.5f;
        preset.HeightOffset = 0;
        preset.FieldOfView = 45;
        preset.ScreenYHeight = screenYHeight;
    };
    if (_mode == EnumCameraMode::Camera2D) keep(_quarterView, -0.35f);
    if (_mode == EnumCameraMode::Camera3D) keep(_auto, 0.2f);
    _mode = enNewCameraMode;
    _isBlending = _mode != EnumCameraMode::Camera3D;
    if (_mode == EnumCameraMode::Camera2D) return QuarterViewCamera();
    AutoCamera();
    _chase = {};
}

void CameraController::Update(float dt)
{
    if (_newTarget)
    {
        _target = std::exchange(_newTarget, {});
        return;
    }
    if (!_target) return;
    FollowFingers();
    if (!_isFirstEnter)
    {
        if (_isBlending)
            Blend(dt);
        else
        {
            MoveDash(dt);
            if (_mode == EnumCameraMode::CameraAuto && !ZoomPlay)
            {
                AutoChangeRightAndLeft(dt);
                AutoChangeUpAndDown(dt);
            }
        }
    }
    Place(dt);
}

bool CameraController::IsDragged() { return TouchInfo::Instantiated() && TouchInfo::Instance().DragByTouch(); }
bool CameraController::IsTouched()
{
    return IsDragged() || (TouchInfo::Instantiated() && TouchInfo::Instance().ZoomByTouch());
}

void CameraController::FollowFingers()
{
    if (!IsTouched()) return;
    _chase = {};
    const TouchInfo& touch = TouchInfo::Instance();
    if (!ZoomPlay && touch.ZoomByTouch())
    {
        if (_isFirstEnter)
            FirstEnterCamera(false);
        else
            _now.Zoom = std::clamp(_now.Zoom + touch.ZoomDelta() / 1000, _maxZoom, _minZoom);
    }
    else if (touch.DragByTouch() && Platform::Input::TouchCount())
    {
        if (_isFirstEnter) return FirstEnterCamera(false);
        if (Preferences::Has("Sensivity"))
        {
            const float wished = Preferences::Get("Sensivity", 17.0f);
            _dragSpeed = wished >= 5 && wished <= 35 ? wished : 17;
        }
        const Touch& finger = Platform::Input::Touch(0);
        const glm::vec2 way = (finger.current - finger.last) * (_dragSpeed / 1000);
        constexpr float Around = 6.28f;
        _now.RightAndLeft = std::fmod(std::fmod(_now.RightAndLeft + way.x, Around) + Around, Around);
        _now.UpAndDown = std::clamp(_now.UpAndDown + way.y, -0.8f, 0.6f);
        Log::Info(" pos : {0} ", finger.current.x);
        Log::Info("m_flRightAndLeftValue : {0} ", _now.RightAndLeft);
        Log::Info(" flChangeValueX : {0} ", way.x);
    }
}

void CameraController::Blend(float dt)
{
    const CsCameraValue& goal = _mode == EnumCameraMode::Camera2D ? _quarterView : _auto;
    _blendTime += dt;
    const float share = goal.Duration > 0 ? std::min(_blendTime / goal.Duration, 1.0f) : 1;
    if (!ZoomPlay && !_isShaking)
        for (const auto value : CsCameraValue::Blended)
            _now.*value = std::lerp(_now.*value, goal.*value, share);
    if (_blendTime < goal.Duration) return;
    _now = goal;
    _isBlending = false;
}

void CameraController::MoveDash(float dt)
{
    if (_dash == EnumDashState::None) return;
    const bool isDash = _dash == EnumDashState::Dash, isFlat = _mode == EnumCameraMode::Camera2D;
    const float share = std::clamp(_dashTime, 0.0f, 1.0f);
    bool moves = ChangeCameraValue(EnCameraValueType::ZoomOffset, !isDash ? 0 : isFlat ? -0.2f : 0.2f, share);
    if (!isFlat || !isDash)
        moves |= ChangeCameraValue(EnCameraValueType::FieldOfView, _auto.FieldOfView + (isDash ? 15.0f : 0.0f), share);
    if (!isDash && _dashTime == 1) _dash = EnumDashState::None;
    if (moves || _dashTime == 0) _dashTime = std::min(_dashTime + dt * 0.25f, 1.0f);
}

void CameraController::Place(float dt)
{
    const glm::vec3 up(0, 1, 0);
    glm::vec3 centre = _target->Position() + Ahead().value_or(_target->Forward()) * _now.ForwardOffset +
                       up * _now.ScreenYHeight + glm::vec3(0, _now.HeightOffset + HeightPlayerCenter, _now.WidthOffset);
    const float radius = std::sqrt(2 * _now.Length * _now.Length + _now.Height * _now.Height);
    const float pitch = (radius > 0 ? std::asin(_now.Height / radius) : 0) - (_now.UpAndDown + UpAndDownOffest);
    const glm::vec3 offset =
        FromAngles(glm::degrees(glm::vec3(pitch, _now.RightAndLeft, 0))) * glm::vec3(0, 0, -radius);
    if (const glm::vec3 level(-offset.x, 0, -offset.z); glm::length(level) > 0)
    {
        const glm::vec3 n = glm::normalize(level);
        centre += n * _now.Pivot2D_Y + glm::vec3(n.z, 0, -n.x) * _now.Pivot2D_X;
    }
    glm::vec3 goal = centre + offset * (2 - (_now.Zoom + _zoomOffset));
    if (!_isFirstEnter) goal.y = std::max(goal.y, GetMapHeight(goal) + 1);
    constexpr float Smooth = 0.05f; // seconds
    Host()->SetPosition(SmoothDamp(Host()->Position(), goal, _speed, Smooth, dt));
    Host()->Get<Camera>()->FieldOfView = _now.FieldOfView;
    Host()->LookAt(centre);
}

void CameraController::SetFlightCamera(EnumCameraMode enCameraMode)
{
    ChangeNewState(enCameraMode);
    _now = _flight;
    HeightPlayerCenter = 1;
}

void CameraController::FirstEnterCamera(bool bFirstEnter)
{
    _isFirstEnter = bFirstEnter;
    if (!bFirstEnter)
    {
        const float around = _now.RightAndLeft;
        _now = _auto;
        _now.RightAndLeft = around;
        _now.FieldOfView = 40;
        return ResetNearClipPlane();
    }
    _now = _firstEnter;
    const glm::vec3 ahead = Ahead().value_or(glm::vec3(0, 0, 1));
    _now.RightAndLeft = std::fmod(std::atan2(ahead.x, ahead.z) + 6.28f + 3, 6.28f);
    Host()->Get<Camera>()->Near = 0.8f;
}

void CameraController::OnEventSleepMode(bool bIsOn)
{
    _isAsleep = bIsOn;
    Host()->Get<Camera>()->SetEnabled(!bIsOn);
    if (bIsOn) Assets::UnloadUnused();
}
}
