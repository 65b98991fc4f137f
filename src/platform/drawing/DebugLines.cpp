#include "drawing/DebugLines.h"
#include "drawing/Camera.h"
#include "drawing/FilledMesh.h"
#include "drawing/InstancedDraw.h"
#include "drawing/RendererFeatures.h"
#include "runtime/Frame.h"
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>

namespace Platform
{
namespace
{
struct Collected
{
    std::vector<RibbonVertex> corners; // four for each line or quad
    FilledMesh<RibbonVertex> mesh{"DebugLines"};
    Lifetime Life;
};

void Show(const std::shared_ptr<Collected>& lines)
{
    static const auto material = std::make_shared<const Material>(
        Material{.name = "DebugLines", .blend = Material::Blend::Transparent, .shader = MaterialShader::Ribbon});
    if (lines->corners.empty()) return;
    lines->mesh.Begin(lines->corners.size(), lines->corners.size() / 4 * 6);
    std::ranges::copy(lines->corners, lines->mesh.NewVertices().begin());
    constexpr uint32_t Corners[] = {0, 1, 2, 0, 2, 3};
    const std::span<uint32_t> indices = lines->mesh.NewIndices();
    for (size_t i = 0; i < indices.size(); ++i)
        indices[i] = uint32_t(i / 6 * 4) + Corners[i % 6];
    lines->mesh.Finish();
    lines->corners.clear();
    InstancedDraw{.mesh = std::shared_ptr<const Mesh>(lines, &lines->mesh), .material = material}.Draw();
}

Collected& Lines()
{
    static const auto lines = [] {
        const auto made = std::make_shared<Collected>();
        Frame::OnPhase(Phase::Presentation, 0, *made, [weak = std::weak_ptr(made)] { Show(weak.lock()); });
        return made;
    }();
    return *lines;
}
}

bool DebugLines::IsShown() { return RendererFeatures::IsActive("DebugLinesFeature"); }
size_t DebugLines::Count() { return Lines().corners.size() / 2; }

void DebugLines::Line(glm::vec3 from, glm::vec3 to, Colour colour, float thickness)
{
    const Ref<Camera> camera = Camera::Main();
    if (!IsShown() || !camera) return;
    const glm::vec3 eye = camera->Host()->Position(), across = glm::cross(to - from, eye - from);
    const float length = glm::length(across);
    if (length < 1e-6f) return; // seen from its end
    const glm::vec3 side = across / length * (glm::distance(eye, from) * 0.001f * thickness);
    for (const glm::vec3 corner : {from - side, from + side, to + side, to - side})
        Lines().corners.push_back({corner, colour});
}

void DebugLines::Quad(const glm::vec3 (&corners)[4], Colour colour)
{
    if (!IsShown()) return;
    for (const glm::vec3 corner : corners)
        Lines().corners.push_back({corner, colour});
}

void DebugLines::Capsule(glm::vec3 from, glm::vec3 to, float radius, Colour colour)
{
    constexpr int Parts = 16; // of a circle
    const glm::vec3 way = to - from, up = glm::length(way) > 1e-4f ? glm::normalize(way) : glm::vec3(0, 1, 0);
    const glm::vec3 right =
                        glm::normalize(glm::cross(up, std::abs(up.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(1, 0, 0))),
                    ahead = glm::cross(right, up);
    const auto ring = [&](glm::vec3 a, glm::vec3 b, auto centreOf) {
        for (int i = 0; i < Parts; ++i)
        {
            const auto at = [&](int part) {
                const float angle = glm::two_pi<float>() * float(part) / Parts;
                return centreOf(angle) + (a * std::cos(angle) + b * std::sin(angle)) * radius;
            };
            Line(at(i), at(i + 1), colour);
        }
    };
    ring(right, ahead, [&](float) { return from; });
    if (from != to) ring(right, ahead, [&](float) { return to; });
    for (const glm::vec3 side : {right, ahead})
        ring(side, up, [&](float angle) { return std::sin(angle) > 1e-4f ? to : from; });
}
}
