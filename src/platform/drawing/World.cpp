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

constexpr uint64_t Fading = 1ull << 62, Followed = 1ull << 61; // bits of `nearness`

// Lets a body fade that is between the camera and the character it follows.
static void FadeIfInWay(const OcclusionFader::Beam& beam, const MeshView& view, FadeGroup& body, glm::vec3 middle,
                        float radius)
{
    const glm::mat4& transform = view.Host()->World();
    if (body.IsBuilt)
    {
        const OcclusionFader::InWay way = beam.Meets(*view.Mesh, transform);
        if (way != OcclusionFader::InWay::No) body.Fading.Begin(way);
        return;
    }
    if (!view.Posed() || &body == OcclusionFader::TargetGroup) return;
    const glm::vec3 feet(transform[3].x, body.Host()->Position().y, transform[3].z); // it may be drawn a little aside
    const bool isGiant = beam.IsCrowdedBy(middle, radius, !body.Fading.IsOver());
    const OcclusionFader::InWay way = beam.IsCoveredBy(feet, 2 * (middle.y - feet.y));
    if (isGiant || way != OcclusionFader::InWay::No)
        body.MakeRoom(isGiant, std::max(way, OcclusionFader::InWay::Crowds));
}

void RenderQueue::Collect(const Camera& camera, const glm::mat4& toClip, bool onlyCasters)
{
    const Camera::Planes edges = Camera::EdgesOf(toClip);
    const glm::vec3 ahead = camera.Host()->Forward(), eye = camera.Host()->Position();
    const bool fades = OcclusionFader::Target && !onlyCasters && !camera.Image().texture;
    const OcclusionFader::Beam beam(eye);
    _views.clear();
    for (const MeshView* view : MeshView::All())
    {
        if (!IsAlive(view->Id()) || !view->Mesh || !view->Material || (onlyCasters && !view->CastsShadow)) continue;
        if (view->Material->atDusk && !World::Light.IsDusk()) continue;
        const Object& host = *view->Host();
        if (!(camera.Layers >> host.Layer & 1)) continue;
        const SkinPose* pose = view->Posed();
        glm::vec4 ball(view->Mesh->Centre(), view->Mesh->Radius() * (pose ? 2 : 1));
        if (pose && pose->radius > 0) ball = {pose->centre, pose->radius};
        const glm::mat4& place = host.World();
        const glm::vec4 centre = place * glm::vec4(glm::vec3(ball), 1);
        const float radius = ball.w * std::sqrt(std::max({glm::dot(place[0], place[0]), glm::dot(place[1], place[1]),
                                                          glm::dot(place[2], place[2])}));
        const float distance = glm::dot(glm::vec3(centre) - eye, ahead),
                    farthest = camera.CullDistances[size_t(host.Layer)];
        if (std::ranges::any_of(edges, [&](const glm::vec4& edge) { return glm::dot(edge, centre) < -radius; }))
            continue;
        FadeGroup* body = fades || onlyCasters ? view->PartOf().Get() : nullptr;
        const bool isFar = farthest > 0 && distance - radius > farthest;
        const float share = body && farthest > 0 ? body->ShareInReach(isFar) : float(!isFar);
        if (share == 0) continue;

        // Sorted by ID, not by address, so that each run of the program gives the same order.
        const Material& material = *view->Material;
        const glm::vec3 middle(centre);
        const bool isFollowed = fades && body && body == OcclusionFader::TargetGroup;
        if (fades && body) FadeIfInWay(beam, *view, *body, middle, radius);
        const uint64_t own = uint64_t(pose != nullptr) << 63 | (isFollowed ? Followed : 0) |
                             uint64_t(view->Values ? view->Values->Id() : 0) << 32 | uint32_t(-view->Id());
        const uint32_t farFirst = ~0u - std::bit_cast<uint32_t>(std::max(distance, 0.0f));
        if (!material.IsLate())
            _views.push_back({uint64_t(material.id) << 32 | view->Mesh->Id(), own, view, body, share});
        else
            _views.push_back({uint64_t(farFirst) << 32 | material.id, own, view, body, share});
    }
    for (DrawnView& drawn : _views)
    {
        if (!onlyCasters) drawn.share *= drawn.view->Share();
        if (drawn.body) drawn.share *= onlyCasters ? drawn.body->ShareOfShadow() : drawn.body->Share();
        if (drawn.share < 1) drawn.nearness |= Fading;
    }
    std::erase_if(_views, [](const DrawnView& drawn) { return drawn.share <= 0; });
    std::ranges::sort(_views, {},
                      [](const DrawnView& s) { return std::tuple(s.view->Material->IsLate(), s.kind, s.nearness); });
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
                 .isPosed = bool(found->nearness >> 63),
                 .first = size_t(found - _views.begin()),
                 .count = 1};
}

void RenderQueue::Add(const DrawnView& drawn)
{
    const MeshView& view = *drawn.view;
    const bool isPosed = drawn.nearness >> 63;
    const Batch batch{.mesh = view.Mesh.Get(),
                      .material = view.Material.Get(),
                      .values = view.Values.get(),
                      .isPosed = isPosed,
                      .first = _instances.size(),
                      .isFading = bool(drawn.nearness & Fading),
                      .isFollowed = bool(drawn.nearness & Followed)};
    const auto kind = [](const Batch& b) {
        return std::tuple(b.mesh, b.material, b.values, b.isPosed, b.isFading, b.isFollowed);
    };
    if (_batches.empty() || kind(_batches.back()) != kind(batch)) _batches.push_back(batch);
    ++_batches.back().count;
    const glm::mat4 place = glm::transpose(view.Host()->World());
    _instances.push_back({{place[0], place[1], place[2]}, view.Tint, uint32_t(_poses.size()), view.Look});
    _instances.back().tint = Faded(view.Tint, drawn.share);
    if (!isPosed) return;
    const std::vector<BoneMatrix>& joints = view.Posed()->joints;
    _poses.insert(_poses.end(), joints.begin(), joints.end());
}

void RenderQueue::AddInstancedMeshes(bool onlyCasters)
{
    for (const InstancedMesh* instanced : InstancedMesh::All())
    {
        if (!IsAlive(instanced->Id()) || !instanced->Mesh || !instanced->Material ||
            !(onlyCasters ? instanced->CastsShadow : instanced->IsSeen))
            continue;
        const auto add = [&](std::span<const Instance> some, Batch batch) {
            batch.mesh = instanced->Mesh.get();
            batch.material = instanced->Material.get();
            batch.first = _instances.size();
            batch.count = some.size();
            if (!some.empty())
            {
                _instances.insert(_instances.end(), some.begin(), some.end());
                _batches.push_back(batch);
            }
        };
        if (!onlyCasters) add(instanced->Fading, {.isFading = true});
        if (!instanced->IsWhole)
        {
            for (const auto& [from, indices, share] : instanced->Parts)
            {
                Instance one = instanced->Instances.front().front();
                one.tint = Faded(one.tint, share);
                add({&one, 1}, {.isFading = share < 1, .from = from, .indices = indices});
            }
            continue;
        }
        const size_t first = _instances.size();
        for (const std::span<const Instance>& some : instanced->Instances)
            _instances.insert(_instances.end(), some.begin(), some.end());
        if (_instances.size() > first)
            _batches.push_back(
                {instanced->Mesh.get(), instanced->Material.get(), nullptr, false, first, _instances.size() - first});
    }
}

namespace
{
void AddMatrix(Json& line, const glm::vec4 (&rows)[3])
{
    Json matrix;
    for (const glm::vec4& row : rows)
        for (int k = 0; k < 4; ++k)
            matrix.Add(double(row[k]));
    line["matrices"].Add(std::move(matrix));
}

std::string Line(const InstancedDraw& draw)
{
    Json one;
    one["mesh"] = draw.mesh->Name();
    one["material"] = draw.material->name;
    one["count"] = int64_t(draw.instances.size());
    const auto bits = [](float number) { return fmt::format("{:08X}", std::bit_cast<uint32_t>(number)); };
    one["numbers"] = bits(draw.numbers[0]) + " " + bits(draw.numbers[1]);
    for (const InstancedDraw::Instance& instance : draw.instances)
    {
        AddMatrix(one, instance.rows);
        Json values;
        for (const glm::vec4& value : instance.values)
            for (int k = 0; k < 4; ++k)
                values.Add(bits(value[k]));
        one["values"].Add(std::move(values));
    }
    return one.Write() + '\n';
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
        Json one;
        one["mesh"] = batch.mesh->Name();
        one["material"] = batch.material->name;
        one["count"] = int64_t(batch.count);
        for (size_t i = batch.first; i < batch.first + batch.count; ++i)
        {
            const RenderQueue::Instance& instance = queue.Instances()[i];
            AddMatrix(one, instance.rows);
            one["values"].Add(fmt::format("#{:02X}{:02X}{:02X}{:02X}", instance.tint.r, instance.tint.g,
                                          instance.tint.b, instance.tint.a));
        }
        lines += one.Write() + '\n';
    }
    for (const InstancedDraw& draw : InstancedDraw::All())
        if (draw.IsFor(*camera)) lines += Line(draw);
    return lines;
}
}
