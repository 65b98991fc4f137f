#pragma once
#include "app/CameraValues.h"
#include "drawing/Camera.h"
#include "runtime/Routine.h"

namespace GameMain
{
class IGameEntity;

// Follows the main character with preset views that blend into each other. The camera doesn't move before SetTarget().
// The game's own scenes use the camera rig of FollowCamera.h instead.
class CameraController final : public Component
{
public:
    float HeightPlayerCenter = 1; // height of the character's middle, units
    float UpAndDownOffest = 0;    // added to the view's UpAndDown, radians
    bool ZoomPlay = false;        // a script controls the view
    EnumCameraPlay CameraPlay = EnumCameraPlay::Normal;

    void Created() override;
    void Started() override;
    void Update(float dt) override;
    void LateUpdate(float dt) override;

    void SetTarget(Ref<Object> actorTransform) { _newTarget = actorTransform; }
    const CsCameraValue& View() const { return _view; }
    EnumCameraMode CameraMode() const { return _mode; }
    bool FirstEnter() const { return _isFirstEnter; }
    bool SleepMode() const { return _isAsleep; }

    void ChangeNewState(EnumCameraMode mode);
    void OnEventChangeCameraState(EnumCameraMode mode) { ChangeNewState(mode); }
    void SetFlightCamera(EnumCameraMode mode);
    // True shows the character's face from nearby, for the entry into the world; nothing calls it with true yet. The
    // first drag or zoom ends this view.
    void FirstEnterCamera(bool isFirstEnter);
    void AutoCamera() // sets the zoom range of CameraAuto and Camera3D
    {
        _nearestZoom = 1.536f;
        _farthestZoom = 0.21666665f;
    }
    void QuarterViewCamera() // sets the zoom range of Camera2D
    {
        _nearestZoom = 0.8f;
        _farthestZoom = 0.6f;
    }
    void ChangeDashState(EnumDashState state)
    {
        _dash = state;
        _dashTime = 0;
    }
    void OnEventSleepMode(bool isOn); // a sleeping camera draws nothing
    void ResetNearClipPlane() { Host()->Get<Camera>()->Near = _nearClip; }
    void ResetFarClipPlane() { Host()->Get<Camera>()->Far = _farClip; }

    // ---- for scripts: CameraScripts.cpp

    // Moves a value towards `goal`; progress 1 reaches it. Returns whether the value has changed.
    bool ChangeCameraValue(EnCameraValueType type, float goal, float progress);
    void SetCameraValue(const CsCameraValue& view) { _view = view; }
    void CameraSetValue(float upAndDown, float rightAndLeft, float zoom, float heightPlayerCenter);
    void ResetCamera();
    // Moves the chosen values to their goals. A drag or zoom of the player ends the movement.
    void ChangeCamera(bool changesUpDown, bool changesRightLeft, bool changesZoom, float upAndDown, float rightAndLeft,
                      float zoom, float seconds);
    // Clear is one of the scripts, not the lack of one. Nothing sets CameraPlay yet, so it stays Normal.
    bool IsClearCameraPlay() const { return CameraPlay == EnumCameraPlay::Clear; }
    bool IsAcceleartionCameraPlay() const { return CameraPlay == EnumCameraPlay::Acceleartion; }
    bool IsActionCameraPlay() const
    {
        return CameraPlay == EnumCameraPlay::EnterAction1 || CameraPlay == EnumCameraPlay::EnterAction2;
    }
    void DoShake(int32_t level, bool isBlurred);               // an unknown level repeats the last shake
    void DoShake(float amount, float seconds, bool isBlurred); // unlike a level, also replaces a running shake

private:
    static constexpr float FullTurn = 6.28f; // radians

    static Ref<IGameEntity> MainCharacter(); // null outside the world
    static std::optional<glm::vec3> MainCharacterDirection();
    static bool IsDragged();
    static bool IsTouched(); // dragged or zoomed
    void HandleTouch();
    void HandleDrag();
    void UpdateBlend(float dt);
    void UpdateDash(float dt);
    void UpdatePosition(float dt);
    void AutoChangeRightAndLeft(float dt);
    void AutoChangeUpAndDown(float dt);
    void ChangeRightAndLeft(float goal, float dt);
    Routine MoveValue(float CsCameraValue::* value, float goal, float seconds);
    Routine TurnTo(float goal);

    // The current view, and those of the modes. When Camera3D or Camera2D ends, its view is kept for the next time.
    CsCameraValue _view, _auto, _quarterView;
    float _zoomOffset = 0;                           // of a dash; added to the view's zoom
    float _nearestZoom = 1.4f, _farthestZoom = 0.9f; // a greater zoom is nearer
    EnumCameraMode _mode = EnumCameraMode::CameraAuto;
    EnumDashState _dash = EnumDashState::None;
    float _dashTime = 0; // 0 to 1 within four seconds
    bool _isFirstEnter = false, _isAsleep = false;
    bool _isBlending = false; // into the view of a new mode
    float _blendTime = 0;     // seconds
    float _turnSpeed = 4;     // share of the remaining turn per second

    struct TiltReset // the return to the usual tilt while the character rests
    {
        float idleTime = 0;  // seconds without movement, attack or touch
        float resetTime = 0; // seconds since the return began
    };
    TiltReset _tiltReset;

    bool _isShaking = false;
    float _shakeAmount = 0.1f, _shakeDuration = 0; // units, seconds
    double _shakeEndTime = 0;
    glm::vec3 _positionBeforeShake{0};

    float _nearClip = 0.5f, _farClip = 0;
    uint32_t _layers = ~0u;       // those that the camera drew at the start
    Ref<Object> _newTarget;       // becomes the target in the next frame
    Ref<Object> _target;          // null = the camera doesn't move
    glm::vec3 _cameraVelocity{0}; // for the smooth movement
};
}
