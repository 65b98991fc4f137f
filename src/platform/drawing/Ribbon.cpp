#include "drawing/Ribbon.h"
#include "drawing/Camera.h"
#include <algorithm>
#include <glm/geometric.hpp>

namespace Platform
{
namespace
{
using SharedMaterial = std::shared_ptr<const Material>;
SharedMaterial MakeMaterial(const char* name, Material::Blend blend, MaterialShader shader)
{
    return std::make_shared<const Material>(Material{.name = name, .blend = blend, .shader = shader});
}
const SharedMaterial& PlainTrail()
{
    static const auto material = MakeMaterial("Trail", Material::Blend::Transparent, MaterialShader::Ribbon);
    return material;
}
const SharedMaterial& ShimmeringTrail()
{
    static const auto material = MakeMaterial("Shimmer", Material::Blend::Additive, MaterialShader::Shimmer);
    return material;
}
const SharedMaterial& Thread()
{
    static const auto material = MakeMaterial("Thread", Material::Blend::Transparent, MaterialShader::Ribbon);
    return material;
}

// Returns a point on a Catmull-Rom curve through the four points; t = 0 is b, t = 1 is c.
glm::vec3 OnCurve(glm::vec3 a, glm::vec3 b, glm::vec3 c, glm::vec3 d, float t)
{
    return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                   (3.0f * b - a - 3.0f * c + d) * t * t * t);
}
}

void Ribbon::Draw(std::span<const Edge> edges, const SharedMaterial& material)
{
    const Ref<Camera> camera = Camera::Main();
    if (edges.size() < 2 || !camera) return;
    _mesh->Begin(edges.size() * 2, (edges.size() - 1) * 6);
    const std::span<RibbonVertex> vertices = _mesh->NewVertices();
    const std::span<uint32_t> indices = _mesh->NewIndices();
    for (size_t i = 0; i < edges.size(); ++i)
    {
        vertices[i * 2] = {edges[i].left, edges[i].colourLeft};
        vertices[i * 2 + 1] = {edges[i].right, edges[i].colourRight};
        if (i + 1 == edges.size()) break;
        constexpr uint32_t Corners[] = {0, 1, 2, 2, 1, 3};
        for (size_t k = 0; k < 6; ++k)
            indices[i * 6 + k] = uint32_t(i * 2) + Corners[k];
    }
    _mesh->Finish();
    InstancedDraw{.mesh = _mesh, .material = material, .onlyFor = camera.Get()}.Draw();
}

void Trail::LateUpdate(float dt)
{
    for (PastEdge& edge : _pastEdges)
        edge.age += dt;
    while (!_pastEdges.empty() && _pastEdges.front().age > Seconds)
        _pastEdges.pop_front();
    const Object& host = Follows ? *Follows : *Host();
    if (IsDrawn) _pastEdges.push_back({0, host.PointToWorld(From), host.PointToWorld(To)});
    if (_pastEdges.size() < 2) return;

    constexpr size_t Steps = 4; // parts of the curve between two frames, or the path of a sword would have corners
    _edges.clear();
    const size_t last = _pastEdges.size() - 1;
    for (size_t i = 0; i < last; ++i)
    {
        const PastEdge &a = _pastEdges[i ? i - 1 : 0], &b = _pastEdges[i], &c = _pastEdges[i + 1],
                       &d = _pastEdges[std::min(i + 2, last)];
        const bool isLastPart = i + 1 == last; // only this one includes its end, where the others go on
        for (size_t step = 0; step < Steps + isLastPart; ++step)
        {
            const float t = float(step) / Steps;
            const float freshness = std::clamp(1 - std::lerp(b.age, c.age, t) / Seconds, 0.0f, 1.0f);
            const auto alpha = uint8_t(float(Tint.a) * freshness * freshness);
            _edges.push_back({.left = OnCurve(a.from, b.from, c.from, d.from, t),
                              .right = OnCurve(a.to, b.to, c.to, d.to, t),
                              .colourLeft = Colour(Tint.r, Tint.g, Tint.b, 0), // fades out towards `From`
                              .colourRight = Colour(Tint.r, Tint.g, Tint.b, alpha)});
        }
    }
    const SharedMaterial& plain = Shimmers ? ShimmeringTrail() : PlainTrail();
    _ribbon.Draw(_edges, Material ? Material.Share() : plain);
}

void LineView::LateUpdate(float)
{
    const Ref<Camera> camera = Camera::Main();
    if (!To || !camera) return;
    constexpr int Parts = 12;
    const glm::vec3 from = Host()->Position(), to = To->Position(), eye = camera->Host()->Position();
    // Size of a pixel at a distance of 1; the line is never thinner.
    const float pixelSize = camera->HalfViewSize(camera->Size()).y / camera->Size().y * 2;
    _edges.clear();
    for (int i = 0; i <= Parts; ++i)
    {
        const float t = float(i) / Parts;
        const glm::vec3 centre = glm::mix(from, to, t) - glm::vec3(0, Sag * 4 * t * (1 - t), 0);
        const glm::vec3 across = glm::cross(to - from, eye - centre);
        const float halfWidth = std::max(Width, glm::distance(eye, centre) * pixelSize) / 2;
        const float length = glm::length(across); // 0 if the line is seen from its end
        const glm::vec3 side = length > 1e-5f ? across * (halfWidth / length) : glm::vec3(halfWidth, 0, 0);
        _edges.push_back({centre - side, centre + side, Tint, Tint});
    }
    _ribbon.Draw(_edges, Thread());
}
}
