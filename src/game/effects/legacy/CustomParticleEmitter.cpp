#include "effects/legacy/CustomParticleEmitter.h"
#include "core/MathExtensions.h"
#include "effects/runtime/TimeEventHelpers.h"
#include "runtime/Jobs.h"
#include <glm/geometric.hpp>

namespace VuriZaz::Effect
{
using namespace GameMain;
using P = Particles;

void CustomParticleEmitter::Created()
{
    _remainingLoops = _loopCount;
    constexpr int32_t Samples = 64;
    _airResistanceOverTimeSampled = {_airResistanceOverTime, Samples};
    _lengthScaleTimeSampled = {_lengthScaleOverTime, Samples};
    _gravityTimeSampled = {_gravityOverTime, Samples};
    _particleSystem = Host()->Get<ParticleSystem>();
    if (!_particleSystem) return;
    _particleSystem->SetStepCallback([self = Ref(*this)](EmitterStatus& emitter, float dt) {
        if (!self || !(dt > 0)) return;
        self->ApplyForces(emitter, dt);
        const P& particles = emitter.particles;
        for (size_t i = particles.Count(); i-- > 0;) // the new ones come last
        {
            const bool isNew = particles[P::Remaining][i] == particles[P::LifeTime][i];
            if (!isNew) break;
            self->InitParticle(emitter, i, dt);
        }
    });
}

void CustomParticleEmitter::Play()
{
    _lastFramePlaybackPosition = 0;
    _remainingLoops = _loopCount;
    if (_particleSystem) _particleSystem->Play();
}

void CustomParticleEmitter::Pause()
{
    if (_particleSystem) _particleSystem->Pause();
}

void CustomParticleEmitter::Stop()
{
    if (_particleSystem) _particleSystem->StopEmitting();
}

void CustomParticleEmitter::OnUpdate()
{
    EmitterStatus* emitter = _particleSystem ? _particleSystem->Emitter() : nullptr;
    if (!emitter) return;
    const EmitterData& data = emitter->asset->emitterData;
    const bool isNewLoop = data.isLoop && emitter->time < _lastFramePlaybackPosition;
    if (data.isLoop) _lastFramePlaybackPosition = emitter->time;
    if (isNewLoop && _remainingLoops > 0)
    {
        --_remainingLoops;
        if (_remainingLoops == 0) return Stop();
    }
    for (size_t i = 0; (emitter = _particleSystem->Emitter(i)); ++i)
        if (emitter->asset->particleData.stretchFlag)
            emitter->stretch = _lengthScaleTimeSampled.Evaluate(emitter->time, emitter->asset->emitterData.duration);
}

void CustomParticleEmitter::ApplyForces(EmitterStatus& emitter, float dt) const
{
    constexpr size_t ParticlesPerTask = 512;
    constexpr float MaxAge = 100; // percent of the lifetime
    // The format has hundredths of a unit only for particles in the world, not for those attached to the effect.
    const float gravityFactor = emitter.asset->particleData.attachFlag ? dt : dt * EffectConsts::ScaleFactor;
    P& particles = emitter.particles;
    const auto updateRange = [this, &particles, gravityFactor](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
        {
            const float age = (1 - particles[P::Remaining][i] / particles[P::LifeTime][i]) * MaxAge;
            glm::vec3 velocity = particles.Get(P::VelocityX, i);
            velocity.y -= gravityFactor * _gravityTimeSampled.Evaluate(age, MaxAge);
            velocity *= 1 - _airResistanceOverTimeSampled.Evaluate(age, MaxAge);
            particles.Set(P::VelocityX, i, velocity);
        }
    };
    Jobs::Complete(Jobs::For(particles.Count(), ParticlesPerTask, updateRange));
}

// Returns a random position within the emitter's shape.
glm::vec3 CustomParticleEmitter::RandomOffset(float size)
{
    switch (_emitterType)
    {
    case ParticleEmitterShape::Ellipse:
    case ParticleEmitterShape::Sphere:
    {
        const float height = _emitterType == ParticleEmitterShape::Sphere ? 1 : 0;
        const glm::vec3 direction = NormalizedOrZero(RandomWithin(glm::vec3(1, height, 1)));
        return direction * (size + _emittingRadius * (_isEmitFromEdge ? 1 : RandomFraction()));
    }
    case ParticleEmitterShape::Square: return size + RandomWithin(_emittingSize * 0.5f); // shifted, not enlarged
    default: return glm::vec3(0);
    }
}

glm::vec3 CustomParticleEmitter::StartDirection(glm::vec3 offset)
{
    constexpr float Speed = 100; // multiplied with the velocity over time
    switch (_emitterAdvancedType)
    {
    case ParticleEmitterAdvancedType::Outer:
        return _emitterType == ParticleEmitterShape::Point ? RandomWithin(glm::vec3(Speed))
                                                           : NormalizedOrZero(offset) * Speed;
    case ParticleEmitterAdvancedType::Inner: return NormalizedOrZero(offset) * -Speed;
    default: return glm::vec3(0);
    }
}

void CustomParticleEmitter::InitParticle(EmitterStatus& emitter, size_t i, float dt)
{
    constexpr float SpreadSpeed = 500; // defined by the format of these effects
    const float time = emitter.time, duration = emitter.asset->emitterData.duration;
    const float size = EffectExtensions::EvaluateMinMaxCurve(_emitterSizeOverTime, time, duration, RandomFraction());
    const glm::vec3 offset = RandomOffset(size);
    glm::vec3 position = TimeEventHelpers::EvaluatePosition(_timeEventPosition, time) + offset;
    glm::vec3 velocity = StartDirection(offset) + EffectExtensions::GetBlendValue(_timeEventDirection, time) +
                         RandomWithin(_emittingDirection) * SpreadSpeed;
    velocity *= EffectExtensions::EvaluateMinMaxCurve(_emittingVelocityOverTime, time, duration, RandomFraction());
    if (!emitter.asset->particleData.attachFlag)
    {
        position = Host()->PointToWorld(position);
        velocity = Host()->DirectionToWorld(velocity);
    }
    emitter.particles.Set(P::PositionX, i, position);
    emitter.particles.Set(P::PreviousX, i, position - velocity * dt);
    emitter.particles.Set(P::VelocityX, i, velocity);
}
}
