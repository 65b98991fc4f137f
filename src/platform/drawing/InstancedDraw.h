#pragma once
#include "drawing/Material.h"
#include "drawing/Mesh.h"
#include "runtime/Ref.h"

namespace Platform
{
class Camera;

// One mesh many times, for effects and ribbons: in the order of the calls, after solid things and the sky, from both sides,
// without shadows, hidden by what stands in front. Cameras that see its layer show it until the next frame.
struct InstancedDraw
{
    struct Instance
    {
        glm::vec4 rows[3]{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}; // of the matrix from the mesh to the world
        glm::vec4 values[3]{glm::vec4(1)};                           // for the shader, which gets all their bits, of integers too
    };
    static constexpr size_t Most = 1023; // instances a draw; the rest is left out
    static const Instance Once;          // where the mesh's own places are

    std::shared_ptr<const Mesh> mesh;
    std::shared_ptr<const Material> material;
    std::span<const Instance> instances{&Once, 1}; // they stay where they are until the next frame's phase Presentation
    float numbers[2]{1, 0};                        // for the shader, like values; both are told in EffectShaders.h
    const Camera* onlyFor = nullptr;               // none: all cameras
    int layer = 0;

    void Draw() const;
    bool IsFor(const Camera& camera) const;
    static std::span<const InstancedDraw> All();      // of this frame
    static const std::shared_ptr<const Mesh>& Quad(); // of particles
};
inline constexpr InstancedDraw::Instance InstancedDraw::Once{};
}
