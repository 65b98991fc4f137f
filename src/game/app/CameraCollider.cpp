#include "app/CameraCollider.h"
#include <algorithm>

namespace Orbiter
{
static float AspectOf(const Camera& camera) { return camera.Size().x / camera.Size().y; }

void ColliderBox::Initialize()
{
    _aspect = AspectOf(_camera);
    const float up = _camera.Near * std::tan(glm::radians(_camera.FieldOfView) / 2);
    HalfExtents = {up * _aspect + _rules.OcclusionBuffer, up + _rules.OcclusionBuffer, 0.01f};
}

bool ColliderBox::CheckForOcclusion(glm::vec3 desiredPosition, glm::quat desiredRotation)
{
    if (AspectOf(_camera) != _aspect) Initialize();
    UnoccludedPosition = desiredPosition;
    BoxOccluded = BufferOccluded = false;
    const glm::vec3 way = desiredPosition - _followTarget;
    const float distance = glm::length(way);
    if (_rules.OcclusionMode == Occlusion::Never || !(distance > 0)) return false;

    const glm::vec3 direction = way / distance;
    ColliderBoxHit = FindOcclusion(_followTarget, desiredRotation, HalfExtents, direction, distance);
    BoxOccluded = ColliderBoxHit.has_value();
    if (BoxOccluded) UnoccludedPosition = _followTarget + direction * ColliderBoxHit->distance;

    const float half = _rules.GroundLookBuffer / 2;
    BufferOrigin = _followTarget - glm::vec3(0, HalfExtents.y + half, 0);
    BufferHit = FindOcclusion(BufferOrigin, desiredRotation, {HalfExtents.x + _rules.OcclusionBuffer, half, 0.01f},
                              direction, distance);
    BufferPosition = BufferOrigin + direction * (BufferHit ? BufferHit->distance : distance);
    BufferOccluded = BufferHit && !BoxOccluded;
    return BoxOccluded || BufferOccluded;
}

std::optional<RayHit> ColliderBox::FindOcclusion(glm::vec3 origin, glm::quat rotation, glm::vec3 halfExtents,
                                                 glm::vec3 direction, float distance) const
{
    std::array<RayHit, 64> hits; // the nearest ones first
    const size_t count = BoxCastAll(origin, halfExtents, rotation, direction, distance, {~0u}, hits);
    const auto found = std::find_if(hits.begin(), hits.begin() + ptrdiff_t(count), [this](const RayHit& hit) {
        return hit.object.Get() != _target && CheckTagsAndLayers(*hit.object);
    });
    return found == hits.begin() + ptrdiff_t(count) ? std::nullopt : std::optional(*found);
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
