#pragma once
#include "drawing/InstancedDraw.h"
#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/MeshSteps.h"
#include <array>
#include <glm/mat4x4.hpp>
#include <glm/vec4.hpp>

namespace GameMain
{
// The view of the main camera, to skip effects that are too far away or outside the screen.
struct EffectView
{
    static EffectView OfMainCamera();
    bool IsVisible(const EffectAsset& effect, const EmitterTransform& transform) const;

    glm::vec3 eye{0};
    float squaredFarClip = 0;
    std::array<glm::vec4, 6> planes{}; // of the frustum; their normals point inwards
    glm::mat4 toWorld{1};              // from camera space: x right, y up, z backwards
};

// Indices of the values that the shader gets for each instance.
enum EffectValue : uint8_t { ColorValue, SizeValue, StretchValue };
using DrawnElement = InstancedDraw::Instance;

// A draw call: many instances of the particle quad, or of one frame of mesh elements.
struct EffectDraw
{
    uint32_t batch = 0, style = 0;
    int32_t frame = -1;          // of meshes; -1 = particles
    size_t first = 0, count = 0; // of the instances
};

// Writes the first `count` particles for the shader. A particle's SizeValue is half its width and height, flags, and
// its rotation in radians. The flags:
//
//     bit 0            stretched
//     bits 1 to 3      ParticleBillboardType
//     bits 16 to 23    ParticleColorOperation
//     bits 24 to 31    texture frame
void PackParticles(const EmitterStatus& emitter, const EmitterTransform& transform, float scale, float dt, size_t count,
                   DrawnElement* target);
DrawnElement PackMesh(const MeshStatus& mesh, const EmitterTransform& transform, float scale, float dt,
                      const glm::mat4& toWorld);
}
