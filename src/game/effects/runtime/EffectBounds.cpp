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

struct Box
{
    glm::vec3 least{std::numeric_limits<float>::max()}, most{std::numeric_limits<float>::lowest()};
    void Add(glm::vec3 point, float around)
    {
        least = glm::min(least, point - around);
        most = glm::max(most, point + around);
    }
};

float LongestLife(const Emitter& emitter)
{
    float longest = 0;
    for (const ParticleKeyFrame& key : emitter.lifetimeOverTime)
        longest = std::max(longest, key.value);
    return longest;
}

void AddParticles(Box& box, const Emitter& asset, const Particles& all)
{
    for (size_t i = 0; i < all.Count(); ++i)
    {
        const float size = std::max(std::abs(all[P::HalfSizeX][i] * all[P::ScaleX][i]),
                                    std::abs(all[P::HalfSizeY][i] * all[P::ScaleY][i]));
        const float speed = glm::length(all.Get(P::VelocityX, i)); // it stretches particles: see EffectDraws.cpp
        const float length =
            asset.particleData.stretchFlag ? std::log(speed * 100 * TimeEventHelpers::Fps60DeltaT + 1) + 1 : 1;
        box.Add(all.Get(P::PositionX, i), size * length * 1.42f);
    }
}

// Simulates an emitter, and returns the largest number of particles at once.
int32_t Play(const Emitter& original, Box& box)
{
    constexpr int32_t Most = 10000;
    constexpr float Frames = 240, ShortestFrame = 1 / 60.0f; // long effects are played in longer steps
    Emitter asset = original;
    EmitterData& data = asset.emitterData;
    data.startTime = 0;
    if (!data.maxEmissionCount) data.maxEmissionCount = Most;
    const float rounds = !data.isLoop || data.loopCount == 1 ? 1 : 2;
    const float length = data.duration * rounds + std::min(LongestLife(asset), 10.0f);
    EmitterSteps steps{std::max(ShortestFrame, length / Frames)};
    EmitterStatus status{.asset = &asset};
    size_t most = 0;
    for (float time = 0; time < length; time += steps.dt)
    {
        steps.seed += 977;
        steps.Run(status, {}, 0);
        most = std::max(most, status.particles.Count());
        AddParticles(box, asset, status.particles);
    }
    return int32_t(most);
}
}

void ComputeEffectBounds(EffectAsset& effect)
{
    Box box;
    for (Emitter& emitter : effect.Emitters)
    {
        const int32_t most = Play(emitter, box);
        EmitterData& data = emitter.emitterData;
        if (!data.calculatedMaxEmissionCount)
            data.calculatedMaxEmissionCount = most + (most + 9) / 10; // frames are uneven
        if (!data.maxEmissionCount) data.maxEmissionCount = data.calculatedMaxEmissionCount;
    }
    for (const MeshEffect& mesh : effect.Meshes)
        for (const Asset<Mesh>& frame : mesh.meshFrames)
            for (const PositionOverTime& key :
                 mesh.positionOverTime.empty() ? PositionCurve{{}} : mesh.positionOverTime)
                if (frame) box.Add(key.position, glm::length(frame->Centre()) + frame->Radius());
    if (effect.BoundingSphereRadius > 0 || box.least.x > box.most.x) return;
    effect.BoundingSpherePosition = (box.least + box.most) * 0.5f;
    // Random directions may reach a little further.
    effect.BoundingSphereRadius = glm::length(box.most - box.least) * 0.5f * 1.1f;
}
}
