#pragma once
#include "drawing/InstancedDraw.h"
#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/MeshSteps.h"
#include <array>
#include <glm/mat4x4.hpp>
#include <glm/vec4.hpp>

namespace GameMain
{
// The view of the main camera, to skip effects that are too far away or outside the picture.
struct EffectView
{
    static EffectView OfMainCamera();
    bool Sees(const EffectAsset& effect, const EmitterPlace& place) const;

    glm::vec3 eye{0};
    float farClipSqr = 0;
    std::array<glm::vec4, 6> planes{}; // normals inwards
    glm::mat4 toWorld{1};              // from camera space: x right, y up, z backwards
};

// Indices of an instance's values.
enum EffectValue : uint8_t { ColorValue, SizeValue, StretchValue };
using DrawnElement = InstancedDraw::Instance;

// One draw call: many instances of the particle quad, or of one frame of mesh elements.
struct EffectDraw
{
    uint32_t batch = 0, look = 0;
    int32_t frame = -1;          // of meshes
    size_t first = 0, count = 0; // of the instances
};

// A particle's SizeValue is half its width and height, flags for the shader, and its rotation in radians. The flags,
// from bit 0: stretched, 3 bits ParticleBillboardType; from bit 16: 8 bits ParticleColorOperation, 8 bits texture
// frame.
void PackParticles(const EmitterStatus& emitter, const EmitterPlace& place, float scale, float dt, size_t count,
                   DrawnElement* to);
DrawnElement PackMesh(const MeshStatus& mesh, const EmitterPlace& place, float scale, float dt,
                      const glm::mat4& toWorld);
}
