#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/ParticleRandom.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

namespace GameMain
{
using P = Particles;

uint32_t EmitterSteps::SeedOf(double unixSeconds, float dt, uint32_t frame)
{
    constexpr uint32_t Odd = 0x9E3779B1; // at a steady frame rate the rest changes only once a second
    return uint32_t(int64_t(unixSeconds + double(dt) * 1000000)) + frame * Odd;
}

void EmitterSteps::Cycle(EmitterStatus& emitter) const
{
    const EmitterData& data = emitter.asset->emitterData;
    if (emitter.remainingDelay > NoTime || !emitter.isPlaying) return;
    // A very short effect is visible even in a long frame.
    emitter.time += data.isLoop ? dt : std::min(dt, data.duration / 2);
    const bool goesOn = data.isLoop && emitter.isEmitting; // it may have been told to end
    if (emitter.time < data.duration && emitter.isEmitting) return;
    if (goesOn) ++emitter.currentLoop;
    if (goesOn && (data.loopCount < 1 || emitter.currentLoop < data.loopCount))
        emitter.time -= data.duration;
    else
    {
        emitter.isEmitting = false;
        emitter.isPlaying = emitter.particles.Count() > 0;
    }
}

// ---- new particles

namespace
{
// The values that all particles created in one frame share.
struct SpawnBatch
{
    SpawnBatch(const EmitterStatus& emitter, const EmitterPlace& place_) : asset(*emitter.asset), place(place_)
    {
        const float t = emitter.time;
        const auto at = [t](const Curve& curve) { return TimeEventHelpers::Evaluate(curve, t); };
        area = at(asset.sizeOverTime);
        origin = TimeEventHelpers::EvaluatePosition(asset.positionOverTime, t) * glm::vec3(-1, 1, 1);
        direction = {at(asset.directionOverTimeX), at(asset.directionOverTimeY), at(asset.directionOverTimeZ)};
        speed = at(asset.velocityOverTime);
        halfWidth = at(asset.sizeOverTimeX);
        halfHeight = at(asset.sizeOverTimeY);
        scaleX = TimeEventHelpers::Evaluate(asset.scaleOverTimeX, 0);
        scaleY = TimeEventHelpers::Evaluate(asset.scaleOverTimeY, 0);
        color = TimeEventHelpers::EvaluateColor(asset.colorOverTime, 0);
        isAttached = asset.particleData.attachFlag;
        if (asset.particleData.billboardType == ParticleBillboardType::Horizontal)
        {
            const glm::vec3 up = place.rotation * glm::vec3(0, 1, 0);
            if (std::sqrt(std::max(1 - up.y * up.y, 0.0f)) >= 0.00001f) heading = std::atan2(-up.x, up.z) * 57.29578f;
        }
    }
    void InitParticle(Particles& all, size_t i, float life, float dt, ParticleRandom& random) const;

private:
    glm::vec3 Offset(ParticleRandom& random) const;
    glm::vec3 Way(glm::vec3 from, glm::vec3 at, ParticleRandom& random) const;

    const Emitter& asset;
    const EmitterPlace& place;
    glm::vec3 origin, direction;
    float area, speed, halfWidth, halfHeight, scaleX, scaleY, heading = 0;
    uint32_t color;
    bool isAttached;
};

glm::vec3 SpawnBatch::Offset(ParticleRandom& random) const
{
    constexpr float Turn = 6.2831853f;
    const EmitterData& data = asset.emitterData;
    const float size = data.emittingSize.w;
    const auto radius = [&] { return area + (data.emitFromEdge ? size : size * random.Float()); };
    switch (data.shape)
    {
    case ParticleEmitterShape::Ellipse:
    {
        const float angle = Turn * random.Float(), r = radius();
        return {r * std::cos(angle), 0, r * std::sin(angle)};
    }
    case ParticleEmitterShape::Square:
    {
        const glm::vec3 extent(data.emittingSize);
        return area + (2.0f * extent * random.Three() - extent) * 0.5f;
    }
    case ParticleEmitterShape::Sphere:
    {
        const float z = 2 * random.Float() - 1, angle = Turn * random.Float(),
                    flat = std::sqrt(std::max(1 - z * z, 0.0f));
        return glm::vec3(flat * std::cos(angle), flat * std::sin(angle), z) * radius();
    }
    default: return glm::vec3(0);
    }
}

glm::vec3 SpawnBatch::Way(glm::vec3 from, glm::vec3 at, ParticleRandom& random) const
{
    const EmitterData& data = asset.emitterData;
    const auto outwards = [&] {
        const float length = glm::length(at - from);
        return length > 0 ? (at - from) / length : glm::vec3(0);
    };
    glm::vec3 way = isAttached ? direction : place.rotation * direction;
    if (data.advancedType == ParticleEmitterAdvancedType::Outer)
        way += data.shape == ParticleEmitterShape::Point ? 2.0f * random.Three() - 1.0f : outwards();
    else if (data.advancedType == ParticleEmitterAdvancedType::Inner)
        way -= outwards();
    const glm::vec3 spread = data.emittingDirection;
    if (glm::dot(spread, spread) > NoTime) way += 2.0f * (2.0f * spread * random.Three() - spread);
    return way;
}

void SpawnBatch::InitParticle(Particles& all, size_t i, float life, float dt, ParticleRandom& random) const
{
    const ParticleData& data = asset.particleData;
    glm::vec3 from = origin, at = origin + Offset(random);
    if (!isAttached)
    {
        from = place.position + place.rotation * from;
        at = place.position + place.rotation * at;
    }
    const glm::vec3 velocity = Way(from, at, random) * speed;
    const float rotation = float(data.rotationRandomMax - data.rotationRandomMin) * random.Float() +
                           float(data.rotationRandomMin) + heading;

    ParticleRotationType turn = data.rotationType;
    if (turn == ParticleRotationType::Random)
        turn = random.Bool() ? ParticleRotationType::Clockwise : ParticleRotationType::CounterClockwise;
    const float turnSpeed = data.rotationSpeed < NoTime                      ? 0
                            : turn == ParticleRotationType::Clockwise        ? data.rotationSpeed
                            : turn == ParticleRotationType::CounterClockwise ? -data.rotationSpeed
                                                                             : 0;

    ParticleTextureAniType frames = data.texAniType;
    uint32_t frame = 0;
    if (data.texAniFrameCount < 2)
        frames = ParticleTextureAniType::None;
    else
    {
        if (frames == ParticleTextureAniType::RandomDirection)
        {
            frames = random.Bool() ? ParticleTextureAniType::Clockwise : ParticleTextureAniType::CounterClockwise;
            if (frames == ParticleTextureAniType::CounterClockwise) frame = data.texAniFrameCount - 1u;
        }
        if (data.texAniRandomFrameStart) frame = random.Below(data.texAniFrameCount);
    }

    all.Set(P::StartX, i, from);
    all.Set(P::PositionX, i, at);
    all.Set(P::PreviousX, i, at - velocity * dt);
    all.Set(P::VelocityX, i, velocity);
    all[P::Rotation][i] = rotation;
    all[P::Turn][i] = turnSpeed;
    all[P::LifeTime][i] = all[P::Remaining][i] = life;
    all[P::HalfSizeX][i] = halfWidth;
    all[P::HalfSizeY][i] = halfHeight;
    all[P::ScaleX][i] = scaleX;
    all[P::ScaleY][i] = scaleY;
    all[P::Color][i] = color;
    all[P::Frame][i] = frame | uint32_t(frames) << 8;
}
}

void EmitterSteps::Spawn(EmitterStatus& emitter, const EmitterPlace& place, uint32_t index) const
{
    if (!emitter.isPlaying || !emitter.isEmitting) return;
    if (emitter.remainingDelay > NoTime)
    {
        emitter.remainingDelay -= dt;
        return;
    }
    const float due = TimeEventHelpers::Evaluate(emitter.asset->rateOverTime, emitter.time) * ParticleShare * dt +
                      emitter.emissionResidue;
    const float whole = std::floor(due);
    emitter.emissionResidue = due - whole;
    const int64_t alive = int64_t(emitter.particles.Count());
    const int64_t count = std::min(int64_t(whole), emitter.asset->emitterData.maxEmissionCount - alive);
    if (count < 1) return;
    const float life = TimeEventHelpers::Evaluate(emitter.asset->lifetimeOverTime, emitter.time);
    if (life < NoTime) return;

    ParticleRandom random(seed, index);
    const SpawnBatch batch(emitter, place);
    emitter.particles.Add(size_t(count));
    for (int64_t i = alive; i < alive + count; ++i)
        batch.InitParticle(emitter.particles, size_t(i), life, dt, random);
}
}
