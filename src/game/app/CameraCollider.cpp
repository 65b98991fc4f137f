#include "app/CameraCollider.h"
#include <algorithm>

namespace Orbiter
{
static float AspectOf(const Camera& camera) { return camera.Size().x / camera.Size().y; }

void ColliderBox::Initialize()
{
    _aspect = AspectOf(_camera);
    constexpr float HalfDepth = 0.01f;
    const float halfHeight = _camera.Near * std::tan(glm::radians(_camera.FieldOfView) / 2);
    HalfExtents = {halfHeight * _aspect + _rules.OcclusionBuffer, halfHeight + _rules.OcclusionBuffer, HalfDepth};
}

bool ColliderBox::CheckForOcclusion(glm::vec3 desiredPosition, glm::quat desiredRotation)
{
    if (AspectOf(_camera) != _aspect) Initialize();
    UnoccludedPosition = desiredPosition;
    BoxOccluded = BufferOccluded = false;
    const glm::vec3 path = desiredPosition - _followTarget;
    const float distance = glm::length(path);
    if (_rules.OcclusionMode == Occlusion::Never || !(distance > 0)) return false;

    const glm::vec3 direction = path / distance;
    ColliderBoxHit = FindOcclusion(_followTarget, desiredRotation, HalfExtents, direction, distance);
    BoxOccluded = ColliderBoxHit.has_value();
    if (BoxOccluded) UnoccludedPosition = _followTarget + direction * ColliderBoxHit->distance;

    const float bufferHalfHeight = _rules.GroundLookBuffer / 2;
    // A little wider than the camera's box, whose width includes OcclusionBuffer already.
    const glm::vec3 bufferHalfExtents(HalfExtents.x + _rules.OcclusionBuffer, bufferHalfHeight, HalfExtents.z);
    BufferOrigin = _followTarget - glm::vec3(0, HalfExtents.y + bufferHalfHeight, 0);
    BufferHit = FindOcclusion(BufferOrigin, desiredRotation, bufferHalfExtents, direction, distance);
    BufferPosition = BufferOrigin + direction * (BufferHit ? BufferHit->distance : distance);
    BufferOccluded = BufferHit && !BoxOccluded;
    return BoxOccluded || BufferOccluded;
}

std::optional<RayHit> ColliderBox::FindOcclusion(glm::vec3 origin, glm::quat rotation, glm::vec3 halfExtents,
                                                 glm::vec3 direction, float distance) const
{
    constexpr LayerMask AllLayers{~0u};
    std::array<RayHit, 64> hits; // the nearest ones first
    const size_t count = BoxCastAll(origin, halfExtents, rotation, direction, distance, AllLayers, hits);
    for (const RayHit& hit : std::span(hits).first(count))
        if (hit.object.Get() != _target && CheckTagsAndLayers(*hit.object)) return hit;
    return {};
}

bool ColliderBox::CheckTagsAndLayers(const Object& object) const
{
    switch (_rules.OcclusionMode)
    {
    case Occlusion::Tags: return HasOcclusionTag(object);
    case Occlusion::Layers: return OnOcclusionLayer(object);
    case Occlusion::TagsAndLayers: return HasOcclusionTag(object) || OnOcclusionLayer(object);
    case Occlusion::Always: return true;
    default: return false;
    }
}

bool ColliderBox::HasOcclusionTag(const Object& object) const
{
    return std::ranges::find(_rules.OcclusionTags, object.Tag) != _rules.OcclusionTags.end();
}
bool ColliderBox::OnOcclusionLayer(const Object& object) const
{
    return std::ranges::any_of(_rules.OcclusionLayers,
                               [&](const std::string& name) { return Layers::Find(name) == object.Layer; });
}
}
