#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/ParticleRandom.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <cmath>
#include <glm/gtc/quaternion.hpp>

// How the particles of an emitter move and change.
namespace GameMain
{
using P = Particles;

namespace
{
constexpr size_t ChunkSize = 64; // particles for which a curve is evaluated at once

// Advances the texture frames. Dead particles are still in the arrays, but don't count for the random numbers.
void AdvanceTextureFrames(EmitterStatus& emitter, float dt, uint32_t index)
{
    const ParticleData& data = emitter.asset->particleData;
    const bool isAnimated = data.texAniFrameCount >= 2 && data.texAniFrameDelay > 0;
    if (!isAnimated) return;
    Particles& particles = emitter.particles;
    const float *lifeTimes = particles[P::LifeTime], *remaining = particles[P::Remaining];
    uint32_t* frames = particles[P::Frame];
    const uint32_t frameCount = data.texAniFrameCount;
    size_t countWithoutDead = particles.Count(); // without the dead ones that the loop has passed
    for (size_t i = particles.Count(); i-- > 0;)
    {
        if (remaining[i] < 0)
        {
            --countWithoutDead;
            continue;
        }
        const float age = lifeTimes[i] - remaining[i];
        const auto stepBefore = int32_t(std::floor((age - dt) / data.texAniFrameDelay)),
                   step = int32_t(std::floor(age / data.texAniFrameDelay));
        if (stepBefore == step) continue;
        uint32_t frame = frames[i] & 0xFF;
        switch (ParticleTextureAniType(frames[i] >> 8))
        {
        case ParticleTextureAniType::Clockwise: frame = (frame + 1) % frameCount; break;
        case ParticleTextureAniType::CounterClockwise: frame = (frame + frameCount - 1) % frameCount; break;
        case ParticleTextureAniType::RandomFrame:
        {
            // Any numbers that differ between emitters, frames and steps.
            const uint32_t mixed = uint32_t(double(emitter.emissionResidue * float(countWithoutDead)) * 1000000);
            const uint32_t random = ParticleRandom::Advance((index + 1) * 668265261u ^ mixed ^ uint32_t(stepBefore));
            frame = uint32_t(uint64_t(frameCount) * random >> 32);
            break;
        }
        default: break;
        }
        frames[i] = (frames[i] & ~0xFFu) | frame;
    }
}

// Some consecutive particles of an emitter.
struct Chunk
{
    Particles& particles;
    size_t first, count;
    const float* ages; // 0 = birth, 1 = death
    float* operator[](P::FloatField field) const { return particles[field] + first; }
};

void AddScaled(float* __restrict target, const float* __restrict values, float factor, size_t count)
{
    for (size_t i = 0; i < count; ++i)
        target[i] += values[i] * factor;
}

void Rotate(const Chunk& chunk, const Emitter& asset, float dt)
{
    if (asset.particleData.rotationType == ParticleRotationType::None) return;
    if (asset.particleData.rotationType != ParticleRotationType::OverTime)
        return AddScaled(chunk[P::Rotation], chunk[P::RotationSpeed], dt, chunk.count);
    float speeds[ChunkSize];
    TimeEventHelpers::Evaluate(asset.rotationOverTime, chunk.ages, speeds, chunk.count);
    AddScaled(chunk[P::Rotation], speeds, dt, chunk.count);
}

void ApplyAirResistance(const Chunk& chunk, const Emitter& asset, float dt)
{
    const Curve& curve = asset.airResistanceOverTime;
    if (curve.empty()) return;
    const double frames = double(dt / TimeEventHelpers::Fps60DeltaT);
    const auto speedFactor = [frames](float resistance) {
        return float(std::pow(double(1 - std::min(resistance, 1.0f)), frames));
    };
    float factors[ChunkSize];
    if (curve.size() == 1) // calls std::pow(), which costs most, only once
        std::fill_n(factors, chunk.count, speedFactor(curve[0].value));
    else
    {
        TimeEventHelpers::Evaluate(curve, chunk.ages, factors, chunk.count);
        for (size_t i = 0; i < chunk.count; ++i)
            factors[i] = speedFactor(factors[i]);
    }
    for (const P::FloatField axis : {P::VelocityX, P::VelocityY, P::VelocityZ})
    {
        float* __restrict velocity = chunk[axis];
        for (size_t i = 0; i < chunk.count; ++i)
            velocity[i] *= factors[i];
    }
}

void Move(const Chunk& chunk, const Emitter& asset, float dt)
{
    if (!asset.gravityOverTime.empty())
    {
        float gravity[ChunkSize];
        TimeEventHelpers::Evaluate(asset.gravityOverTime, chunk.ages, gravity, chunk.count);
        AddScaled(chunk[P::VelocityY], gravity, -dt, chunk.count);
    }
    ApplyAirResistance(chunk, asset, dt);
    for (int axis = 0; axis < 3; ++axis)
    {
        float* __restrict position = chunk[P::FloatField(P::PositionX + axis)];
        float* __restrict previous = chunk[P::FloatField(P::PreviousX + axis)];
        const float* __restrict velocity = chunk[P::FloatField(P::VelocityX + axis)];
        for (size_t i = 0; i < chunk.count; ++i)
        {
            previous[i] = position[i];
            position[i] += velocity[i] * dt;
        }
    }
}

// Rotates particles around the emitter's centre at their birth, by so many degrees in 1/60 second. In a long frame they
// move further along a straight line, not along the circle.
void Orbit(Particles& particles, float degrees, glm::vec3 axis, float dt)
{
    constexpr float RadiansPerDegree = 0.017453292f;
    const double halfAngle = double(degrees * RadiansPerDegree * 0.5f);
    const glm::quat rotation(float(std::cos(halfAngle)), axis * float(std::sin(halfAngle)));
    const float frames = dt / TimeEventHelpers::Fps60DeltaT;
    for (size_t i = 0; i < particles.Count(); ++i)
    {
        const glm::vec3 centre = particles.Get(P::StartX, i), position = particles.Get(P::PositionX, i);
        const glm::vec3 rotated = centre + rotation * (position - centre);
        particles.Set(P::PositionX, i, position + (rotated - position) * frames);
    }
}
}

void EmitterSteps::Update(EmitterStatus& emitter, const EmitterTransform& transform, uint32_t index) const
{
    Particles& particles = emitter.particles;
    if (!particles.Count()) return;
    const Emitter& asset = *emitter.asset;
    float* remaining = particles[P::Remaining];
    for (size_t i = 0; i < particles.Count(); ++i)
        remaining[i] -= dt;
    AdvanceTextureFrames(emitter, dt, index);
    particles.RemoveDead();

    const bool hasEqualScales = std::ranges::equal(asset.scaleOverTimeX, asset.scaleOverTimeY);
    for (size_t first = 0; first < particles.Count(); first += ChunkSize)
    {
        float ages[ChunkSize];
        const Chunk chunk{particles, first, std::min(ChunkSize, particles.Count() - first), ages};
        const float *lifeTimes = chunk[P::LifeTime], *remainingLives = chunk[P::Remaining];
        for (size_t i = 0; i < chunk.count; ++i)
            ages[i] = (lifeTimes[i] - remainingLives[i]) / lifeTimes[i];
        Rotate(chunk, asset, dt);
        TimeEventHelpers::Evaluate(asset.scaleOverTimeX, ages, chunk[P::ScaleX], chunk.count);
        if (hasEqualScales)
            std::copy_n(chunk[P::ScaleX], chunk.count, chunk[P::ScaleY]);
        else
            TimeEventHelpers::Evaluate(asset.scaleOverTimeY, ages, chunk[P::ScaleY], chunk.count);
        TimeEventHelpers::EvaluateColor(asset.colorOverTime, ages, particles[P::Color] + first, chunk.count);
        Move(chunk, asset, dt);
    }

    const float degrees = TimeEventHelpers::Evaluate(asset.angularVelocityOverTime, emitter.time);
    if (degrees == 0) return;
    constexpr glm::vec3 Up(0, 1, 0);
    Orbit(particles, degrees, asset.particleData.attachFlag ? Up : transform.rotation * Up, dt);
}
}
