#include "app/Orbiter.h"
#include "drawing/MeshView.h"

namespace Orbiter
{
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
    constexpr float Stands = 9.9999994e-11f;
    const glm::vec3 way = Target->Position() - _lastTargetPosition;
    if (glm::dot(way, way) < Stands)
    {
        if (EnableOffsetPivot) NudgeTarget();
        return;
    }
    RotateTarget(Host()->Angles().y);
    _pivoting = false;
}

void Orbiter::NudgeTarget()
{
    const float camera = Host()->Angles().y, offset = AngleOffset(camera, Target->Angles().y);
    if (offset > 90)
        RotateTarget(camera - 90);
    else if (offset < -90)
        RotateTarget(camera + 90);
}

void Orbiter::PivotTargetToCamera(float angle, bool smooth, float dt)
{
    constexpr float PivotThreshold = 1; // degrees
    const float now = Target->Angles().y;
    _pivoting = smooth && std::abs(angle - now) > PivotThreshold;
    RotateTarget(_pivoting ? now + AngleOffset(angle, now) * std::clamp(TargetPivotSpeed * dt, 0.0f, 1.0f) : angle);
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
    if ((_distanceToTarget > ZoomMin && _alpha == 1) || (_distanceToTarget == 0 && _alpha == 0)) return;
    const float range = TargetFadeBeginDistance - TargetFadeFullDistance;
    _alpha = range == 0 ? 0 : std::clamp((_distanceToTarget - TargetFadeFullDistance) / range, 0.0f, 1.0f);
    for (const Ref<MeshView>& view : Target->AllInChildren<MeshView>())
    {
        if (!view->Material) continue;
        Faded& faded = _faded[view->Id()];
        if (view->Material.Get() != faded.own.get()) // a copy, so that other meshes keep the original
        {
            faded = {std::make_shared<Material>(*view->Material), view->Material->blend};
            view->Material = Asset<Material>(faded.own);
        }
        faded.own->colour.a = uint8_t(std::lround(_alpha * 255));
        faded.own->blend = _alpha < 1 && faded.blend == Material::Blend::Solid ? Material::Blend::Clear : faded.blend;
        faded.own->queue = _alpha == 1 ? TargetTransparentRenderQueue : -1;
    }
}
}
