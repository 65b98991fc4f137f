#pragma once
#include "app/CameraCollider.h"
#include "app/OrbiterInput.h"
#include "drawing/Material.h"
#include <map>
#include <memory>

namespace Orbiter
{
// Moves its camera around a target. Drags turn the camera, and the wheel zooms, up to the first-person view. Obstacles
// bring the camera nearer, too, but where it would sink into the ground, it looks up instead.
class Orbiter final : public Component, public OcclusionRules
{
public:
    Ref<Object> Target;
    float HeightOffset = 1.3f; // above the target's position
    float VerticalRotationMinLimit = -80, VerticalRotationMaxLimit = 80, VerticalRotationSpeed = 12,
          HorizontalRotationSpeed = 15;
    float ScrollSensitivity = 12, ZoomSpeed = 2, ZoomMax = 15, ZoomMin = 0.75f; // ZoomSpeed: seconds of one zoom
    bool EnableGroundLook = true, EnableOffsetPivot = true;
    float TargetPivotSpeed = 10;
    bool RotateTargetDirectly = false; // without its ICameraTarget
    bool EnableFirstPerson = true, EnableFirstPersonFade = true;
    int32_t TargetTransparentRenderQueue = 3000;
    float TargetFadeBeginDistance = 0.75f, TargetFadeFullDistance = 0.375f;
    float GroundZoomFactor = 30, OcclusionFanIncrement = 0.1f; // degrees a second; degrees
    bool EnableDebugControls = false;                          // applies TargetFrameRate
    int32_t TargetFrameRate = 60;

    void Activated() override;
    void Started() override;
    void LateUpdate(float dt) override;
    void SetInput(std::unique_ptr<ICameraInput> input) { _cameraInput = std::move(input); }
    float Distance() const { return _distanceToTarget; }
    float DesiredDistance() const { return _desiredDistanceToTarget; }
    float GroundLookRotation() const { return _groundLookRotation; }
    float Alpha() const { return _alpha; } // of the target
    static void Fields(auto& self, auto&& field)
    {
#define ORBITER_FIELD(name) field(#name, self.name)
        ORBITER_FIELD(Target);
        ORBITER_FIELD(HeightOffset);
        ORBITER_FIELD(VerticalRotationMinLimit);
        ORBITER_FIELD(VerticalRotationMaxLimit);
        ORBITER_FIELD(VerticalRotationSpeed);
        ORBITER_FIELD(HorizontalRotationSpeed);
        ORBITER_FIELD(ScrollSensitivity);
        ORBITER_FIELD(ZoomSpeed);
        ORBITER_FIELD(ZoomMax);
        ORBITER_FIELD(ZoomMin);
        ORBITER_FIELD(EnableGroundLook);
        ORBITER_FIELD(EnableOffsetPivot);
        ORBITER_FIELD(TargetPivotSpeed);
        ORBITER_FIELD(RotateTargetDirectly);
        ORBITER_FIELD(OcclusionMode);
        ORBITER_FIELD(OcclusionTags);
        ORBITER_FIELD(OcclusionLayers);
        ORBITER_FIELD(OcclusionBuffer);
        ORBITER_FIELD(EnableFirstPerson);
        ORBITER_FIELD(EnableFirstPersonFade);
        ORBITER_FIELD(TargetTransparentRenderQueue);
        ORBITER_FIELD(TargetFadeBeginDistance);
        ORBITER_FIELD(TargetFadeFullDistance);
        ORBITER_FIELD(GroundZoomFactor);
        ORBITER_FIELD(OcclusionFanIncrement);
        ORBITER_FIELD(GroundLookBuffer);
        ORBITER_FIELD(EnableDebugControls);
        ORBITER_FIELD(TargetFrameRate);
#undef ORBITER_FIELD
    }

private:
    struct Input // of this frame
    {
        bool leftMousePressed, rightMousePressed, rightMouseDown, rightMouseUp;
        float scrollValue, horizontalMoveAxis, verticalMoveAxis;
    };
    void Initialize();
    Input GetInputValues() const;
    void ProcessScrollInput(float scrollValue);
    void StartZoom(float startDistance)
    {
        _zoomTime = 0;
        _zoomStartDistance = startDistance;
    }
    void Zoom(float dt);

    void OrbitTarget(const Input& input, float dt);
    void LookUpFromGround(float& rotationX, float rotationY, glm::vec3& position);
    glm::vec3 FindPosition(float rotationX, float rotationY) const;
    float OcclusionFan(float xRotationStart, float yRotation, float start, float end);
    float FindGroundLookOcclusionAngle(float xRotationStart, float xRotationEnd, float yRotation);
    float FindNextGroundLookZoomIncrement(float xRotationStart, float yRotation, float dt);

    // ---- the target: OrbiterTarget.cpp
    void AdjustTarget();
    void NudgeTarget();
    void PivotTargetToCamera(float angle, bool smooth, float dt);
    void RotateTarget(float angle);
    void HandleFirstPersonVisibility();
    void HandleFirstPersonFade();
    void ShowTarget(bool isShown);

    std::unique_ptr<ICameraInput> _cameraInput;
    Ref<Camera> _parentCamera;
    ICameraTarget* _cameraTarget = nullptr; // a component of the target; may be null
    std::unique_ptr<ColliderBox> _colliderBox;
    glm::vec3 _lastTargetPosition{0}, _followTarget{0};
    float _distanceToTarget = 0, _desiredDistanceToTarget = 0, _zoomStartDistance = 0, _zoomTime = 0;
    float _xRotation = 0, _yRotation = 0, _groundLookRotation = 0; // degrees; the last one is 0 or less
    bool _pivoting = false;
    float _pivotEndAngle = 0, _alpha = 1;
    struct Faded
    {
        std::shared_ptr<Material> own;
        Material::Blend blend; // the original one
    };
    std::map<int32_t, Faded> _faded; // by their views' ids
};
}
