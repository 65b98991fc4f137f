#pragma once
#include "effects/EffectAsset.h"
#include "effects/runtime/Particles.h"
#include <glm/gtc/quaternion.hpp>
#include <optional>

namespace GameMain
{
// Times below this count as over.
inline constexpr float NoTime = 1.1920929e-7f;

inline float ParticleShare = 1; // how many of an effect's particles there are, as the quality of the picture says

// One emitter of a living effect. Its curves are those of the asset, which all copies share.
struct EmitterStatus
{
    const Emitter* asset = nullptr;
    ParticleEffectStopAction stopAction = ParticleEffectStopAction::Keep;
    bool isPlaying = true; // it emits, or something of it still lives
    bool isEmitting = true;
    float time = 0; // of its own, begins anew with each loop
    int32_t currentLoop = 0;
    float emissionResidue = 0; // the part of a particle that wasn't due yet
    float remainingDelay = 0;
    std::optional<float> stretch{}; // how long stretched particles are; none: by their speed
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

// What an emitter does in a frame, in this order. Emitters know nothing of each other, so each may run on another core.
struct EmitterSteps
{
    float dt = 0;      // seconds
    uint32_t seed = 0; // another one in each frame

    void Cycle(EmitterStatus& emitter) const;                                             // its clock and loops
    void Update(EmitterStatus& emitter, const EmitterPlace& place, uint32_t index) const; // what lives moves and ages
    void Spawn(EmitterStatus& emitter, const EmitterPlace& place, uint32_t index) const;  // what is due is born
    void Run(EmitterStatus& emitter, const EmitterPlace& place, uint32_t index) const
    {
        Cycle(emitter);
        Update(emitter, place, index);
        Spawn(emitter, place, index);
    }
    static uint32_t SeedOf(double unixSeconds, float dt, uint32_t frame);
};
}
