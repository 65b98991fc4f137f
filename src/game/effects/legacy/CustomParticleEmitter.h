// Only for particles in templates. EffectManager plays all other effects: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "effects/legacy/EffectExtensions.h"
#include "effects/legacy/ParticleSystem.h"
#include "effects/legacy/PlayableEffects.h"
#include <random>

namespace VuriZaz::Effect
{
// Controls the particles of its object's ParticleSystem: where they are created, where they fly and what slows them.
// The system's effect defines everything else, such as their number, lifetime and colour. Curves "over time" run over
// one loop of that effect, from 0 to 1, or over a particle's life for gravity and air resistance. Those of positions
// and directions are in seconds.
class CustomParticleEmitter final : public PlayableEffect
{
public:
    void Created() override;
    void Play() override;
    void Pause() override;
    void Stop() override; // living particles go on to their end
    void OnUpdate() override;

    static void Fields(auto& self, auto&& field)
    {
        field("LoopCount", self._loopCount);
        field("EmittingSize", self._emittingSize);
        field("EmittingRadius", self._emittingRadius);
        field("Shape", self._emitterType);
        field("AdvancedType", self._emitterAdvancedType);
        field("EmitFromEdge", self._isEmitFromEdge);
        field("SizeOverTime", self._emitterSizeOverTime);
        field("VelocityOverTime", self._emittingVelocityOverTime);
        field("Position", self._timeEventPosition);
        field("Direction", self._timeEventDirection);
        field("Spread", self._emittingDirection);
        field("LengthScaleOverTime", self._lengthScaleOverTime);
        field("AirResistance", self._airResistanceOverTime);
        field("Gravity", self._gravityOverTime);
    }

private:
    void ApplyForces(GameMain::EmitterStatus& emitter, float dt) const; // gravity and air resistance
    void InitParticle(GameMain::EmitterStatus& emitter, size_t i, float dt);
    glm::vec3 RandomOffset(float size);
    glm::vec3 StartDirection(glm::vec3 offset);
    float RandomWithin(float limit) { return limit * (2 * RandomFraction() - 1); } // from -limit to limit
    glm::vec3 RandomWithin(glm::vec3 limits)
    {
        return glm::vec3(RandomWithin(limits.x), RandomWithin(limits.y), RandomWithin(limits.z));
    }
    float RandomFraction() { return std::uniform_real_distribution(0.0f, 1.0f)(_random); }

    int32_t _loopCount = 0; // below 1 = endless
    glm::vec3 _emittingSize{0};
    float _emittingRadius = 0;
    GameMain::ParticleEmitterShape _emitterType = GameMain::ParticleEmitterShape::Point;
    GameMain::ParticleEmitterAdvancedType _emitterAdvancedType = GameMain::ParticleEmitterAdvancedType::Free;
    bool _isEmitFromEdge = false;
    MinMaxCurve _emitterSizeOverTime, _emittingVelocityOverTime;
    GameMain::PositionCurve _timeEventPosition, _timeEventDirection;
    glm::vec3 _emittingDirection{0}; // how far start directions scatter
    MinMaxCurve _lengthScaleOverTime;
    // Over a particle's life; the resistance is the share of the speed lost per frame.
    MinMaxCurve _airResistanceOverTime, _gravityOverTime;

    int32_t _remainingLoops = 0;
    float _lastFramePlaybackPosition = 0; // seconds; the effect's time in the last frame
    Ref<GameMain::ParticleSystem> _particleSystem;
    SampledMinMaxCurve _airResistanceOverTimeSampled, _lengthScaleTimeSampled, _gravityTimeSampled;
    std::minstd_rand _random;
};
}
