#include "drawing/Ribbon.h"
#include "drawing/Camera.h"
#include <algorithm>
#include <glm/geometric.hpp>

namespace Platform
{
namespace
{
using Shared = std::shared_ptr<const Material>;
const Shared& Look(bool shimmers)
{
    static const Shared looks[] = {
        std::make_shared<const Material>(
            Material{.name = "Trail", .blend = Material::Blend::Transparent, .shader = MaterialShader::Ribbon}),
        std::make_shared<const Material>(
            Material{.name = "Shimmer", .blend = Material::Blend::Additive, .shader = MaterialShader::Shimmer})};
    return looks[shimmers];
}
const Shared& Thread()
{
    static const Shared thread = std::make_shared<const Material>(
        Material{.name = "Thread", .blend = Material::Blend::Transparent, .shader = MaterialShader::Ribbon});
    return thread;
}

glm::vec3 Between(glm::vec3 a, glm::vec3 b, glm::vec3 c, glm::vec3 d, float t) // a curve from b to c
{
    return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                   (3.0f * b - a - 3.0f * c + d) * t * t * t);
}
}

void Ribbon::Draw(std::span<const Edge> edges, const Shared& material)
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
    constexpr size_t Steps = 4; // parts of the curve between two frames, or a swing would have corners
    for (Point& point : _points)
        point.age += dt;
    while (!_points.empty() && _points.front().age > Seconds)
        _points.pop_front();
    const Object& host = Follows ? *Follows : *Host();
    if (IsDrawn) _points.push_back({0, host.PointToWorld(From), host.PointToWorld(To)});
    if (_points.size() < 2) return;

    _edges.clear();
    const size_t last = _points.size() - 1;
    for (size_t i = 0; i < last; ++i)
    {
        const Point &a = _points[i ? i - 1 : 0], &b = _points[i], &c = _points[i + 1],
                    &d = _points[std::min(i + 2, last)];
        for (size_t step = 0; step < Steps + (i + 1 == last); ++step)
        {
            const float t = float(step) / Steps,
                        fresh = std::clamp(1 - std::lerp(b.age, c.age, t) / Seconds, 0.0f, 1.0f);
            const auto faded = [&](float share) {
                return Colour(Tint.r, Tint.g, Tint.b, uint8_t(float(Tint.a) * share));
            };
            _edges.push_back({Between(a.from, b.from, c.from, d.from, t), Between(a.to, b.to, c.to, d.to, t), faded(0),
                              faded(fresh * fresh)});
        }
    }
    _ribbon.Draw(_edges, Material ? Material.Share() : Look(Shimmers));
}

void LineView::LateUpdate(float)
{
    const Ref<Camera> camera = Camera::Main();
    if (!To || !camera) return;
    constexpr int Parts = 12;
    const glm::vec3 from = Host()->Position(), to = To->Position(), eye = camera->Host()->Position();
    // Size of a pixel at a distance of 1; the line is never thinner.
    const float pixel = camera->HalfViewSize(camera->Size()).y / camera->Size().y * 2;
    _edges.clear();
    for (int i = 0; i <= Parts; ++i)
    {
        const float t = float(i) / Parts;
        const glm::vec3 at = glm::mix(from, to, t) - glm::vec3(0, Sag * 4 * t * (1 - t), 0);
        const glm::vec3 across = glm::cross(to - from, eye - at);
        const float wide = std::max(Width, glm::distance(eye, at) * pixel) / 2, length = glm::length(across);
        const glm::vec3 side = length > 1e-5f ? across * (wide / length) : glm::vec3(wide, 0, 0);
        _edges.push_back({at - side, at + side, Tint, Tint});
    }
    _ribbon.Draw(_edges, Thread());
}
}
