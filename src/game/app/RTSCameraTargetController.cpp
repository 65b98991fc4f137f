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
    return MapManager::Instantiated() && MapManager::Instance().IsMapReady() ? MapManager::Instance().GetMap()
                                                                             : nullptr;
}
float GetHeight(float x, float z)
{
    const GameMap* map = CurrentMap();
    return map ? map->GetHeight(std::abs(x), z) : 0;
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
    TellZoom();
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
void RTSCameraTargetController::TellZoom()
{
    OnZoomHandled({_framing->Distance, _currentCameraZoom, CameraZoomMin, CameraZoomMax});
}

glm::vec2 RTSCameraTargetController::GetMouseScreenSide(glm::vec2 mousePosition) const
{
    const glm::vec2 size = Surface::IsOpen() ? glm::vec2(Surface::Size()) : glm::vec2(1280, 720);
    const auto side = [this](float at, float length) {
        return at >= 0 && at <= ScreenSidesZoneSize                 ? -1.0f
               : at >= length - ScreenSidesZoneSize && at <= length ? 1.0f
                                                                    : 0.0f;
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
void RTSCameraTargetController::HandleMouseDrag()
{
    if (_isRotating || _isSideZoneMoving) return;
    const bool drags = HasOneFinger() && AllowDragMove;
    if (drags && !_isDragging)
    {
        _mouseLockPos = _touchPoint;
        CancelTargetLock();
        OnMouseDragStarted({_mouseLockPos});
    }
    if (!drags && _isDragging) OnMouseDragStopped();
    _isDragging = drags;
    if (!_isDragging) return;
    const glm::vec2 way = _touchPoint - _mouseLockPos;
    const bool isMoving = glm::length(way) > CameraDragDeadZone;
    if (isMoving) MoveTargetRelativeToCamera({way.x, 0, way.y}, CameraMouseSpeed / 100);
    OnMouseDragHandled({isMoving, _touchPoint});
}

void RTSCameraTargetController::HandleKeysMove()
{
    if (!AllowKeysMove || _isDragging || _isSideZoneMoving || !HasOneFinger()) return;
    const glm::vec2 way = _fingers[0].ScaledDelta();
    if (way == glm::vec2(0)) return;
    CancelTargetLock();
    MoveTargetRelativeToCamera({way.x, 0, way.y}, CameraKeysSpeed);
}

void RTSCameraTargetController::HandleZoom()
{
    if (AllowZoom && _fingers.size() == 2)
    {
        const float closer = (glm::distance(_fingers[0].start, _fingers[1].start) -
                              glm::distance(_fingers[0].current, _fingers[1].current)) /
                             500;
        _currentCameraZoom = std::clamp(_currentCameraZoom - closer * CameraZoomSpeed, CameraZoomMin, CameraZoomMax);
        if (closer != 0) CancelTargetLock();
    }
    _framing->Distance =
        SmoothDamp(_framing->Distance, _currentCameraZoom, _zoomVelocity, CameraZoomSmoothTime / 100, GetTimeScale());
    constexpr float Places = 10000;
    if (std::round(_framing->Distance * Places) != std::round(_currentCameraZoom * Places)) TellZoom();
}

void RTSCameraTargetController::HandleRotation()
{
    if (_isDragging) return;
    const bool rotates = HasOneFinger() && AllowRotate;
    if (rotates)
        OnRotateStarted();
    else if (_isRotating)
        OnRotateStopped();
    _isRotating = rotates;
    if (rotates)
    {
        const glm::vec2 way = _fingers[0].ScaledDelta() / 10.0f;
        const float around = way.x * CameraRotateSpeed * (InvertMouseHorizontal ? -1.0f : 1.0f),
                    down = way.y * CameraRotateSpeed * (InvertMouseVertical ? -1.0f : 1.0f);
        if (way.x != 0)
        {
            _currentRotateDir = way.x > 0;
            _cameraRotate.target += around;
            if (CameraTarget) CameraTarget->SetRotation(FromAngles({0, around, 0}) * CameraTarget->Rotation());
        }
        if (way.y != 0 && AllowTiltRotate)
            _cameraTilt.target = std::clamp(_cameraTilt.target - down, CameraTiltMin, CameraTiltMax);
    }
    for (Turn* turn : {&_cameraRotate, &_cameraTilt})
        turn->current =
            SmoothDamp(turn->current, turn->target, turn->velocity, CameraTargetRotateSmoothTime / 100, GetTimeScale());
    VirtualCamera->Host()->SetAngles({_cameraTilt.current, _cameraRotate.current, 0});
    OnRotateHandled(
        {{_cameraRotate.current, _cameraTilt.current}, {_cameraRotate.target, _cameraTilt.target}, _currentRotateDir});
}

void RTSCameraTargetController::HandleGroundHeightCorrection()
{
    if (_isLockedOnTarget || !CameraTarget) return;
    constexpr float AboveAll = 1000; // where single precision still knows tenths of millimetres
    glm::vec3 at = CameraTarget->Position();
    RayHit hit;
    if (!RayCast({at.x, AboveAll, at.z}, {0, -1, 0}, 2 * AboveAll, GroundLayer, {&hit, 1})) return;
    at.y =
        std::lerp(at.y, hit.point.y, std::clamp(CameraTargetGroundHeightCheckSmoothTime * GetTimeScale(), 0.0f, 1.0f));
    CameraTarget->SetPosition(at);
}

void RTSCameraTargetController::HandleTargetLock()
{
    if (!_isLockedOnTarget || !CameraTarget) return;
    const float share = std::clamp(TargetLockSpeed * GetTimeScale(), 0.0f, 1.0f);
    const glm::vec3 goal = _lockedOnTransform ? _lockedOnTransform->Position() : _lockedOnPosition;
    CameraTarget->SetPosition(glm::mix(CameraTarget->Position(), goal, _hardLocked ? 1 : share));
    _currentCameraZoom = std::lerp(_currentCameraZoom, _lockedOnZoom, share);
}

void RTSCameraTargetController::HandleBoundaries()
{
    if (!CameraTarget) return;
    glm::vec3 at = CameraTarget->Position();
    const auto keep = [&at](float& place, float min, float max) {
        if (place >= min && place <= max) return;
        at.y = GetHeight(at.x, at.z);
        place = place > max ? max : min;
    };
    keep(at.x, BoundaryMinX, BoundaryMaxX);
    keep(at.z, BoundaryMinZ, BoundaryMaxZ);
    CameraTarget->SetPosition(at);
}

void RTSCameraTargetController::HandleHeightOffset()
{
    if (!AllowHeightOffsetChange) return;
    _heightOffset = std::clamp(_heightOffset, HeightOffsetMin, HeightOffsetMax);
    _framing->Offset = {0, _heightOffset, 0};
}

void RTSCameraTargetController::MoveTargetRelativeToCamera(glm::vec3 direction, float speed)
{
    if (!CameraTarget) return;
    const float further = CameraZoomMin > 0 ? _framing->Distance / CameraZoomMin : 1,
                step = further * speed * GetTimeScale();
    glm::vec3 at = CameraTarget->Position() +
                   VirtualCamera->Host()->Rotation() * glm::vec3(direction.x * step, 0, direction.z * step);
    if (CurrentMap()) at.y = GetHeight(at.x, at.z);
    CameraTarget->SetPosition(at);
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
