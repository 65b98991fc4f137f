// Only for particles in templates. EffectManager plays all other effects: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "effects/legacy/EffectExtensions.h"
#include "effects/legacy/ParticleSystem.h"
#include "effects/legacy/PlayableEffects.h"
#include <random>

namespace VuriZaz::Effect
{
// Sets where the particles of its object's ParticleSystem are created, their initial direction and what slows them. The
// system's effect defines everything else: number, lifetime and look. Curves "over time" run over one loop of that
// effect, 0 to 1, those of positions and directions in seconds.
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
    void Drag(GameMain::EmitterStatus& emitter, float dt) const;
    void InitParticle(GameMain::EmitterStatus& emitter, size_t i, float dt);
    glm::vec3 Offset(float size);
    glm::vec3 Way(glm::vec3 offset);
    float Within(float limit) { return limit * (2 * Share() - 1); }
    glm::vec3 Within(glm::vec3 limits) { return glm::vec3(Within(limits.x), Within(limits.y), Within(limits.z)); }
    float Share() { return std::uniform_real_distribution(0.0f, 1.0f)(_random); }

    int32_t _loopCount = 0; // below 1: endless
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

    int32_t _loops = 0; // left
    float _lastFramePlaybackPosition = 0;
    Ref<GameMain::ParticleSystem> _particleSystem;
    SampledMinMaxCurve _airResistanceOverTimeSampled, _lengthScaleTimeSampled, _gravityTimeSampled;
    std::minstd_rand _random;
};
}
