#include "effects/runtime/EffectBounds.h"
#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <limits>

namespace GameMain
{
namespace
{
using P = Particles;

struct Box // empty at first
{
    glm::vec3 min{std::numeric_limits<float>::max()}, max{std::numeric_limits<float>::lowest()};
    void Add(glm::vec3 centre, float radius)
    {
        min = glm::min(min, centre - radius);
        max = glm::max(max, centre + radius);
    }
    bool IsEmpty() const { return min.x > max.x; }
};

float MaxLifeTime(const Emitter& emitter)
{
    float max = 0;
    for (const ParticleKeyFrame& key : emitter.lifetimeOverTime)
        max = std::max(max, key.value);
    return max;
}

void AddParticles(Box& box, const Emitter& asset, const Particles& particles)
{
    constexpr float Diagonal = 1.42f; // of a square, relative to its side
    for (size_t i = 0; i < particles.Count(); ++i)
    {
        const float halfWidth = std::abs(particles[P::HalfSizeX][i] * particles[P::ScaleX][i]);
        const float halfHeight = std::abs(particles[P::HalfSizeY][i] * particles[P::ScaleY][i]);
        const float speed = glm::length(particles.Get(P::VelocityX, i));
        float stretch = 1;
        if (asset.particleData.stretchFlag) // as in StretchAlong() of EffectDraws.cpp
            stretch = std::log(speed * 100 * TimeEventHelpers::Fps60DeltaT + 1) + 1;
        box.Add(particles.Get(P::PositionX, i), std::max(halfWidth, halfHeight) * stretch * Diagonal);
    }
}

// Simulates an emitter. Adds its particles to the box, and returns the largest number of particles at once.
int32_t Simulate(const Emitter& original, Box& box)
{
    constexpr int32_t MaxParticles = 10000;
    constexpr float MaxSteps = 240, MinStep = 1 / 60.0f; // long effects have longer steps
    constexpr float MaxAfterglow = 10;                   // seconds after the emitter has ended
    Emitter asset = original;
    EmitterData& data = asset.emitterData;
    data.startTime = 0;
    if (!data.maxEmissionCount) data.maxEmissionCount = MaxParticles;
    const float loops = !data.isLoop || data.loopCount == 1 ? 1 : 2; // further loops are like the second one
    const float length = data.duration * loops + std::min(MaxLifeTime(asset), MaxAfterglow);
    EmitterSteps steps{std::max(MinStep, length / MaxSteps)};
    EmitterStatus status{.asset = &asset};
    size_t maxCount = 0;
    for (float time = 0; time < length; time += steps.dt)
    {
        steps.seed += 977; // any other number
        steps.Run(status, /*transform=*/{}, /*index=*/0);
        maxCount = std::max(maxCount, status.particles.Count());
        AddParticles(box, asset, status.particles);
    }
    return int32_t(maxCount);
}

void AddMeshes(Box& box, const MeshEffect& mesh)
{
    for (const Asset<Mesh>& frame : mesh.meshFrames)
    {
        if (!frame) continue;
        const float radius = glm::length(frame->Centre()) + frame->Radius();
        if (mesh.positionOverTime.empty()) box.Add(glm::vec3(0), radius);
        for (const PositionOverTime& key : mesh.positionOverTime)
            box.Add(key.position, radius);
    }
}
}

void ComputeEffectBounds(EffectAsset& effect)
{
    Box box;
    for (Emitter& emitter : effect.Emitters)
    {
        const int32_t count = Simulate(emitter, box);
        const int32_t reserve = (count + 9) / 10; // a tenth, because the frames of the game are uneven
        EmitterData& data = emitter.emitterData;
        if (!data.calculatedMaxEmissionCount) data.calculatedMaxEmissionCount = count + reserve;
        if (!data.maxEmissionCount) data.maxEmissionCount = data.calculatedMaxEmissionCount;
    }
    for (const MeshEffect& mesh : effect.Meshes)
        AddMeshes(box, mesh);
    if (effect.BoundingSphereRadius > 0 || box.IsEmpty()) return;
    constexpr float Reserve = 1.1f; // random directions may reach a little further
    effect.BoundingSpherePosition = (box.min + box.max) * 0.5f;
    effect.BoundingSphereRadius = glm::length(box.max - box.min) * 0.5f * Reserve;
}
}
