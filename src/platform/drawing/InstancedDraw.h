#pragma once
#include "drawing/Material.h"
#include "drawing/Mesh.h"
#include "runtime/Ref.h"

namespace Platform
{
class Camera;

// Draws one mesh many times, for effects and ribbons: in the order of the calls, after opaque objects and the sky, from
// both sides, without shadows. Cameras that see its layer show it until the next frame.
struct InstancedDraw
{
    struct Instance
    {
        glm::vec4 rows[3]{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}; // of the matrix from the mesh to the world
        glm::vec4 values[3]{glm::vec4(1)}; // for the shader, which gets their exact bits, also those of integers
    };
    static constexpr size_t MaxInstances = 1023; // the game's limit for one draw; the rest is left out
    static const Instance Untransformed;

    std::shared_ptr<const Mesh> mesh;
    std::shared_ptr<const Material> material;
    // The memory has to stay valid until the next frame's phase Presentation.
    std::span<const Instance> instances{&Untransformed, 1};
    float numbers[2]{1, 0};          // for the shader, like `values`; EffectShaders.h describes both
    const Camera* onlyFor = nullptr; // null = all cameras
    int layer = 0;                   // of objects, see Camera::Layers

    void Draw() const; // in this frame
    bool IsFor(const Camera& camera) const;
    static std::span<const InstancedDraw> All();      // of this frame
    static const std::shared_ptr<const Mesh>& Quad(); // for particles
};
inline constexpr InstancedDraw::Instance InstancedDraw::Untransformed{};
}
