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
// The lines of this frame.
struct LineCollection
{
    std::vector<RibbonVertex> corners; // four for each line or quad
    FilledMesh<RibbonVertex> mesh{"DebugLines"};
    Lifetime Life;
};

void Draw(const std::shared_ptr<LineCollection>& lines)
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

LineCollection& Lines()
{
    static const auto lines = [] {
        const auto created = std::make_shared<LineCollection>();
        Frame::OnPhase(Phase::Presentation, 0, *created, [weak = std::weak_ptr(created)] { Draw(weak.lock()); });
        return created;
    }();
    return *lines;
}
}

bool DebugLines::IsShown() { return RendererFeatures::IsActive("DebugLinesFeature"); }
size_t DebugLines::Count() { return Lines().corners.size() / 2; } // two triangles for four corners

void DebugLines::Line(glm::vec3 from, glm::vec3 to, Colour colour, float thickness)
{
    const Ref<Camera> camera = Camera::Main();
    if (!IsShown() || !camera) return;
    const glm::vec3 eye = camera->Host()->Position(), across = glm::cross(to - from, eye - from);
    const float length = glm::length(across);
    if (length < 1e-6f) return;          // seen from its end
    constexpr float WidthShare = 0.001f; // half the width / distance: lines look equally thick everywhere
    const glm::vec3 side = across / length * (glm::distance(eye, from) * WidthShare * thickness);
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
    constexpr glm::vec3 X(1, 0, 0), Y(0, 1, 0);
    const glm::vec3 axis = to - from, up = glm::length(axis) > 1e-4f ? glm::normalize(axis) : Y;
    const glm::vec3 right = glm::normalize(glm::cross(up, std::abs(up.y) < 0.9f ? Y : X)),
                    ahead = glm::cross(right, up);
    // Draws a circle in the plane of `a` and `b`. Its half towards `b` is around `upperCentre`.
    const auto drawRing = [&](glm::vec3 a, glm::vec3 b, glm::vec3 lowerCentre, glm::vec3 upperCentre) {
        constexpr int Lines = 16;
        const auto pointAt = [&](int i) {
            const float angle = glm::two_pi<float>() * float(i) / Lines;
            const glm::vec3 centre = std::sin(angle) > 1e-4f ? upperCentre : lowerCentre;
            return centre + (a * std::cos(angle) + b * std::sin(angle)) * radius;
        };
        for (int i = 0; i < Lines; ++i)
            Line(pointAt(i), pointAt(i + 1), colour);
    };
    drawRing(right, ahead, from, from);
    if (from != to) drawRing(right, ahead, to, to);
    drawRing(right, up, from, to);
    drawRing(ahead, up, from, to);
}
}
