#include "drawing/InstancedDraw.h"
#include "drawing/Camera.h"
#include "runtime/Clock.h"
#include <algorithm>

namespace Platform
{
namespace
{
std::vector<InstancedDraw> draws;
uint32_t drawsFrame = 0; // number of the frame in which they were added
}

void InstancedDraw::Draw() const
{
    if (drawsFrame != Clock::Frame()) draws.clear();
    drawsFrame = Clock::Frame();
    if (!mesh || !material || instances.empty()) return;
    draws.push_back(*this);
    draws.back().instances = instances.first(std::min(instances.size(), MaxInstances));
}

bool InstancedDraw::IsFor(const Camera& camera) const
{
    return (!onlyFor || onlyFor == &camera) && camera.Layers >> layer & 1;
}

std::span<const InstancedDraw> InstancedDraw::All()
{
    if (drawsFrame != Clock::Frame()) return {};
    return draws;
}

const std::shared_ptr<const Mesh>& InstancedDraw::Quad()
{
    static const std::shared_ptr<const Mesh> quad = [] {
        std::vector<MeshVertex> vertices;
        std::vector<uint32_t> indices;
        for (const float number : {0.0f, 1.0f, 2.0f}) // three quads, for crossed particles: see EffectShaders.h
        {
            const auto first = uint32_t(vertices.size());
            for (const glm::vec2 corner : {glm::vec2(-1, -1), glm::vec2(1, -1), glm::vec2(-1, 1), glm::vec2(1, 1)})
                vertices.push_back({.position = {corner, number},
                                    .normal = {0, 0, 127, 0},
                                    .uv = {corner.x * 0.5f + 0.5f, 0.5f - corner.y * 0.5f}});
            for (const uint32_t i : {0, 1, 2, 2, 1, 3})
                indices.push_back(first + i);
        }
        return std::make_shared<const Mesh>("Particle", std::move(vertices), std::move(indices));
    }();
    return quad;
}
}
