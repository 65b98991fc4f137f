#include "app/Orbiter.h"
#include "drawing/MeshView.h"

namespace Orbiter
{
// Returns the turn from `angle` to `targetAngle` in the shorter direction, in degrees.
static float AngleOffset(float targetAngle, float angle) { return std::remainder(targetAngle - angle, 360.0f); }

void Orbiter::RotateTarget(float angle)
{
    if (RotateTargetDirectly)
        Target->SetAngles({0, angle, 0});
    else if (_cameraTarget)
        _cameraTarget->RotateTo(angle);
}

// A walking target faces in the camera's direction. A standing one follows only when the camera has turned far around.
void Orbiter::AdjustTarget()
{
    constexpr float MinSquaredStep = 9.9999994e-11f; // (0.00001 units)²; a shorter step counts as standing
    const glm::vec3 step = Target->Position() - _lastTargetPosition;
    if (glm::dot(step, step) < MinSquaredStep)
    {
        if (EnableOffsetPivot) NudgeTarget();
        return;
    }
    RotateTarget(Host()->Angles().y);
    _pivoting = false;
}

// Keeps the target within 90 degrees of the camera's direction.
void Orbiter::NudgeTarget()
{
    const float cameraAngle = Host()->Angles().y, offset = AngleOffset(cameraAngle, Target->Angles().y);
    if (offset > 90)
        RotateTarget(cameraAngle - 90);
    else if (offset < -90)
        RotateTarget(cameraAngle + 90);
}

void Orbiter::PivotTargetToCamera(float angle, bool smooth, float dt)
{
    constexpr float PivotThreshold = 1; // degrees
    const float targetAngle = Target->Angles().y;
    _pivoting = smooth && std::abs(angle - targetAngle) > PivotThreshold;
    if (!_pivoting) return RotateTarget(angle);
    const float progress = std::clamp(TargetPivotSpeed * dt, 0.0f, 1.0f);
    RotateTarget(targetAngle + AngleOffset(angle, targetAngle) * progress);
}

void Orbiter::HandleFirstPersonVisibility()
{
    if (EnableFirstPersonFade)
        HandleFirstPersonFade();
    else
        ShowTarget(_distanceToTarget >= ZoomMin);
}

void Orbiter::ShowTarget(bool isShown)
{
    const uint32_t layer = 1u << Target->Layer;
    _parentCamera->Layers = isShown ? _parentCamera->Layers | layer : _parentCamera->Layers & ~layer;
}

void Orbiter::HandleFirstPersonFade()
{
    const bool isHidden = _distanceToTarget == 0 && _alpha == 0, isShown = _distanceToTarget > ZoomMin && _alpha == 1;
    if (isHidden || isShown) return;
    const float fadeLength = TargetFadeBeginDistance - TargetFadeFullDistance;
    const float visiblePart = _distanceToTarget - TargetFadeFullDistance;
    _alpha = fadeLength == 0 ? 0 : std::clamp(visiblePart / fadeLength, 0.0f, 1.0f);
    for (const Ref<MeshView>& view : Target->AllInChildren<MeshView>())
    {
        if (!view->Material) continue;
        FadedMaterial& faded = _fadedMaterials[view->Id()];
        if (view->Material.Get() != faded.copy.get()) // not copied yet, or replaced since
        {
            faded = {.copy = std::make_shared<Material>(*view->Material), .originalBlend = view->Material->blend};
            view->Material = Asset<Material>(faded.copy);
        }
        const bool isOpaque = _alpha == 1;
        const bool needsTransparency = !isOpaque && faded.originalBlend == Material::Blend::Opaque;
        faded.copy->colour.a = uint8_t(std::lround(_alpha * 255));
        faded.copy->blend = needsTransparency ? Material::Blend::Transparent : faded.originalBlend;
        // -1 = the order that follows from the blend. The opaque target stays among the transparent objects, so that
        // the order doesn't change when the next fade begins.
        faded.copy->queue = isOpaque ? TargetTransparentRenderQueue : -1;
    }
}
}
