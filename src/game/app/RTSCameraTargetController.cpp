#include "app/RTSCameraTargetController.h"
#include "drawing/Surface.h"
#include "physics/Queries.h"
#include "runtime/Clock.h"
#include "runtime/SmoothDamp.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
GameMap* CurrentMap()
{
    const bool isReady = MapManager::Instantiated() && MapManager::Instance().IsMapReady();
    return isReady ? MapManager::Instance().GetMap() : nullptr;
}
float GetHeight(float x, float z)
{
    const GameMap* map = CurrentMap();
    return map ? map->GetHeight(std::abs(x), z) : 0; // X is negative in the scene, but positive on maps
}
}

void RTSCameraTargetController::Created()
{
    if (const Ref<Camera> camera = Camera::Main()) _driver = camera->Host()->Get<ShotBlender>();
    if (_instance && _instance != Ref(*this)) Destroy(_instance->Self());
    _instance = *this;
}

void RTSCameraTargetController::Destroyed()
{
    if (_instance == Ref(*this)) _instance = {};
}

void RTSCameraTargetController::Started()
{
    if (!VirtualCamera) return;
    _cameraTilt.current = _cameraTilt.target = (CameraTiltMin + CameraTiltMax) / 2;
    _cameraRotate.current = _cameraRotate.target = VirtualCamera->Host()->Angles().y;
    VirtualCamera->Host()->SetAngles({_cameraTilt.current, _cameraRotate.current, 0});
    _framing = VirtualCamera->Host()->Get<Framing>();
    _currentCameraZoom = _framing->Distance;
    NotifyZoom();
}

void RTSCameraTargetController::Update(float)
{
    if (!_framing) return;
    _fingers = Gestures::Fingers();
    _touchPoint = HasOneFinger() ? _fingers[0].current : glm::vec2(0);
    if (_driver) _driver->IgnoresTimeScale = IndependentDriverTimeScale;
    HandleScreenSideMove();
    HandleMouseDrag();
    HandleKeysMove();
    HandleZoom();
    HandleRotation();
    HandleGroundHeightCorrection();
    HandleTargetLock();
    HandleBoundaries();
    HandleHeightOffset();
}

float RTSCameraTargetController::GetTimeScale() const
{
    return IndependentTimeScale ? Clock::UnscaledDelta() : Clock::Delta();
}
void RTSCameraTargetController::LockMouse(bool lockMouse) { Surface::LockPointer(lockMouse); }
void RTSCameraTargetController::NotifyZoom()
{
    OnZoomHandled({.currentZoomValue = _framing->Distance,
                   .targetZoomValue = _currentCameraZoom,
                   .minZoom = CameraZoomMin,
                   .maxZoom = CameraZoomMax});
}

glm::vec2 RTSCameraTargetController::GetMouseScreenSide(glm::vec2 mousePosition) const
{
    const glm::vec2 size = Surface::IsOpen() ? glm::vec2(Surface::Size()) : glm::vec2(1280, 720);
    const auto side = [this](float position, float length) {
        if (position < 0 || position > length) return 0.0f;
        if (position <= ScreenSidesZoneSize) return -1.0f;
        return position >= length - ScreenSidesZoneSize ? 1.0f : 0.0f;
    };
    return {side(mousePosition.x, size.x), side(mousePosition.y, size.y)};
}

void RTSCameraTargetController::HandleScreenSideMove()
{
    const glm::vec2 side = GetMouseScreenSide(_touchPoint);
    _isSideZoneMoving = side != glm::vec2(0) && !_isDragging && !_isRotating && AllowScreenSideMove && HasOneFinger();
    if (!_isSideZoneMoving) return;
    CancelTargetLock();
    MoveTargetRelativeToCamera({side.x, 0, side.y}, CameraScreenSideSpeed);
}

// The building keeps moving while the finger rests, the faster the further the finger is from where it came down.
// While AllowDragMove is set, a finger drags instead of swiping or turning.
void RTSCameraTargetController::HandleMouseDrag()
{
    if (_isRotating || _isSideZoneMoving) return;
    const bool isDragged = HasOneFinger() && AllowDragMove;
    if (isDragged && !_isDragging)
    {
        _mouseLockPos = _touchPoint;
        CancelTargetLock();
        OnMouseDragStarted({.mouseLockPosition = _mouseLockPos});
    }
    if (!isDragged && _isDragging) OnMouseDragStopped();
    _isDragging = isDragged;
    if (!_isDragging) return;
    const glm::vec2 offset = _touchPoint - _mouseLockPos;
    const bool isMoving = glm::length(offset) > CameraDragDeadZone;
    // CameraMouseSpeed is reached 100 pixels away from where the finger came down.
    if (isMoving) MoveTargetRelativeToCamera({offset.x, 0, offset.y}, CameraMouseSpeed / 100);
    OnMouseDragHandled({.isMoving = isMoving, .mousePosition = _touchPoint});
}

void RTSCameraTargetController::HandleKeysMove()
{
    if (!AllowKeysMove || _isDragging || _isSideZoneMoving || !HasOneFinger()) return;
    const glm::vec2 movement = _fingers[0].ScaledDelta();
    if (movement == glm::vec2(0)) return;
    CancelTargetLock();
    MoveTargetRelativeToCamera({movement.x, 0, movement.y}, CameraKeysSpeed);
}

// Changes the distance as long as the fingers are apart from where they came down, the faster the further. Spreading
// them moves the camera away: unusual, but what players of this game are used to.
void RTSCameraTargetController::HandleZoom()
{
    if (AllowZoom && _fingers.size() == 2)
    {
        constexpr float PixelsPerStep = 500;
        const float startSpan = glm::distance(_fingers[0].start, _fingers[1].start);
        const float span = glm::distance(_fingers[0].current, _fingers[1].current);
        const float change = (startSpan - span) / PixelsPerStep;
        _currentCameraZoom = std::clamp(_currentCameraZoom - change * CameraZoomSpeed, CameraZoomMin, CameraZoomMax);
        if (change != 0) CancelTargetLock();
    }
    _framing->Distance =
        SmoothDamp(_framing->Distance, _currentCameraZoom, _zoomVelocity, CameraZoomSmoothTime / 100, GetTimeScale());
    constexpr float Precision = 10000; // distances that are equal to four decimals count as reached
    if (std::round(_framing->Distance * Precision) != std::round(_currentCameraZoom * Precision)) NotifyZoom();
}

void RTSCameraTargetController::HandleRotation()
{
    if (_isDragging) return;
    const bool isRotated = HasOneFinger() && AllowRotate;
    if (isRotated)
        OnRotateStarted(); // in each frame
    else if (_isRotating)
        OnRotateStopped();
    _isRotating = isRotated;
    if (isRotated) Rotate(_fingers[0].ScaledDelta() / 10.0f); // CameraRotateSpeed: degrees per 10 scaled pixels
    for (SmoothAngle* angle : {&_cameraRotate, &_cameraTilt})
        angle->current = SmoothDamp(angle->current, angle->target, angle->velocity, CameraTargetRotateSmoothTime / 100,
                                    GetTimeScale());
    VirtualCamera->Host()->SetAngles({_cameraTilt.current, _cameraRotate.current, 0});
    OnRotateHandled({.currentRotation = {_cameraRotate.current, _cameraTilt.current},
                     .targetRotation = {_cameraRotate.target, _cameraTilt.target},
                     .clockwise = _currentRotateDir});
}

void RTSCameraTargetController::Rotate(glm::vec2 movement)
{
    if (movement.x != 0)
    {
        const float turn = movement.x * CameraRotateSpeed * (InvertMouseHorizontal ? -1.0f : 1.0f);
        _currentRotateDir = movement.x > 0;
        _cameraRotate.target += turn;
        if (CameraTarget) CameraTarget->SetRotation(FromAngles({0, turn, 0}) * CameraTarget->Rotation());
    }
    if (movement.y != 0 && AllowTiltRotate)
    {
        const float tilt = movement.y * CameraRotateSpeed * (InvertMouseVertical ? -1.0f : 1.0f);
        _cameraTilt.target = std::clamp(_cameraTilt.target - tilt, CameraTiltMin, CameraTiltMax);
    }
}

void RTSCameraTargetController::HandleGroundHeightCorrection()
{
    if (_isLockedOnTarget || !CameraTarget) return;
    constexpr float RayHeight = 1000; // above everything; much higher, the hit's height would be imprecise
    constexpr glm::vec3 Down(0, -1, 0);
    glm::vec3 position = CameraTarget->Position();
    RayHit hit;
    if (!RayCast({position.x, RayHeight, position.z}, Down, 2 * RayHeight, GroundLayer, {&hit, 1})) return;
    const float progress = std::clamp(CameraTargetGroundHeightCheckSmoothTime * GetTimeScale(), 0.0f, 1.0f);
    position.y = std::lerp(position.y, hit.point.y, progress);
    CameraTarget->SetPosition(position);
}

void RTSCameraTargetController::HandleTargetLock()
{
    if (!_isLockedOnTarget || !CameraTarget) return;
    const float progress = std::clamp(TargetLockSpeed * GetTimeScale(), 0.0f, 1.0f);
    const glm::vec3 goal = _lockedOnTransform ? _lockedOnTransform->Position() : _lockedOnPosition;
    CameraTarget->SetPosition(glm::mix(CameraTarget->Position(), goal, _hardLocked ? 1 : progress));
    _currentCameraZoom = std::lerp(_currentCameraZoom, _lockedOnZoom, progress);
}

void RTSCameraTargetController::HandleBoundaries()
{
    if (!CameraTarget) return;
    glm::vec3 position = CameraTarget->Position();
    const auto keepWithin = [&position](float& coordinate, float min, float max) {
        if (coordinate >= min && coordinate <= max) return;
        position.y = GetHeight(position.x, position.z); // of the ground outside; later frames correct it
        coordinate = coordinate > max ? max : min;
    };
    keepWithin(position.x, BoundaryMinX, BoundaryMaxX);
    keepWithin(position.z, BoundaryMinZ, BoundaryMaxZ);
    CameraTarget->SetPosition(position);
}

void RTSCameraTargetController::HandleHeightOffset()
{
    if (!AllowHeightOffsetChange) return;
    _heightOffset = std::clamp(_heightOffset, HeightOffsetMin, HeightOffsetMax);
    _framing->Offset = {0, _heightOffset, 0};
}

// Moves the building the faster, the further the camera is away.
void RTSCameraTargetController::MoveTargetRelativeToCamera(glm::vec3 direction, float speed)
{
    if (!CameraTarget) return;
    const float distanceFactor = CameraZoomMin > 0 ? _framing->Distance / CameraZoomMin : 1;
    const float step = distanceFactor * speed * GetTimeScale();
    const glm::vec3 movement(direction.x * step, 0, direction.z * step);
    glm::vec3 position = CameraTarget->Position() + VirtualCamera->Host()->Rotation() * movement;
    if (CurrentMap()) position.y = GetHeight(position.x, position.z);
    CameraTarget->SetPosition(position);
}

void RTSCameraTargetController::LockOnTarget(glm::vec3 position, float zoomFactor, bool hardLock)
{
    CancelTargetLock();
    _lockedOnPosition = position;
    _lockedOnZoom = zoomFactor;
    _hardLocked = hardLock;
    _heightOffset = HeightOffsetMin;
    _isLockedOnTarget = true;
}

void RTSCameraTargetController::LockOnTarget(Ref<Object> transform, float zoomFactor, bool hardLock)
{
    LockOnTarget(glm::vec3(0), zoomFactor, hardLock);
    _lockedOnTransform = transform;
}

void RTSCameraTargetController::CancelTargetLock()
{
    _isLockedOnTarget = false;
    _lockedOnTransform = {};
    _lockedOnPosition = glm::vec3(0);
}
}
