#include "app/Orbiter.h"
#include "app/TouchInfo.h"
#include "core/Log.h"
#include "drawing/Surface.h"
#include "runtime/Clock.h"
#include "ui/EventSystem.h"

namespace Orbiter
{
namespace
{
using VuriZaz::Log;

float ClampAngle(float angle, float min, float max)
{
    return std::clamp(angle < -360 ? angle + 360 : angle > 360 ? angle - 360 : angle, min, max);
}
float EaseOut(float start, float end, float percent) { return start + (end - start) * (1 - std::exp2(-10 * percent)); }

// Returns how far the pointer has moved in this frame, in units of 10 pixels.
glm::vec2 PointerWay()
{
    if (!Platform::Input::TouchCount() || EventSystem::HitTop(Platform::Input::PointerPosition())) return glm::vec2(0);
    const Touch& touch = Platform::Input::Touch(0);
    return (touch.current - touch.last) * 0.1f;
}
}

bool LegacyCameraInput::RightMousePressed() const
{
    return GameMain::TouchInfo::Instantiated() && GameMain::TouchInfo::Instance().DragByTouch();
}
float LegacyCameraInput::GetHorizontalMoveAxis() const { return PointerWay().x * 15; }
float LegacyCameraInput::GetVerticalMoveAxis() const { return PointerWay().y * 10; }
float LegacyCameraInput::ScrollValue() const
{
    return EventSystem::HitTop(Platform::Input::PointerPosition()) ? 0 : Platform::Input::Wheel().y * 0.1f;
}

void Orbiter::Activated()
{
    if (Target) Initialize();
}

void Orbiter::Started()
{
    if (Target)
        Initialize();
    else
        Log::Warning("Orbiter has no target and will not function.");
}

void Orbiter::Initialize()
{
    _parentCamera = Host()->Get<Camera>();
    if (!_cameraInput) _cameraInput = std::make_unique<LegacyCameraInput>();
    _cameraTarget = nullptr;
    for (const auto& component : Target->Components())
        if (auto* turns = dynamic_cast<ICameraTarget*>(component.get())) _cameraTarget = turns;
    _lastTargetPosition = Target->Position();
    _followTarget = _lastTargetPosition + glm::vec3(0, HeightOffset, 0);
    _colliderBox = std::make_unique<ColliderBox>(*_parentCamera, *this);
    _distanceToTarget = _desiredDistanceToTarget = _zoomStartDistance =
        glm::distance(Host()->Position(), _followTarget);
    Host()->LookAt(_followTarget);
    const glm::vec3 angles = Host()->Angles();
    _yRotation = angles.y;
    _xRotation =
        std::clamp(angles.x > 180 ? angles.x - 360 : angles.x, VerticalRotationMinLimit, VerticalRotationMaxLimit);
    if (!_cameraTarget)
        Log::Warning("Orbiter target has not implemented ICameraTarget. Target will not pivot unless "
                     "RotateTargetDirectly is set to true.");
}

void Orbiter::LateUpdate(float dt)
{
    if (EnableDebugControls)
    {
        Surface::WaitForScreen(false);
        Clock::TargetFrameRate = TargetFrameRate;
    }
    if (!Target || !_colliderBox) return;
    const Input input = GetInputValues();
    _followTarget = Target->Position() + glm::vec3(0, HeightOffset, 0);
    _colliderBox->Follow(Target.Get(), _followTarget);
    if (input.rightMouseDown)
    {
        RotateTarget(Host()->Angles().y);
        _pivoting = false;
    }
    if (input.rightMouseUp)
    {
        _pivoting = true;
        _pivotEndAngle = Host()->Angles().y - HeightOffset;
    }
    ProcessScrollInput(input.scrollValue);
    Zoom(dt);
    OrbitTarget(input, dt);
    if (input.rightMousePressed) AdjustTarget();
    if (_pivoting) PivotTargetToCamera(_pivotEndAngle, true, dt);
    _lastTargetPosition = Target->Position();
}

Orbiter::Input Orbiter::GetInputValues() const
{
    constexpr float Step = 0.02f;
    return {.leftMousePressed = _cameraInput->LeftMousePressed(),
            .rightMousePressed = _cameraInput->RightMousePressed(),
            .rightMouseDown = _cameraInput->RightMouseDown(),
            .rightMouseUp = _cameraInput->RightMouseUp(),
            .scrollValue = std::clamp(_cameraInput->ScrollValue(), -0.1f, 0.1f),
            .horizontalMoveAxis = _cameraInput->GetHorizontalMoveAxis() * HorizontalRotationSpeed * Step,
            .verticalMoveAxis = _cameraInput->GetVerticalMoveAxis() * VerticalRotationSpeed * Step};
}

void Orbiter::ProcessScrollInput(float scrollValue)
{
    if (scrollValue == 0) return;
    const float delta = -scrollValue * ScrollSensitivity,
                wanted = std::clamp(_desiredDistanceToTarget + delta, 0.0f, ZoomMax);
    const bool goesInside = EnableFirstPerson && wanted < ZoomMin && delta <= 0;
    _desiredDistanceToTarget = goesInside ? 0
                               : EnableFirstPerson && delta <= 0
                                   ? wanted
                                   : std::clamp(wanted, ZoomMin, std::max(ZoomMin, ZoomMax));
    StartZoom(_distanceToTarget);
}

void Orbiter::Zoom(float dt)
{
    if (_desiredDistanceToTarget == _distanceToTarget) return;
    _zoomTime = std::min(_zoomTime + dt, ZoomSpeed);
    const float share = ZoomSpeed > 0 ? _zoomTime / ZoomSpeed : 1;
    _distanceToTarget = std::clamp(EaseOut(_zoomStartDistance, _desiredDistanceToTarget, share), 0.0f, ZoomMax);
    if (_distanceToTarget < 0.01f) _distanceToTarget = 0;
}

void Orbiter::OrbitTarget(const Input& input, float dt)
{
    float rx = _xRotation, ry = _yRotation, v = 0;
    if (input.leftMousePressed || input.rightMousePressed)
    {
        ry += input.horizontalMoveAxis;
        v = input.verticalMoveAxis;
        if (_groundLookRotation != 0)
            _groundLookRotation = std::clamp(_groundLookRotation - v, VerticalRotationMinLimit, 0.0f);
        else
            rx = ClampAngle(rx - v, VerticalRotationMinLimit, VerticalRotationMaxLimit);
    }
    glm::vec3 position = FindPosition(rx, ry);
    const bool isOccluded = _colliderBox->CheckForOcclusion(position, FromAngles({rx + _groundLookRotation, ry, 0}));
    if (isOccluded)
    {
        position = _colliderBox->UnoccludedPosition;
        if (rx < 0 && EnableGroundLook && v > 0 && _groundLookRotation == 0) LookUpFromGround(rx, ry, position);
    }
    else if (_groundLookRotation < 0)
    {
        const float increment = FindNextGroundLookZoomIncrement(rx, ry, dt);
        _groundLookRotation = std::clamp(increment + _groundLookRotation, VerticalRotationMinLimit, 0.0f);
        rx = std::clamp(rx - increment, VerticalRotationMinLimit, 0.0f);
        position = FindPosition(rx, ry);
    }
    _distanceToTarget = glm::distance(_followTarget, position);
    if (isOccluded)
    {
        StartZoom(_distanceToTarget);
        HandleFirstPersonVisibility();
    }
    Host()->SetPosition(position - Host()->Forward() * _parentCamera->Near);
    Host()->SetRotation(FromAngles({rx + _groundLookRotation, ry, 0}));
    _xRotation = rx;
    _yRotation = ry;
}

// The camera has been lowered onto the ground. It stays there, and the rest of the rotation tilts it upwards.
void Orbiter::LookUpFromGround(float& rotationX, float rotationY, glm::vec3& position)
{
    const float start = FindGroundLookOcclusionAngle(_xRotation, rotationX, rotationY);
    _groundLookRotation = rotationX - start;
    rotationX = std::clamp(start, VerticalRotationMinLimit, -0.1f);
    position = FindPosition(rotationX, rotationY);
    if (_colliderBox->CheckForOcclusion(position, FromAngles({_groundLookRotation + rotationX, rotationY, 0})))
        position = _colliderBox->UnoccludedPosition;
}

glm::vec3 Orbiter::FindPosition(float rotationX, float rotationY) const
{
    return _followTarget + FromAngles({rotationX, rotationY, 0}) * glm::vec3(0, 0, -_distanceToTarget);
}

// Returns the first angle from `start` on at which the camera is blocked, or `end`.
float Orbiter::OcclusionFan(float xRotationStart, float yRotation, float start, float end)
{
    const float step = std::max(OcclusionFanIncrement, 0.01f);
    for (; end > start; start += step)
    {
        const float x = xRotationStart - start;
        if (_colliderBox->CheckForOcclusion(FindPosition(x, yRotation),
                                            FromAngles({x + _groundLookRotation, yRotation, 0})))
            break;
    }
    return start;
}

float Orbiter::FindGroundLookOcclusionAngle(float xRotationStart, float xRotationEnd, float yRotation)
{
    const float free = OcclusionFan(xRotationStart, yRotation, 0, std::abs(xRotationStart - xRotationEnd));
    return std::min(std::max(xRotationStart - free, xRotationEnd), xRotationStart);
}

float Orbiter::FindNextGroundLookZoomIncrement(float xRotationStart, float yRotation, float dt)
{
    return OcclusionFan(xRotationStart, yRotation, GroundLookBuffer, dt * GroundZoomFactor + GroundLookBuffer) -
           GroundLookBuffer;
}
}
