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
constexpr CsCameraValue FirstEntryView{.Duration = 0,
                                       .HeightOffset = -0.4f,
                                       .WidthOffset = 0.05f,
                                       .ForwardOffset = 0.15f,
                                       .Length = 2.3f,
                                       .Height = 3.2f,
                                       .ScreenYHeight = 0.3f,
                                       .Pivot2D_X = 0.3f,
                                       .Pivot2D_Y = 0.43f,
                                       .UpAndDown = 0.25f,
                                       .RightAndLeft = 0,
                                       .Zoom = 1.5f,
                                       .FieldOfView = 40};
constexpr CsCameraValue AutoView{.Duration = 0.5f,
                                 .HeightOffset = 0,
                                 .WidthOffset = 0.05f,
                                 .ForwardOffset = 0.15f,
                                 .Length = 5.5f,
                                 .Height = 4.5f,
                                 .ScreenYHeight = 0.2f,
                                 .Pivot2D_X = 0,
                                 .Pivot2D_Y = 0.5f,
                                 .UpAndDown = 0.2f,
                                 .RightAndLeft = 0.7853f,
                                 .Zoom = 1.05f,
                                 .FieldOfView = 45};
constexpr CsCameraValue QuarterView{.Duration = 0.5f,
                                    .HeightOffset = 0,
                                    .WidthOffset = 0,
                                    .ForwardOffset = 0.15f,
                                    .Length = 6.5f,
                                    .Height = 8,
                                    .ScreenYHeight = -0.35f,
                                    .Pivot2D_X = 0,
                                    .Pivot2D_Y = 0.5f,
                                    .UpAndDown = 0.2f,
                                    .RightAndLeft = 0.7853f,
                                    .Zoom = 0.9f,
                                    .FieldOfView = 45};
constexpr CsCameraValue FlightView{.Duration = 1,
                                   .HeightOffset = 0,
                                   .WidthOffset = 0.05f,
                                   .ForwardOffset = 0.15f,
                                   .Length = 5.5f,
                                   .Height = 4.5f,
                                   .ScreenYHeight = 0.2f,
                                   .Pivot2D_X = 0,
                                   .Pivot2D_Y = 0.5f,
                                   .UpAndDown = -0.038f,
                                   .RightAndLeft = 0.9512911f,
                                   .Zoom = 1.1f,
                                   .FieldOfView = 45};

float GetMapHeight(glm::vec3 position)
{
    if (!MapManager::Instantiated() || !MapManager::Instance().IsMapReady())
        return std::numeric_limits<float>::lowest();
    return MapManager::Instance().GetHeight(position.x, position.z);
}
}

Ref<IGameEntity> CameraController::MainCharacter()
{
    return GamePlayer::Instantiated() ? GamePlayer::Instance().GetMainActor() : nullptr;
}

std::optional<glm::vec3> CameraController::MainCharacterDirection()
{
    const Ref<IGameEntity> character = MainCharacter();
    if (!character) return {};
    const glm::vec2 direction = DirectionOf(character->GetRotation());
    return glm::vec3(direction.x, 0, direction.y);
}

void CameraController::Created()
{
    const Ref<Camera> camera = Host()->Get<Camera>();
    camera->Near = _nearClip;
    _farClip = camera->Far;
    _layers = camera->Layers;
    Log::Info("InitializeHeightInfo     m_nHeightMapZeroY = 0"); // for developers: heights of maps count from 0
}

void CameraController::Started()
{
    constexpr float CharacterCullDistance = 64;
    _auto = AutoView;
    _quarterView = QuarterView;
    _view = _auto;
    ChangeNewState(EnumCameraMode::CameraAuto);
    if (const auto layer = Layers::Find("GameEntity"))
        Host()->Get<Camera>()->CullDistances[size_t(*layer)] = CharacterCullDistance;
}

void CameraController::ChangeNewState(EnumCameraMode mode)
{
    Log::Info("#####     CsInGameCamera.ChangeState         enNewCameraState = {}", EnumName(mode));
    _blendTime = 0;
    const auto keepCurrentView = [this](CsCameraValue& preset, float screenYHeight) {
        preset = _view;
        preset.Duration = 0.5f;
        preset.HeightOffset = 0;
        preset.FieldOfView = 45;
        preset.ScreenYHeight = screenYHeight;
    };
    if (_mode == EnumCameraMode::Camera2D) keepCurrentView(_quarterView, QuarterView.ScreenYHeight);
    if (_mode == EnumCameraMode::Camera3D) keepCurrentView(_auto, AutoView.ScreenYHeight);
    _mode = mode;
    _isBlending = _mode != EnumCameraMode::Camera3D;
    if (_mode == EnumCameraMode::Camera2D) return QuarterViewCamera(); // this and AutoCamera() set only the zoom range
    AutoCamera();
    _tiltReset = {};
}

void CameraController::Update(float dt)
{
    if (_newTarget)
    {
        _target = std::exchange(_newTarget, {});
        return; // follows it from the next frame on
    }
    if (!_target) return;
    HandleTouch();
    if (!_isFirstEnter && _isBlending)
        UpdateBlend(dt);
    else if (!_isFirstEnter)
    {
        UpdateDash(dt);
        if (_mode == EnumCameraMode::CameraAuto && !ZoomPlay)
        {
            AutoChangeRightAndLeft(dt);
            AutoChangeUpAndDown(dt);
        }
    }
    UpdatePosition(dt);
}

// ---- touch

bool CameraController::IsDragged() { return TouchInfo::Instantiated() && TouchInfo::Instance().DragByTouch(); }
bool CameraController::IsTouched()
{
    return IsDragged() || (TouchInfo::Instantiated() && TouchInfo::Instance().ZoomByTouch());
}

void CameraController::HandleTouch()
{
    if (!IsTouched()) return;
    _tiltReset = {};
    const TouchInfo& touch = TouchInfo::Instance();
    if (!ZoomPlay && touch.ZoomByTouch())
    {
        constexpr float PixelsPerZoom = 1000;
        if (_isFirstEnter)
            FirstEnterCamera(false);
        else
            _view.Zoom = std::clamp(_view.Zoom + touch.ZoomDelta() / PixelsPerZoom, _farthestZoom, _nearestZoom);
    }
    else if (touch.DragByTouch() && Platform::Input::TouchCount())
        HandleDrag();
}

void CameraController::HandleDrag()
{
    if (_isFirstEnter) return FirstEnterCamera(false);
    constexpr float Min = 5, Max = 35, Default = 17;             // thousandths of a radian per pixel
    const float stored = Preferences::Get("Sensivity", Default); // this spelling is stored on the players' devices
    const float speed = stored >= Min && stored <= Max ? stored : Default;
    const Touch& finger = Platform::Input::Touch(0);
    const glm::vec2 turn = (finger.current - finger.last) * (speed / 1000); // radians
    _view.RightAndLeft = std::fmod(std::fmod(_view.RightAndLeft + turn.x, FullTurn) + FullTurn, FullTurn);
    _view.UpAndDown = std::clamp(_view.UpAndDown + turn.y, -0.8f, 0.6f);
    // Traces for developers.
    Log::Info(" pos : {0} ", finger.current.x);
    Log::Info("m_flRightAndLeftValue : {0} ", _view.RightAndLeft);
    Log::Info(" flChangeValueX : {0} ", turn.x);
}

// ---- movement

void CameraController::UpdateBlend(float dt)
{
    const CsCameraValue& goal = _mode == EnumCameraMode::Camera2D ? _quarterView : _auto;
    _blendTime += dt;
    const float progress = goal.Duration > 0 ? std::min(_blendTime / goal.Duration, 1.0f) : 1;
    if (!ZoomPlay && !_isShaking)
        for (const auto value : CsCameraValue::Blended)
            _view.*value = std::lerp(_view.*value, goal.*value, progress);
    if (_blendTime < goal.Duration) return;
    _view = goal;
    _isBlending = false;
}

// Widens the view during a dash, and narrows it afterwards.
void CameraController::UpdateDash(float dt)
{
    if (_dash == EnumDashState::None) return;
    const bool isDashing = _dash == EnumDashState::Dash, isQuarterView = _mode == EnumCameraMode::Camera2D;
    const float progress = std::clamp(_dashTime, 0.0f, 1.0f);
    // A greater zoom is nearer: that makes up for the wider field of view, which the quarter view doesn't get.
    float zoomOffset = 0;
    if (isDashing) zoomOffset = isQuarterView ? -0.2f : 0.2f;
    bool hasChanged = ChangeCameraValue(EnCameraValueType::ZoomOffset, zoomOffset, progress);
    if (!isQuarterView || !isDashing)
    {
        const float widening = isDashing ? 15.0f : 0.0f; // degrees
        hasChanged |= ChangeCameraValue(EnCameraValueType::FieldOfView, _auto.FieldOfView + widening, progress);
    }
    if (!isDashing && _dashTime == 1) _dash = EnumDashState::None;
    // At time 0 nothing changes yet. Later the time stands still while scripts and shakes prevent changes.
    if (hasChanged || _dashTime == 0) _dashTime = std::min(_dashTime + dt * 0.25f, 1.0f);
}

void CameraController::UpdatePosition(float dt)
{
    // The point that the camera looks at.
    const glm::vec3 up(0, 1, 0);
    glm::vec3 centre =
        _target->Position() + MainCharacterDirection().value_or(_target->Forward()) * _view.ForwardOffset +
        up * _view.ScreenYHeight + glm::vec3(0, _view.HeightOffset + HeightPlayerCenter, _view.WidthOffset);

    // Length counts along both x and z.
    const float distance = std::sqrt(2 * _view.Length * _view.Length + _view.Height * _view.Height);
    const float pitch = (distance > 0 ? std::asin(_view.Height / distance) : 0) - (_view.UpAndDown + UpAndDownOffest);
    const glm::vec3 offset =
        FromAngles(glm::degrees(glm::vec3(pitch, _view.RightAndLeft, 0))) * glm::vec3(0, 0, -distance);
    if (const glm::vec3 level(-offset.x, 0, -offset.z); glm::length(level) > 0)
    {
        const glm::vec3 forward = glm::normalize(level), right(forward.z, 0, -forward.x);
        centre += forward * _view.Pivot2D_Y + right * _view.Pivot2D_X;
    }

    constexpr float MinHeightAboveGround = 1, SmoothTime = 0.05f; // units, seconds
    glm::vec3 goal = centre + offset * (2 - (_view.Zoom + _zoomOffset));
    if (!_isFirstEnter) goal.y = std::max(goal.y, GetMapHeight(goal) + MinHeightAboveGround);
    Host()->SetPosition(SmoothDamp(Host()->Position(), goal, _cameraVelocity, SmoothTime, dt));
    Host()->Get<Camera>()->FieldOfView = _view.FieldOfView;
    Host()->LookAt(centre);
}

// ---- other views

void CameraController::SetFlightCamera(EnumCameraMode mode)
{
    ChangeNewState(mode);
    _view = FlightView; // stays in Camera3D; the other modes blend from here to their own views
    HeightPlayerCenter = 1;
}

// Nothing calls it with true yet, so the game never shows the first view.
void CameraController::FirstEnterCamera(bool isFirstEnter)
{
    _isFirstEnter = isFirstEnter;
    if (!isFirstEnter)
    {
        const float direction = _view.RightAndLeft;
        _view = _auto;
        _view.RightAndLeft = direction;
        _view.FieldOfView = 40; // stays as in the first view
        return ResetNearClipPlane();
    }
    constexpr float AlmostOpposite = 3; // radians
    _view = FirstEntryView;
    const glm::vec3 direction = MainCharacterDirection().value_or(glm::vec3(0, 0, 1));
    _view.RightAndLeft = std::fmod(std::atan2(direction.x, direction.z) + FullTurn + AlmostOpposite, FullTurn);
    Host()->Get<Camera>()->Near = 0.8f;
}

void CameraController::OnEventSleepMode(bool isOn)
{
    _isAsleep = isOn;
    Host()->Get<Camera>()->SetEnabled(!isOn);
    if (isOn) Assets::UnloadUnused();
}
}
