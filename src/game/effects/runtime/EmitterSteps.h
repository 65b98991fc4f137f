#pragma once
#include "effects/EffectAsset.h"
#include "effects/runtime/Particles.h"
#include <glm/gtc/quaternion.hpp>
#include <optional>

namespace GameMain
{
// Times below this count as 0.
inline constexpr float NoTime = 1.1920929e-7f;

inline float ParticleShare = 1; // share of an effect's particles that is created, by the graphics quality

// The state of one emitter of a running effect. All copies share the asset with its curves.
struct EmitterStatus
{
    const Emitter* asset = nullptr;
    ParticleEffectStopAction stopAction = ParticleEffectStopAction::Keep;
    bool isPlaying = true; // it emits, or has living particles
    bool isEmitting = true;
    float time = 0; // its own time; restarts with each loop
    int32_t currentLoop = 0;
    float emissionResidue = 0; // fraction of a particle that remains for the next frame
    float remainingDelay = 0;
    std::optional<float> stretch{}; // length of stretched particles; null = by their speed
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

struct EmitterPlace
{
    glm::vec3 position{0};
    glm::quat rotation{1, 0, 0, 0};
};

// The steps of an emitter in a frame, in this order. Emitters are independent, so each may run on another core.
struct EmitterSteps
{
    float dt = 0;      // seconds
    uint32_t seed = 0; // different in each frame

    void Cycle(EmitterStatus& emitter) const; // advances time and loops
    // Moves and ages the particles.
    void Update(EmitterStatus& emitter, const EmitterPlace& place, uint32_t index) const;
    // Creates the particles that are due.
    void Spawn(EmitterStatus& emitter, const EmitterPlace& place, uint32_t index) const;
    void Run(EmitterStatus& emitter, const EmitterPlace& place, uint32_t index) const
    {
        Cycle(emitter);
        Update(emitter, place, index);
        Spawn(emitter, place, index);
    }
    static uint32_t SeedOf(double unixSeconds, float dt, uint32_t frame);
};
}
