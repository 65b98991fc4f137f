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
    if (angle < -360)
        angle += 360;
    else if (angle > 360)
        angle -= 360;
    return std::clamp(angle, min, max);
}

// Moves from start to end, fast at first. `percent` is 0 to 1.
float EaseOut(float start, float end, float percent) { return start + (end - start) * (1 - std::exp2(-10 * percent)); }

// Returns how far the pointer has moved in this frame, in units of 10 pixels. Zero over a UI screen.
glm::vec2 PointerMovement()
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
// With the default speeds of Orbiter, a pixel turns the camera by 0.45 degrees, or tilts it by 0.24.
float LegacyCameraInput::GetHorizontalMoveAxis() const { return PointerMovement().x * 15; }
float LegacyCameraInput::GetVerticalMoveAxis() const { return PointerMovement().y * 10; }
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
        if (auto* target = dynamic_cast<ICameraTarget*>(component.get())) _cameraTarget = target;
    _lastTargetPosition = Target->Position();
    _followTarget = _lastTargetPosition + glm::vec3(0, HeightOffset, 0);
    _colliderBox = std::make_unique<ColliderBox>(*_parentCamera, *this);
    _distanceToTarget = _desiredDistanceToTarget = _zoomStartDistance =
        glm::distance(Host()->Position(), _followTarget);
    Host()->LookAt(_followTarget);
    const glm::vec3 angles = Host()->Angles(); // 0 to 360 degrees
    const float pitch = angles.x > 180 ? angles.x - 360 : angles.x;
    _xRotation = std::clamp(pitch, VerticalRotationMinLimit, VerticalRotationMaxLimit);
    _yRotation = angles.y;
    if (!_cameraTarget)
        Log::Warning("Orbiter target has not implemented ICameraTarget. Target will not pivot unless "
                     "RotateTargetDirectly is set to true.");
}

void Orbiter::LateUpdate(float dt)
{
    if (EnableDebugControls)
    {
        Surface::SetVerticalSync(false);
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
        // A slip, as the height is no angle. With the usual height, the target ends 1.3 degrees beside the camera's
        // direction.
        _pivotEndAngle = Host()->Angles().y - HeightOffset;
    }
    ProcessScrollInput(input.scrollValue);
    Zoom(dt);
    OrbitTarget(input, dt);
    if (input.rightMousePressed) AdjustTarget();
    if (_pivoting) PivotTargetToCamera(_pivotEndAngle, /*smooth=*/true, dt);
    _lastTargetPosition = Target->Position();
}

Orbiter::Input Orbiter::GetInputValues() const
{
    constexpr float Step = 0.02f; // not the frame's time: the axes are the distance that the pointer has moved in it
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
    const float change = -scrollValue * ScrollSensitivity;
    const float distance = std::clamp(_desiredDistanceToTarget + change, 0.0f, ZoomMax);
    const bool mayEnterFirstPerson = EnableFirstPerson && change <= 0;
    if (!mayEnterFirstPerson)
        _desiredDistanceToTarget = std::clamp(distance, ZoomMin, std::max(ZoomMin, ZoomMax));
    else
        _desiredDistanceToTarget = distance < ZoomMin ? 0 : distance;
    StartZoom(_distanceToTarget);
}

void Orbiter::Zoom(float dt)
{
    if (_desiredDistanceToTarget == _distanceToTarget) return;
    _zoomTime = std::min(_zoomTime + dt, ZoomSpeed);
    const float progress = ZoomSpeed > 0 ? _zoomTime / ZoomSpeed : 1;
    _distanceToTarget = std::clamp(EaseOut(_zoomStartDistance, _desiredDistanceToTarget, progress), 0.0f, ZoomMax);
    constexpr float FirstPersonDistance = 0.01f;
    if (_distanceToTarget < FirstPersonDistance) _distanceToTarget = 0;
}

void Orbiter::OrbitTarget(const Input& input, float dt)
{
    float rotationX = _xRotation, rotationY = _yRotation, lowering = 0;
    if (input.leftMousePressed || input.rightMousePressed)
    {
        rotationY += input.horizontalMoveAxis;
        lowering = input.verticalMoveAxis;
        if (_groundLookRotation != 0)
            _groundLookRotation = std::clamp(_groundLookRotation - lowering, VerticalRotationMinLimit, 0.0f);
        else
            rotationX = ClampAngle(rotationX - lowering, VerticalRotationMinLimit, VerticalRotationMaxLimit);
    }
    glm::vec3 position = FindPosition(rotationX, rotationY);
    const glm::quat rotation = FromAngles({rotationX + _groundLookRotation, rotationY, 0});
    const bool isOccluded = _colliderBox->CheckForOcclusion(position, rotation);
    if (isOccluded)
    {
        position = _colliderBox->UnoccludedPosition;
        if (EnableGroundLook && _groundLookRotation == 0 && rotationX < 0 && lowering > 0)
            BeginGroundLook(rotationX, rotationY, position);
    }
    else if (_groundLookRotation < 0) // ends gradually
    {
        const float increment = FindNextGroundLookZoomIncrement(rotationX, rotationY, dt);
        _groundLookRotation = std::clamp(increment + _groundLookRotation, VerticalRotationMinLimit, 0.0f);
        rotationX = std::clamp(rotationX - increment, VerticalRotationMinLimit, 0.0f);
        position = FindPosition(rotationX, rotationY);
    }
    _distanceToTarget = glm::distance(_followTarget, position);
    if (isOccluded)
    {
        StartZoom(_distanceToTarget);
        // Only obstacles fade or hide the target. After a zoom to the first-person view it stays visible, although the
        // camera is inside it.
        HandleFirstPersonVisibility();
    }
    Host()->SetPosition(position - Host()->Forward() * _parentCamera->Near); // the near plane is at `position`
    Host()->SetRotation(FromAngles({rotationX + _groundLookRotation, rotationY, 0}));
    _xRotation = rotationX;
    _yRotation = rotationY;
}

// Leaves the camera where it touches the ground. The rest of the rotation tilts it upwards.
void Orbiter::BeginGroundLook(float& rotationX, float rotationY, glm::vec3& position)
{
    const float groundAngle = FindGroundLookOcclusionAngle(_xRotation, rotationX, rotationY);
    _groundLookRotation = rotationX - groundAngle;
    rotationX = std::clamp(groundAngle, VerticalRotationMinLimit, -0.1f);
    position = FindPosition(rotationX, rotationY);
    if (_colliderBox->CheckForOcclusion(position, FromAngles({_groundLookRotation + rotationX, rotationY, 0})))
        position = _colliderBox->UnoccludedPosition;
}

glm::vec3 Orbiter::FindPosition(float rotationX, float rotationY) const
{
    return _followTarget + FromAngles({rotationX, rotationY, 0}) * glm::vec3(0, 0, -_distanceToTarget);
}

// Lowers the camera from `xRotationStart` step by step. Returns the first angle from `start` on by which it is lowered
// when something blocks it; at least `end` if nothing does.
float Orbiter::OcclusionFan(float xRotationStart, float yRotation, float start, float end)
{
    const float step = std::max(OcclusionFanIncrement, 0.01f);
    for (; end > start; start += step)
    {
        const float xRotation = xRotationStart - start;
        const glm::quat rotation = FromAngles({xRotation + _groundLookRotation, yRotation, 0});
        if (_colliderBox->CheckForOcclusion(FindPosition(xRotation, yRotation), rotation)) break;
    }
    return start;
}

float Orbiter::FindGroundLookOcclusionAngle(float xRotationStart, float xRotationEnd, float yRotation)
{
    const float freeAngle = OcclusionFan(xRotationStart, yRotation, 0, std::abs(xRotationStart - xRotationEnd));
    return std::min(std::max(xRotationStart - freeAngle, xRotationEnd), xRotationStart);
}

float Orbiter::FindNextGroundLookZoomIncrement(float xRotationStart, float yRotation, float dt)
{
    const float maxAngle = dt * GroundZoomFactor + GroundLookBuffer;
    return OcclusionFan(xRotationStart, yRotation, GroundLookBuffer, maxAngle) - GroundLookBuffer;
}
}
