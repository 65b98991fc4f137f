#include "drawing/InstancedDraw.h"
#include "drawing/Camera.h"
#include "runtime/Clock.h"
#include <algorithm>

namespace Platform
{
namespace
{
std::vector<InstancedDraw> draws;
uint32_t frame = 0; // the frame in which they were added
}

void InstancedDraw::Draw() const
{
    if (frame != Clock::Frame()) draws.clear();
    frame = Clock::Frame();
    if (!mesh || !material || instances.empty()) return;
    draws.push_back(*this);
    draws.back().instances = instances.first(std::min(instances.size(), Most));
}

bool InstancedDraw::IsFor(const Camera& camera) const
{
    return (!onlyFor || onlyFor == &camera) && camera.Layers >> layer & 1;
}

std::span<const InstancedDraw> InstancedDraw::All()
{
    if (frame != Clock::Frame()) return {};
    return draws;
}

const std::shared_ptr<const Mesh>& InstancedDraw::Quad()
{
    static const std::shared_ptr<const Mesh> quad = [] {
        std::vector<MeshVertex> corners;
        std::vector<uint32_t> indices;
        for (const float face : {0.0f, 1.0f, 2.0f})
        {
            const auto first = uint32_t(corners.size());
            for (const glm::vec2 side : {glm::vec2(-1, -1), glm::vec2(1, -1), glm::vec2(-1, 1), glm::vec2(1, 1)})
                corners.push_back({{side, face}, {0, 0, 127, 0}, {}, {side.x * 0.5f + 0.5f, 0.5f - side.y * 0.5f}});
            for (const uint32_t i : {0, 1, 2, 2, 1, 3})
                indices.push_back(first + i);
        }
        return std::make_shared<const Mesh>("Particle", std::move(corners), std::move(indices));
    }();
    return quad;
}
}
