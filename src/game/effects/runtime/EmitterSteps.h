#pragma once
#include "effects/EffectAsset.h"
#include "effects/runtime/Particles.h"
#include <glm/gtc/quaternion.hpp>
#include <optional>

namespace GameMain
{
inline constexpr float TimeEpsilon = 1.1920929e-7f; // shorter times count as 0

inline float ParticleShare = 1; // lower graphics qualities create only this share of an effect's particles

// The state of one emitter of a running effect. All copies share the asset with its curves.
struct EmitterStatus
{
    const Emitter* asset = nullptr;
    ParticleEffectStopAction stopAction = ParticleEffectStopAction::Keep;
    bool isPlaying = true; // it emits, or has living particles
    bool isEmitting = true;
    float time = 0; // seconds since the start of the current loop
    int32_t currentLoop = 0;
    float emissionResidue = 0;      // fraction of a particle that remains for the next frame
    float remainingDelay = 0;       // seconds until it starts
    std::optional<float> stretch{}; // length of stretched particles; none = it depends on their speed
    Particles particles{};

    void Restart()
    {
        isPlaying = isEmitting = true;
        time = emissionResidue = 0;
        currentLoop = 0;
        remainingDelay = asset->emitterData.startTime;
        particles.Clear();
    }
};

struct EmitterTransform // of the effect in the world
{
    glm::vec3 position{0};
    glm::quat rotation{1, 0, 0, 0};
};

// The steps of an emitter in a frame, in this order. Emitters are independent, so each may run on another thread.
struct EmitterSteps
{
    float dt = 0;      // seconds
    uint32_t seed = 0; // different in each frame

    void AdvanceTime(EmitterStatus& emitter) const;
    // Moves the particles, and removes those whose life is over. `index` makes random numbers differ between emitters.
    void Update(EmitterStatus& emitter, const EmitterTransform& transform, uint32_t index) const;
    // Creates the particles that are due.
    void Spawn(EmitterStatus& emitter, const EmitterTransform& transform, uint32_t index) const;
    void Run(EmitterStatus& emitter, const EmitterTransform& transform, uint32_t index) const
    {
        AdvanceTime(emitter);
        Update(emitter, transform, index);
        Spawn(emitter, transform, index);
    }
    static uint32_t SeedOf(double unixSeconds, float dt, uint32_t frame);
};
}
