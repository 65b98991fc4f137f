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
    glm::vec2 currentRotation, targetRotation; // yaw and tilt of the camera, degrees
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

// Moves and turns a building that is being placed. A shot (a virtual camera) follows it from above. One finger drags
// the building, or turns it with the camera; two fingers zoom. There is one controller at a time; a new one destroys
// the old one. Settings that speak of mouse and keys apply to fingers, too.
class RTSCameraTargetController final : public Component
{
public:
    Ref<Shot> VirtualCamera;                // its object has a Framing, too
    LayerMask GroundLayer;                  // what the building stands on
    Ref<Object> CameraTarget;               // the building
    bool IndependentTimeScale = true;       // goes on while the game is paused
    bool IndependentDriverTimeScale = true; // the main camera does so, too
    bool AllowRotate = true, AllowTiltRotate = true, AllowZoom = true, AllowDragMove = true;
    bool AllowKeysMove = true;       // by swiping
    bool AllowScreenSideMove = true; // by holding a finger at the edge of the screen
    bool AllowHeightOffsetChange = true;
    bool InvertMouseVertical = false, InvertMouseHorizontal = false;
    float CameraMouseSpeed = 2, CameraRotateSpeed = 3, CameraKeysSpeed = 6, CameraScreenSideSpeed = 6,
          CameraZoomSpeed = 4;
    float TargetLockSpeed = 10;
    float ScreenSidesZoneSize = 60, CameraDragDeadZone = 5; // pixels
    float HeightOffsetMin = 1, HeightOffsetMax = 50;        // of the point that the camera looks at, above the building
    float CameraTiltMin = 15, CameraTiltMax = 75;           // degrees
    float CameraZoomMin = 5, CameraZoomMax = 200;           // distances of the camera
    float CameraTargetGroundHeightCheckSmoothTime = 4;      // a speed: the greater, the sooner the building is down
    float CameraZoomSmoothTime = 7, CameraTargetRotateSmoothTime = 4; // hundredths of a second
    float BoundaryMinX = -500, BoundaryMaxX = 500, BoundaryMinZ = -500, BoundaryMaxZ = 500;

    Signal<void()> OnRotateStarted, OnRotateStopped, OnMouseDragStopped;
    Signal<void(const OnRotateHandledEventArgs&)> OnRotateHandled;
    Signal<void(const OnMouseDragStartedEventArgs&)> OnMouseDragStarted;
    Signal<void(const OnMouseDragHandledEventArgs&)> OnMouseDragHandled;
    Signal<void(const OnZoomHandledEventArgs&)> OnZoomHandled;

    static Ref<RTSCameraTargetController> Instance() { return _instance; }
    // Moves the building to a position or an object until the player moves it. A hard lock does it at once.
    // `zoomFactor` is no factor, but the distance that the camera moves to.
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
    void Rotate(glm::vec2 movement);
    void HandleGroundHeightCorrection();
    void HandleTargetLock();
    void HandleBoundaries();
    void HandleHeightOffset();
    void MoveTargetRelativeToCamera(glm::vec3 direction, float speed);
    glm::vec2 GetMouseScreenSide(glm::vec2 mousePosition) const; // -1, 0 or 1 each
    bool HasOneFinger() const { return _fingers.size() == 1; }
    void NotifyZoom();

    static inline Ref<RTSCameraTargetController> _instance;
    Ref<ShotBlender> _driver; // moves the main camera to the shot
    Ref<Framing> _framing;
    std::vector<GestureFinger> _fingers; // those that began in the world
    glm::vec2 _touchPoint{0};            // of the only finger, pixels; zero without one
    glm::vec2 _mouseLockPos{0};          // where the drag began

    float _currentCameraZoom = 0; // the distance that the camera moves to
    float _zoomVelocity = 0;
    struct SmoothAngle
    {
        float current = 0, target = 0, velocity = 0; // degrees
    };
    SmoothAngle _cameraRotate, _cameraTilt;
    float _heightOffset = 0;

    bool _isLockedOnTarget = false, _hardLocked = false;
    glm::vec3 _lockedOnPosition{0};
    Ref<Object> _lockedOnTransform;
    float _lockedOnZoom = 0;
    bool _currentRotateDir = false; // true = clockwise
    bool _isRotating = false, _isDragging = false, _isSideZoneMoving = false;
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
