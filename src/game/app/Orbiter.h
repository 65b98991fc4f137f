#pragma once
#include "app/CameraCollider.h"
#include "app/OrbiterInput.h"
#include "drawing/Material.h"
#include <map>
#include <memory>

namespace Orbiter
{
// Moves its camera around a target. Drags turn the camera, and the wheel zooms, up to the first-person view. Obstacles
// bring the camera nearer, too, but where it would sink into the ground, it stays there and looks up instead: that is
// the ground look. Kept for others: the game's own camera is the FreeLook of GamePlay/Camera/FollowRig.xml.
class Orbiter final : public Component, public OcclusionRules
{
public:
    Ref<Object> Target;
    float HeightOffset = 1.3f;                                           // of the point that the camera orbits
    float VerticalRotationMinLimit = -80, VerticalRotationMaxLimit = 80; // degrees
    float VerticalRotationSpeed = 12, HorizontalRotationSpeed = 15;      // factors of the input's axes
    float ScrollSensitivity = 12;
    float ZoomSpeed = 2;                 // seconds of one zoom
    float ZoomMax = 15, ZoomMin = 0.75f; // distances; nearer than ZoomMin is only the first-person view
    bool EnableGroundLook = true;
    bool EnableOffsetPivot = true;     // a standing target never shows its face: it turns with the camera
    float TargetPivotSpeed = 10;       // share of the remaining turn per second
    bool RotateTargetDirectly = false; // without its ICameraTarget
    bool EnableFirstPerson = true;
    bool EnableFirstPersonFade = true;                                      // false = the target disappears at once
    int32_t TargetTransparentRenderQueue = 3000;                            // of the opaque target after a fade
    float TargetFadeBeginDistance = 0.75f, TargetFadeFullDistance = 0.375f; // nearer than the latter: invisible
    float GroundZoomFactor = 30, OcclusionFanIncrement = 0.1f;              // degrees a second; degrees
    bool EnableDebugControls = false;                                       // applies TargetFrameRate
    int32_t TargetFrameRate = 60;

    void Activated() override;
    void Started() override;
    void LateUpdate(float dt) override;
    void SetInput(std::unique_ptr<ICameraInput> input) { _cameraInput = std::move(input); }
    float Distance() const { return _distanceToTarget; }
    float DesiredDistance() const { return _desiredDistanceToTarget; }
    float GroundLookRotation() const { return _groundLookRotation; }
    float Alpha() const { return _alpha; } // of the target, 0 to 1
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
    struct Input // of one frame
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
    void BeginGroundLook(float& rotationX, float rotationY, glm::vec3& position);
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
    glm::vec3 _lastTargetPosition{0};
    glm::vec3 _followTarget{0}; // the point that the camera orbits
    float _distanceToTarget = 0, _desiredDistanceToTarget = 0, _zoomStartDistance = 0;
    float _zoomTime = 0;                  // seconds since the zoom began
    float _xRotation = 0, _yRotation = 0; // degrees
    float _groundLookRotation = 0;        // degrees by which the camera on the ground looks up; never above 0
    bool _pivoting = false;               // the target is turning to _pivotEndAngle
    float _pivotEndAngle = 0, _alpha = 1;
    struct FadedMaterial
    {
        std::shared_ptr<Material> copy; // so that other meshes keep the original
        Material::Blend originalBlend;
    };
    std::map<int32_t, FadedMaterial> _fadedMaterials; // by the IDs of the target's mesh views
};
}
