#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/ParticleRandom.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

// The time of an emitter, and the creation of its particles. ParticleUpdate.cpp moves them.
namespace GameMain
{
using P = Particles;

uint32_t EmitterSteps::SeedOf(double unixSeconds, float dt, uint32_t frame)
{
    constexpr uint32_t OddFactor = 0x9E3779B1; // at a steady frame rate, the first term changes only once a second
    return uint32_t(int64_t(unixSeconds + double(dt) * 1000000)) + frame * OddFactor;
}

void EmitterSteps::AdvanceTime(EmitterStatus& emitter) const
{
    const EmitterData& data = emitter.asset->emitterData;
    if (emitter.remainingDelay > TimeEpsilon || !emitter.isPlaying) return;
    // Without a loop, even a long frame doesn't end a short effect before it was visible.
    emitter.time += data.isLoop ? dt : std::min(dt, data.duration / 2);
    if (emitter.time < data.duration && emitter.isEmitting) return;

    const bool endsLoop = data.isLoop && emitter.isEmitting; // isEmitting is false once the effect was told to end
    if (endsLoop) ++emitter.currentLoop;
    const bool hasNextLoop = endsLoop && (data.loopCount < 1 || emitter.currentLoop < data.loopCount);
    if (hasNextLoop)
    {
        emitter.time -= data.duration;
        return;
    }
    emitter.isEmitting = false;
    emitter.isPlaying = emitter.particles.Count() > 0;
}

// ---- new particles

namespace
{
constexpr float FullCircle = 6.2831853f, DegreesPerRadian = 57.29578f;

// The values that all particles created in one frame share.
class SpawnBatch
{
public:
    SpawnBatch(const EmitterStatus& emitter, const EmitterTransform& transform);
    void InitParticle(Particles& particles, size_t i, float lifeTime, float dt, ParticleRandom& random) const;

private:
    glm::vec3 RandomOffset(ParticleRandom& random) const;
    glm::vec3 StartDirection(glm::vec3 centre, glm::vec3 position, ParticleRandom& random) const;
    float RotationSpeed(ParticleRandom& random) const;
    uint32_t StartFrame(ParticleRandom& random) const;

    const Emitter& _asset;
    const EmitterTransform& _transform;
    glm::vec3 _centre, _direction; // relative to the effect
    float _areaSize, _speed, _halfWidth, _halfHeight, _scaleX, _scaleY;
    float _heading = 0; // degrees; particles that lie on the ground turn to where the effect tilts; 0 = upright
    uint32_t _color;
    bool _isAttached;
};

SpawnBatch::SpawnBatch(const EmitterStatus& emitter, const EmitterTransform& transform)
    : _asset(*emitter.asset), _transform(transform)
{
    const auto atCurrentTime = [&](const Curve& curve) { return TimeEventHelpers::Evaluate(curve, emitter.time); };
    // The format defines that x has the opposite sign here, but not in the paths of mesh elements.
    _centre = TimeEventHelpers::EvaluatePosition(_asset.positionOverTime, emitter.time) * glm::vec3(-1, 1, 1);
    _direction = {atCurrentTime(_asset.directionOverTimeX), atCurrentTime(_asset.directionOverTimeY),
                  atCurrentTime(_asset.directionOverTimeZ)};
    _areaSize = atCurrentTime(_asset.sizeOverTime);
    _speed = atCurrentTime(_asset.velocityOverTime);
    _halfWidth = atCurrentTime(_asset.sizeOverTimeX);
    _halfHeight = atCurrentTime(_asset.sizeOverTimeY);
    _scaleX = TimeEventHelpers::Evaluate(_asset.scaleOverTimeX, 0); // over the particle's life, which begins now
    _scaleY = TimeEventHelpers::Evaluate(_asset.scaleOverTimeY, 0);
    _color = TimeEventHelpers::EvaluateColor(_asset.colorOverTime, 0);
    _isAttached = _asset.particleData.attachFlag;
    if (_asset.particleData.billboardType == ParticleBillboardType::Horizontal)
    {
        const glm::vec3 up = transform.rotation * glm::vec3(0, 1, 0);
        const bool isTilted = std::sqrt(std::max(1 - up.y * up.y, 0.0f)) >= 0.00001f;
        if (isTilted) _heading = std::atan2(-up.x, up.z) * DegreesPerRadian;
    }
}

// Returns a random position within the emitter's shape, relative to its centre.
glm::vec3 SpawnBatch::RandomOffset(ParticleRandom& random) const
{
    const EmitterData& data = _asset.emitterData;
    const float maxRadius = data.emittingSize.w;
    const auto radius = [&] { return _areaSize + (data.emitFromEdge ? maxRadius : maxRadius * random.Float()); };
    switch (data.shape)
    {
    case ParticleEmitterShape::Ellipse:
    {
        const float angle = FullCircle * random.Float(), r = radius();
        return {r * std::cos(angle), 0, r * std::sin(angle)};
    }
    case ParticleEmitterShape::Square:
    {
        const glm::vec3 size(data.emittingSize);
        // The format defines that _areaSize shifts a square along all axes, instead of enlarging it.
        return _areaSize + (2.0f * size * random.Vector() - size) * 0.5f;
    }
    case ParticleEmitterShape::Sphere:
    {
        const float z = 2 * random.Float() - 1, angle = FullCircle * random.Float();
        const float radiusAtZ = std::sqrt(std::max(1 - z * z, 0.0f));
        return glm::vec3(radiusAtZ * std::cos(angle), radiusAtZ * std::sin(angle), z) * radius();
    }
    default: return glm::vec3(0);
    }
}

glm::vec3 SpawnBatch::StartDirection(glm::vec3 centre, glm::vec3 position, ParticleRandom& random) const
{
    const EmitterData& data = _asset.emitterData;
    const auto outwards = [&] {
        const float length = glm::length(position - centre);
        return length > 0 ? (position - centre) / length : glm::vec3(0);
    };
    glm::vec3 direction = _isAttached ? _direction : _transform.rotation * _direction;
    if (data.advancedType == ParticleEmitterAdvancedType::Outer)
        direction += data.shape == ParticleEmitterShape::Point ? 2.0f * random.Vector() - 1.0f : outwards();
    else if (data.advancedType == ParticleEmitterAdvancedType::Inner)
        direction -= outwards();
    const glm::vec3 spread = data.emittingDirection;
    const bool isSpread = glm::dot(spread, spread) > TimeEpsilon;
    // The format defines that directions scatter by up to twice the spread.
    if (isSpread) direction += 2.0f * (2.0f * spread * random.Vector() - spread);
    return direction;
}

float SpawnBatch::RotationSpeed(ParticleRandom& random) const
{
    const ParticleData& data = _asset.particleData;
    ParticleRotationType type = data.rotationType;
    if (type == ParticleRotationType::Random)
        type = random.Bool() ? ParticleRotationType::Clockwise : ParticleRotationType::CounterClockwise;
    if (data.rotationSpeed < TimeEpsilon) return 0;
    if (type == ParticleRotationType::Clockwise) return data.rotationSpeed;
    return type == ParticleRotationType::CounterClockwise ? -data.rotationSpeed : 0;
}

uint32_t SpawnBatch::StartFrame(ParticleRandom& random) const // a value of Particles::Frame
{
    const ParticleData& data = _asset.particleData;
    if (data.texAniFrameCount < 2) return uint32_t(ParticleTextureAniType::None) << 8;
    ParticleTextureAniType type = data.texAniType;
    uint32_t frame = 0;
    if (type == ParticleTextureAniType::RandomDirection)
    {
        type = random.Bool() ? ParticleTextureAniType::Clockwise : ParticleTextureAniType::CounterClockwise;
        if (type == ParticleTextureAniType::CounterClockwise) frame = data.texAniFrameCount - 1u;
    }
    if (data.texAniRandomFrameStart) frame = random.Below(data.texAniFrameCount);
    return frame | uint32_t(type) << 8;
}

// The order of the random numbers matters: with the same seed, an effect always looks the same.
void SpawnBatch::InitParticle(Particles& particles, size_t i, float lifeTime, float dt, ParticleRandom& random) const
{
    const ParticleData& data = _asset.particleData;
    glm::vec3 centre = _centre, position = _centre + RandomOffset(random);
    if (!_isAttached)
    {
        centre = _transform.position + _transform.rotation * centre;
        position = _transform.position + _transform.rotation * position;
    }
    const glm::vec3 velocity = StartDirection(centre, position, random) * _speed;
    const float randomRotation =
        float(data.rotationRandomMax - data.rotationRandomMin) * random.Float() + float(data.rotationRandomMin);
    const float rotationSpeed = RotationSpeed(random);
    const uint32_t frame = StartFrame(random);

    particles.Set(P::StartX, i, centre);
    particles.Set(P::PositionX, i, position);
    particles.Set(P::PreviousX, i, position - velocity * dt);
    particles.Set(P::VelocityX, i, velocity);
    particles[P::Rotation][i] = randomRotation + _heading;
    particles[P::RotationSpeed][i] = rotationSpeed;
    particles[P::LifeTime][i] = particles[P::Remaining][i] = lifeTime;
    particles[P::HalfSizeX][i] = _halfWidth;
    particles[P::HalfSizeY][i] = _halfHeight;
    particles[P::ScaleX][i] = _scaleX;
    particles[P::ScaleY][i] = _scaleY;
    particles[P::Color][i] = _color;
    particles[P::Frame][i] = frame;
}
}

void EmitterSteps::Spawn(EmitterStatus& emitter, const EmitterTransform& transform, uint32_t index) const
{
    if (!emitter.isPlaying || !emitter.isEmitting) return;
    if (emitter.remainingDelay > TimeEpsilon)
    {
        emitter.remainingDelay -= dt;
        return;
    }
    const float rate = TimeEventHelpers::Evaluate(emitter.asset->rateOverTime, emitter.time) * ParticleShare;
    const float due = rate * dt + emitter.emissionResidue;
    const float whole = std::floor(due);
    emitter.emissionResidue = due - whole;

    const int64_t living = int64_t(emitter.particles.Count());
    const int64_t count = std::min(int64_t(whole), emitter.asset->emitterData.maxEmissionCount - living);
    const float lifeTime = TimeEventHelpers::Evaluate(emitter.asset->lifetimeOverTime, emitter.time);
    if (count < 1 || lifeTime < TimeEpsilon) return;

    ParticleRandom random(seed, index);
    const SpawnBatch batch(emitter, transform);
    emitter.particles.Add(size_t(count));
    for (int64_t i = living; i < living + count; ++i)
        batch.InitParticle(emitter.particles, size_t(i), lifeTime, dt, random);
}
}
