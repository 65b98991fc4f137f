#pragma once
#include "drawing/InstancedDraw.h"
#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/MeshSteps.h"
#include <array>
#include <glm/mat4x4.hpp>
#include <glm/vec4.hpp>

namespace GameMain
{
// What is seen of all effects: an effect too far away or beside the picture isn't.
struct EffectView
{
    static EffectView OfMainCamera();
    bool Sees(const EffectAsset& effect, const EmitterPlace& place) const;

    glm::vec3 eye{0};
    float farClipSqr = 0;
    std::array<glm::vec4, 6> planes{}; // normals inwards
    glm::mat4 toWorld{1};              // from the camera: x right, y up, z against the way it looks
};

// An instance's values.
enum EffectValue : uint8_t { ColorValue, SizeValue, StretchValue };
using DrawnElement = InstancedDraw::Instance;

// One drawing call: the quad of particles, or a frame of mesh elements, many times.
struct EffectDraw
{
    uint32_t batch = 0, look = 0;
    int32_t frame = -1;          // of meshes
    size_t first = 0, count = 0; // of the instances
};

// The size of a particle is half its width and height, a word for the shader, and its turn in radians. The word, from bit 0:
// stretched, 3 bits ParticleBillboardType; from bit 16: 8 bits ParticleColorOperation, 8 bits texture frame.
void PackParticles(const EmitterStatus& emitter, const EmitterPlace& place, float scale, float dt, size_t count, DrawnElement* to);
DrawnElement PackMesh(const MeshStatus& mesh, const EmitterPlace& place, float scale, float dt, const glm::mat4& toWorld);
}
