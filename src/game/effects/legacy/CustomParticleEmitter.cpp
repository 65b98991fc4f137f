#include "effects/legacy/CustomParticleEmitter.h"
#include "effects/runtime/TimeEventHelpers.h"
#include "runtime/Jobs.h"
#include <glm/geometric.hpp>

namespace VuriZaz::Effect
{
using namespace GameMain;
using P = Particles;

namespace
{
glm::vec3 Unit(glm::vec3 way)
{
    const float length = glm::length(way);
    return length < 0.00001f ? glm::vec3(0) : way / length;
}
}

void CustomParticleEmitter::Created()
{
    _loops = _loopCount;
    constexpr int32_t Samples = 64;
    _airResistanceOverTimeSampled = {_airResistanceOverTime, Samples};
    _lengthScaleTimeSampled = {_lengthScaleOverTime, Samples};
    _gravityTimeSampled = {_gravityOverTime, Samples};
    _particleSystem = Host()->Get<ParticleSystem>();
    if (!_particleSystem) return;
    _particleSystem->Steer([self = Ref(*this)](EmitterStatus& emitter, float dt) {
        if (!self || !(dt > 0)) return;
        P& all = emitter.particles;
        self->Drag(emitter, dt);
        for (size_t i = all.Count(); i-- > 0 && all[P::Remaining][i] == all[P::LifeTime][i];)
            self->InitParticle(emitter, i, dt); // the youngest come last
    });
}

void CustomParticleEmitter::Play()
{
    _lastFramePlaybackPosition = 0;
    _loops = _loopCount;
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
    const bool isNewRound = data.isLoop && emitter->time < std::exchange(_lastFramePlaybackPosition, emitter->time);
    if (isNewRound && _loops > 0 && --_loops == 0) return Stop();
    for (size_t i = 0; (emitter = _particleSystem->Emitter(i)); ++i)
        if (emitter->asset->particleData.stretchFlag)
            emitter->stretch = _lengthScaleTimeSampled.Evaluate(emitter->time, emitter->asset->emitterData.duration);
}

void CustomParticleEmitter::Drag(EmitterStatus& emitter, float dt) const
{
    constexpr size_t Piece = 512; // particles
    const float fall = emitter.asset->particleData.attachFlag ? dt : dt * EffectConsts::ScaleFactor;
    P& all = emitter.particles;
    Jobs::Complete(Jobs::For(all.Count(), Piece, [this, &all, fall](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
        {
            const float age = (1 - all[P::Remaining][i] / all[P::LifeTime][i]) * 100;
            glm::vec3 velocity = all.Get(P::VelocityX, i);
            velocity.y -= fall * _gravityTimeSampled.Evaluate(age, 100);
            all.Set(P::VelocityX, i, velocity * (1 - _airResistanceOverTimeSampled.Evaluate(age, 100)));
        }
    }));
}

glm::vec3 CustomParticleEmitter::Offset(float size)
{
    switch (_emitterType)
    {
    case ParticleEmitterShape::Ellipse:
    case ParticleEmitterShape::Sphere:
    {
        const glm::vec3 way = Unit(Within(glm::vec3(1, _emitterType == ParticleEmitterShape::Sphere ? 1 : 0, 1)));
        return way * (size + _emittingRadius * (_isEmitFromEdge ? 1 : Share()));
    }
    case ParticleEmitterShape::Square: return size + Within(_emittingSize * 0.5f);
    default: return glm::vec3(0);
    }
}

glm::vec3 CustomParticleEmitter::Way(glm::vec3 offset)
{
    constexpr float Speed = 100;
    switch (_emitterAdvancedType)
    {
    case ParticleEmitterAdvancedType::Outer:
        return _emitterType == ParticleEmitterShape::Point ? Within(glm::vec3(Speed)) : Unit(offset) * Speed;
    case ParticleEmitterAdvancedType::Inner: return Unit(offset) * -Speed;
    default: return glm::vec3(0);
    }
}

void CustomParticleEmitter::InitParticle(EmitterStatus& emitter, size_t i, float dt)
{
    constexpr float Spread = 500;
    const float time = emitter.time, duration = emitter.asset->emitterData.duration;
    const glm::vec3 offset =
        Offset(EffectExtensions::EvaluateMinMaxCurve(_emitterSizeOverTime, time, duration, Share()));
    glm::vec3 position = TimeEventHelpers::EvaluatePosition(_timeEventPosition, time) + offset;
    glm::vec3 velocity =
        Way(offset) + EffectExtensions::GetBlendValue(_timeEventDirection, time) + Within(_emittingDirection) * Spread;
    velocity *= EffectExtensions::EvaluateMinMaxCurve(_emittingVelocityOverTime, time, duration, Share());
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
