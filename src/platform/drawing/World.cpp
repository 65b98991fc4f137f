#include "drawing/World.h"
#include "drawing/Camera.h"
#include "drawing/InstancedDraw.h"
#include "drawing/InstancedMesh.h"
#include "drawing/OcclusionFader.h"
#include "drawing/ShaderValues.h"
#include "runtime/Clock.h"
#include "text/Json.h"
#include <algorithm>
#include <bit>
#include <fmt/format.h>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace Platform
{
void Daylight::PublishFog() const
{
    ShaderValues::Set("_FogColor", glm::vec4(fog.r, fog.g, fog.b, fog.a) / 255.0f);
    ShaderValues::Set("_FogStart", fogStart);
    ShaderValues::Set("_FogEnd", fogStart + fogReach);
    ShaderValues::Set("_FogDensity", 1 / std::max(fogReach, 0.001f));
}

namespace
{
struct Sphere
{
    glm::vec3 centre;
    float radius;
};

// Returns a sphere around everything that the view shows, in the world.
Sphere BoundsOf(const MeshView& view)
{
    const SkinPose* pose = view.CurrentPose();
    constexpr float PosedSize = 2; // how far bones may move corners, as a factor of the mesh's radius
    Sphere bounds{view.Mesh->Centre(), view.Mesh->Radius() * (pose ? PosedSize : 1)};
    if (pose && pose->radius > 0) bounds = {pose->centre, pose->radius};
    const glm::mat4& toWorld = view.Host()->World();
    const auto squaredScale = [&](int axis) { return glm::dot(toWorld[axis], toWorld[axis]); };
    const float scale = std::sqrt(std::max({squaredScale(0), squaredScale(1), squaredScale(2)}));
    return {toWorld * glm::vec4(bounds.centre, 1), bounds.radius * scale};
}

bool IsShownTo(const Camera& camera, const MeshView& view, bool onlyCasters)
{
    if (!IsAlive(view.Id()) || !view.Mesh || !view.Material) return false;
    if (onlyCasters && !view.CastsShadow) return false;
    if (view.Material->onlyInDark && !World::Light.IsDark()) return false;
    return camera.Layers >> view.Host()->Layer & 1;
}

// Begins to fade the view's group if this view is between the camera and the character that the camera follows.
void FadeIfObstructing(const OcclusionFader::Beam& beam, const MeshView& view, FadeGroup& group, const Sphere& bounds)
{
    using Obstruction = OcclusionFader::Obstruction;
    const glm::mat4& toWorld = view.Host()->World();
    if (group.IsBuilding)
    {
        const Obstruction obstruction = beam.FindObstruction(*view.Mesh, toWorld);
        if (obstruction != Obstruction::None) group.Fading.MarkObstructing(obstruction);
        return;
    }
    if (!view.CurrentPose() || &group == OcclusionFader::TargetGroup) return;
    // The view's own position, because bodies may be drawn a little beside the position of their group.
    const glm::vec3 feet(toWorld[3].x, group.Host()->Position().y, toWorld[3].z);
    const float height = 2 * (bounds.centre.y - feet.y);
    const bool isGiant = beam.IsCrowdedBy(bounds.centre, bounds.radius, !group.Fading.IsOver());
    const Obstruction obstruction = beam.FindBodyObstruction(feet, height);
    if (isGiant || obstruction != Obstruction::None)
        group.MarkObstructing(isGiant, std::max(obstruction, Obstruction::Crowds));
}
}

RenderQueue::SortKey RenderQueue::SortKeyOf(const MeshView& view, float distance, bool isFollowed)
{
    SortKey key{.isSkinned = view.CurrentPose() != nullptr,
                .isFollowed = isFollowed,
                .valuesId = view.Values ? view.Values->Id() : 0,
                .oldestFirst = -view.Id()};
    const Material& material = *view.Material;
    if (material.IsDrawnAfterOpaque())
    {
        key.isAfterOpaque = true;
        key.farthestFirst = -std::max(0.0f, distance); // 0 if the distance isn't a number
    }
    key.materialId = material.id;
    key.meshId = key.isAfterOpaque ? 0 : view.Mesh->Id();
    return key;
}

void RenderQueue::FindVisibleViews(const Camera& camera, const glm::mat4& toClip, bool onlyCasters)
{
    const Camera::Planes planes = Camera::FrustumPlanesOf(toClip);
    const glm::vec3 forward = camera.Host()->Forward(), eye = camera.Host()->Position();
    const bool fadesObstacles = OcclusionFader::Target && !onlyCasters && !camera.Image().texture;
    const OcclusionFader::Beam beam(eye);
    _views.clear();
    for (const MeshView* view : MeshView::All())
    {
        if (!IsShownTo(camera, *view, onlyCasters)) continue;
        const Sphere bounds = BoundsOf(*view);
        const auto isBehind = [&](const glm::vec4& plane) {
            return glm::dot(plane, glm::vec4(bounds.centre, 1)) < -bounds.radius;
        };
        if (std::ranges::any_of(planes, isBehind)) continue;

        FadeGroup* group = fadesObstacles || onlyCasters ? view->GetFadeGroup().Get() : nullptr;
        const float distance = glm::dot(bounds.centre - eye, forward);
        const float maxDistance = camera.CullDistances[size_t(view->Host()->Layer)]; // 0 = no limit
        const bool isTooFar = maxDistance > 0 && distance - bounds.radius > maxDistance;
        const float opacity = group && maxDistance > 0 ? group->UpdateRangeOpacity(isTooFar) : float(!isTooFar);
        if (opacity == 0) continue;

        const bool isFollowed = fadesObstacles && group && group == OcclusionFader::TargetGroup;
        if (fadesObstacles && group) FadeIfObstructing(beam, *view, *group, bounds);
        _views.push_back({SortKeyOf(*view, distance, isFollowed), view, group, opacity});
    }
}

void RenderQueue::Collect(const Camera& camera, const glm::mat4& toClip, bool onlyCasters)
{
    FindVisibleViews(camera, toClip, onlyCasters);
    // Only now, because any view of a group may have made the whole group fade.
    for (DrawnView& drawn : _views)
    {
        if (!onlyCasters) drawn.opacity *= drawn.view->Opacity();
        if (drawn.group) drawn.opacity *= onlyCasters ? drawn.group->ShadowOpacity() : drawn.group->UpdateOpacity();
        drawn.key.isFading = drawn.opacity < 1;
    }
    std::erase_if(_views, [](const DrawnView& drawn) { return drawn.opacity <= 0; });
    std::ranges::sort(_views, {}, &DrawnView::key);
    _instances.clear();
    _batches.clear();
    _poses.clear();
    for (const DrawnView& drawn : _views)
        Add(drawn);
    AddInstancedMeshes(onlyCasters);
}

std::optional<RenderQueue::Batch> RenderQueue::Find(const MeshView& view) const
{
    const auto found = std::ranges::find(_views, &view, &DrawnView::view);
    if (found == _views.end()) return {};
    return Batch{.mesh = view.Mesh.Get(),
                 .material = view.Material.Get(),
                 .isSkinned = found->key.isSkinned,
                 .firstInstance = size_t(found - _views.begin()),
                 .instanceCount = 1};
}

void RenderQueue::Add(const DrawnView& drawn)
{
    const MeshView& view = *drawn.view;
    const Batch batch{.mesh = view.Mesh.Get(),
                      .material = view.Material.Get(),
                      .values = view.Values.get(),
                      .isSkinned = drawn.key.isSkinned,
                      .firstInstance = _instances.size(),
                      .isFading = drawn.key.isFading,
                      .isFollowed = drawn.key.isFollowed};
    const auto kind = [](const Batch& b) {
        return std::tuple(b.mesh, b.material, b.values, b.isSkinned, b.isFading, b.isFollowed);
    };
    if (_batches.empty() || kind(_batches.back()) != kind(batch)) _batches.push_back(batch);
    ++_batches.back().instanceCount;
    const glm::mat4 rows = glm::transpose(view.Host()->World());
    _instances.push_back({.rows = {rows[0], rows[1], rows[2]},
                          .tint = Faded(view.Tint, drawn.opacity),
                          .firstBone = uint32_t(_poses.size()),
                          .extra = view.Appearance.ForShader()});
    if (!drawn.key.isSkinned) return;
    const std::vector<BoneMatrix>& bones = view.CurrentPose()->joints;
    _poses.insert(_poses.end(), bones.begin(), bones.end());
}

void RenderQueue::AddBatch(Batch batch, std::span<const std::span<const Instance>> instances)
{
    batch.firstInstance = _instances.size();
    for (const std::span<const Instance>& some : instances)
        _instances.insert(_instances.end(), some.begin(), some.end());
    batch.instanceCount = _instances.size() - batch.firstInstance;
    if (batch.instanceCount > 0) _batches.push_back(batch);
}

void RenderQueue::AddInstancedMeshes(bool onlyCasters)
{
    for (const InstancedMesh* instanced : InstancedMesh::All())
    {
        const bool isShown = onlyCasters ? instanced->CastsShadow : instanced->IsSeen;
        if (!IsAlive(instanced->Id()) || !instanced->Mesh || !instanced->Material || !isShown) continue;
        const Batch whole{.mesh = instanced->Mesh.get(), .material = instanced->Material.get()};
        Batch fading = whole;
        fading.isFading = true;
        const std::span<const Instance> fadingInstances = instanced->Fading;
        if (!onlyCasters) AddBatch(fading, {&fadingInstances, 1});
        if (instanced->IsWhole)
        {
            AddBatch(whole, instanced->Instances);
            continue;
        }
        for (const auto& [firstIndex, indexCount, opacity] : instanced->Parts)
        {
            Instance instance = instanced->Instances.front().front();
            instance.tint = Faded(instance.tint, opacity);
            Batch part = opacity < 1 ? fading : whole;
            part.firstIndex = firstIndex;
            part.indexCount = indexCount;
            const std::span<const Instance> single(&instance, 1);
            AddBatch(part, {&single, 1});
        }
    }
}

namespace
{
void AddMatrix(Json& line, const glm::vec4 (&rows)[3])
{
    Json matrix;
    for (const glm::vec4& row : rows)
        for (int i = 0; i < 4; ++i)
            matrix.Add(double(row[i]));
    line["matrices"].Add(std::move(matrix));
}

std::string Describe(const InstancedDraw& draw)
{
    Json line;
    line["mesh"] = draw.mesh->Name();
    line["material"] = draw.material->name;
    line["count"] = int64_t(draw.instances.size());
    const auto bits = [](float number) { return fmt::format("{:08X}", std::bit_cast<uint32_t>(number)); };
    line["numbers"] = bits(draw.numbers[0]) + " " + bits(draw.numbers[1]);
    for (const InstancedDraw::Instance& instance : draw.instances)
    {
        AddMatrix(line, instance.rows);
        Json values;
        for (const glm::vec4& value : instance.values)
            for (int i = 0; i < 4; ++i)
                values.Add(bits(value[i]));
        line["values"].Add(std::move(values));
    }
    return line.Write() + '\n';
}
}

std::string World::Dump()
{
    std::string lines;
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return lines;
    RenderQueue queue;
    queue.Collect(*camera, camera->ToClip(camera->Size()), false);
    for (const RenderQueue::Batch& batch : queue.Batches())
    {
        Json line;
        line["mesh"] = batch.mesh->Name();
        line["material"] = batch.material->name;
        line["count"] = int64_t(batch.instanceCount);
        for (size_t i = batch.firstInstance; i < batch.firstInstance + batch.instanceCount; ++i)
        {
            const RenderQueue::Instance& instance = queue.Instances()[i];
            AddMatrix(line, instance.rows);
            line["values"].Add(fmt::format("#{:02X}{:02X}{:02X}{:02X}", instance.tint.r, instance.tint.g,
                                           instance.tint.b, instance.tint.a));
        }
        lines += line.Write() + '\n';
    }
    for (const InstancedDraw& draw : InstancedDraw::All())
        if (draw.IsFor(*camera)) lines += Describe(draw);
    return lines;
}
}
