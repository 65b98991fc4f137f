#pragma once
#include "app/CameraValues.h"
#include "drawing/Camera.h"
#include "runtime/Routine.h"

namespace GameMain
{
class IGameEntity;

// Follows the main character with preset views that blend into each other. The camera doesn't move before SetTarget().
class CameraController final : public Component
{
public:
    float HeightPlayerCenter = 1, UpAndDownOffest = 0;
    bool ZoomPlay = false; // a script controls the values
    EnumCameraPlay CameraPlay = EnumCameraPlay::Normal;

    void Created() override;
    void Started() override;
    void Update(float dt) override;
    void LateUpdate(float dt) override;

    void SetTarget(Ref<Object> actorTransform) { _newTarget = actorTransform; }
    const CsCameraValue& Now() const { return _now; }
    EnumCameraMode CameraMode() const { return _mode; }
    bool FirstEnter() const { return _isFirstEnter; }
    bool SleepMode() const { return _isAsleep; }

    void ChangeNewState(EnumCameraMode enNewCameraMode);
    void OnEventChangeCameraState(EnumCameraMode enCameraMode) { ChangeNewState(enCameraMode); }
    void SetFlightCamera(EnumCameraMode enCameraMode);
    void FirstEnterCamera(bool bFirstEnter);
    void AutoCamera()
    {
        _minZoom = 1.536f;
        _maxZoom = 0.21666665f;
    }
    void QuarterViewCamera()
    {
        _minZoom = 0.8f;
        _maxZoom = 0.6f;
    }
    void ChangeDashState(EnumDashState enNewDashState)
    {
        _dash = enNewDashState;
        _dashTime = 0;
    }
    void OnEventSleepMode(bool bIsOn);
    void ResetNearClipPlane() { Host()->Get<Camera>()->Near = _nearClip; }
    void ResetFarClipPlane() { Host()->Get<Camera>()->Far = _farClip; }

    // ---- for scripts

    // True = the value has changed.
    bool ChangeCameraValue(EnCameraValueType enCameraValueType, float flValue, float flTimeRate);
    void SetCameraValue(const CsCameraValue& csCameraValue) { _now = csCameraValue; }
    void CameraSetValue(float flUpAndDownValue, float flRightAndLeftValue, float flZoom, float flHeightPlayerCenter);
    void ResetCamera();
    void ChangeCamera(bool bUpDown, bool bRightLeft, bool bZoom, float flUpAndDown, float flRightAndLeft, float flZoom,
                      float flDuration);
    bool IsClearCameraPlay() const { return CameraPlay == EnumCameraPlay::Clear; }
    bool IsAcceleartionCameraPlay() const { return CameraPlay == EnumCameraPlay::Acceleartion; }
    bool IsActionCameraPlay() const
    {
        return CameraPlay == EnumCameraPlay::EnterAction1 || CameraPlay == EnumCameraPlay::EnterAction2;
    }
    void DoShake(int32_t nShakeLevel, bool bBlur);
    void DoShake(float amount, float endTime, bool bBlur);

private:
    struct Chase // the return to the usual height while the character rests
    {
        // Seconds without movement, attack or touch; seconds that the return has taken.
        float resting = 0, returning = 0;
    };
    static bool IsDragged();
    static bool IsTouched(); // dragged or zoomed
    void FollowFingers();
    void Blend(float dt);
    void MoveDash(float dt);
    void AutoChangeRightAndLeft(float dt);
    void AutoChangeUpAndDown(float dt);
    void ChangeRightAndLeft(float flRightAndLeftValue, float dt);
    void Place(float dt);
    Routine ChangeUpAndDown(float goal, float duration);
    Routine ChangeZoom(float goal, float duration);
    Routine ChangeRightAndLeftFor(float goal);

    CsCameraValue _now, _firstEnter, _auto, _quarterView, _flight;
    float _zoomOffset = 0, _minZoom = 1.4f, _maxZoom = 0.9f; // the upper and the lower bound
    EnumCameraMode _mode = EnumCameraMode::CameraAuto;
    EnumDashState _dash = EnumDashState::None;
    bool _isFirstEnter = false, _isBlending = false, _isAsleep = false;
    float _dashTime = 0, _blendTime = 0, _dragSpeed = 0.002f, _chaseSpeed = 4;
    Chase _chase;

    bool _isShaking = false;
    float _shakeAmount = 0.1f, _shakeDuration = 0;
    double _shakeEndTime = 0;
    glm::vec3 _unshaken{0};

    float _nearClip = 0.5f, _farClip = 0;
    uint32_t _layers = ~0u;
    Ref<Object> _newTarget, _target;
    glm::vec3 _speed{0};
};
}
