#pragma once
#include "core/Namespaces.h"
#include "drawing/CameraShots.h"
#include "runtime/Layers.h"
#include "runtime/Signal.h"
#include "ui/Gestures.h"

namespace GameMain
{
struct OnRotateHandledEventArgs
{
    glm::vec2 currentRotation, targetRotation; // around and down, degrees
    bool clockwise;
};
struct OnMouseDragStartedEventArgs
{
    glm::vec2 mouseLockPosition; // pixels
};
struct OnMouseDragHandledEventArgs
{
    bool isMoving;
    glm::vec2 mousePosition; // pixels
};
struct OnZoomHandledEventArgs
{
    float currentZoomValue, targetZoomValue, minZoom, maxZoom;
};

// Moves and turns a building that is being placed. A shot follows it from above. One finger drags the building, or
// turns it with the camera; two fingers zoom. There is one controller at a time; a new one destroys the old one.
class RTSCameraTargetController final : public Component
{
public:
    Ref<Shot> VirtualCamera; // with its Framing
    LayerMask GroundLayer;
    Ref<Object> CameraTarget;
    bool IndependentTimeScale = true, IndependentDriverTimeScale = true;
    bool AllowRotate = true, AllowTiltRotate = true, AllowZoom = true, AllowDragMove = true, AllowKeysMove = true;
    bool AllowScreenSideMove = true, AllowHeightOffsetChange = true, InvertMouseVertical = false,
         InvertMouseHorizontal = false;
    float CameraMouseSpeed = 2, CameraRotateSpeed = 3, CameraKeysSpeed = 6, CameraScreenSideSpeed = 6,
          CameraZoomSpeed = 4;
    float TargetLockSpeed = 10, ScreenSidesZoneSize = 60, CameraDragDeadZone = 5; // the latter two in pixels
    float HeightOffsetMin = 1, HeightOffsetMax = 50, CameraTiltMin = 15, CameraTiltMax = 75, CameraZoomMin = 5,
          CameraZoomMax = 200;
    // The latter two in hundredths of a second.
    float CameraTargetGroundHeightCheckSmoothTime = 4, CameraZoomSmoothTime = 7, CameraTargetRotateSmoothTime = 4;
    float BoundaryMinX = -500, BoundaryMaxX = 500, BoundaryMinZ = -500, BoundaryMaxZ = 500;

    Signal<void()> OnRotateStarted, OnRotateStopped, OnMouseDragStopped;
    Signal<void(const OnRotateHandledEventArgs&)> OnRotateHandled;
    Signal<void(const OnMouseDragStartedEventArgs&)> OnMouseDragStarted;
    Signal<void(const OnMouseDragHandledEventArgs&)> OnMouseDragHandled;
    Signal<void(const OnZoomHandledEventArgs&)> OnZoomHandled;

    static Ref<RTSCameraTargetController> Instance() { return _instance; }
    void LockOnTarget(glm::vec3 position, float zoomFactor, bool hardLock);
    void LockOnTarget(Ref<Object> transform, float zoomFactor, bool hardLock);
    void CancelTargetLock();
    static void LockMouse(bool lockMouse);
    float GetTimeScale() const; // seconds of this frame

    void Created() override;
    void Started() override;
    void Update(float dt) override;
    void Destroyed() override;
    static void Fields(auto& self, auto&& field);

private:
    void HandleScreenSideMove();
    void HandleMouseDrag();
    void HandleKeysMove();
    void HandleZoom();
    void HandleRotation();
    void HandleGroundHeightCorrection();
    void HandleTargetLock();
    void HandleBoundaries();
    void HandleHeightOffset();
    void MoveTargetRelativeToCamera(glm::vec3 direction, float speed);
    glm::vec2 GetMouseScreenSide(glm::vec2 mousePosition) const; // -1, 0 or 1 each
    bool HasOneFinger() const { return _fingers.size() == 1; }
    void TellZoom();

    static inline Ref<RTSCameraTargetController> _instance;
    Ref<ShotBlender> _driver; // of the main camera
    Ref<Framing> _framing;
    std::vector<GestureFinger> _fingers; // those that began in the world
    glm::vec2 _touchPoint{0}, _mouseLockPos{0};

    float _currentCameraZoom = 0, _zoomVelocity = 0; // the target of the camera's distance
    struct Turn
    {
        float current = 0, target = 0, velocity = 0;
    };
    Turn _cameraRotate, _cameraTilt;
    float _heightOffset = 0;

    bool _isLockedOnTarget = false, _hardLocked = false;
    glm::vec3 _lockedOnPosition{0};
    Ref<Object> _lockedOnTransform;
    float _lockedOnZoom = 0;
    bool _currentRotateDir = false, _isRotating = false, _isDragging = false, _isSideZoneMoving = false;
};

void RTSCameraTargetController::Fields(auto& self, auto&& field)
{
    field("VirtualCamera", self.VirtualCamera);
    field("GroundLayer", self.GroundLayer);
    field("CameraTarget", self.CameraTarget);
    field("AllowRotate", self.AllowRotate);
    field("AllowTiltRotate", self.AllowTiltRotate);
    field("AllowZoom", self.AllowZoom);
    field("AllowDragMove", self.AllowDragMove);
    field("AllowKeysMove", self.AllowKeysMove);
    field("AllowScreenSideMove", self.AllowScreenSideMove);
    field("AllowHeightOffsetChange", self.AllowHeightOffsetChange);
    field("InvertMouseVertical", self.InvertMouseVertical);
    field("InvertMouseHorizontal", self.InvertMouseHorizontal);
    field("CameraZoomMin", self.CameraZoomMin);
    field("CameraZoomMax", self.CameraZoomMax);
    field("CameraTiltMin", self.CameraTiltMin);
    field("CameraTiltMax", self.CameraTiltMax);
    field("HeightOffsetMin", self.HeightOffsetMin);
    field("HeightOffsetMax", self.HeightOffsetMax);
}
}
