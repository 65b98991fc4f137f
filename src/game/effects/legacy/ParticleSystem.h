// Only for particles in templates. EffectManager plays all other effects: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "effects/EffectAsset.h"
#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/ParticleEntity.h"
#include "runtime/Object.h"
#include <functional>

namespace GameMain
{
// Plays an effect at its object while that is shown. Base class of the effects in templates and scenes.
class PlacedEffect : public Component
{
public:
    static constexpr int Order = 1100; // after everything that moves its object

    void Play(); // from the start, or continues after a pause
    void Pause();
    void Stop();            // its particles vanish
    void AdvanceOneFrame(); // by 1/60 s; only while it is paused
    bool IsPaused() const { return _isPaused; }
    bool IsAlive() const;

    void Activated() override { Play(); }
    void LateUpdate(float) override;
    void Deactivated() override { Stop(); }
    static void Fields(auto& self, auto&& field) { field("Effect", self._asset); }
    static void Operations(auto&& operation)
    {
        operation("Play", &PlacedEffect::Play);
        operation("Pause", &PlacedEffect::Pause);
        operation("Stop", &PlacedEffect::Stop);
    }

protected:
    void UpdateTransform() const;
    virtual bool IsSteppedByOwner() const { return false; } // false = the particle runtime does so in each frame
    ParticleEntity _entity;

private:
    Asset<EffectAsset> _asset;
    bool _isPaused = false;
};

// A part of a template. A template has any number of particle systems, or one visual effect on its root.
//
// Playing, pausing and stopping a system also affects those below it.
//
// Another component can control the particles with a callback. The system then steps in `Update`, so that new particles
// can be changed before they are drawn.
class ParticleSystem final : public PlacedEffect
{
public:
    using StepCallback = std::function<void(EmitterStatus&, float dt)>;

    void Play() { ForEachSystem(&PlacedEffect::Play); }
    void Pause() { ForEachSystem(&PlacedEffect::Pause); }
    void Stop() { ForEachSystem(&PlacedEffect::Stop); }
    void StopEmitting(); // living particles go on to their end
    bool IsAlive() const;

    void Update(float dt) override;
    void SetStepCallback(StepCallback callback); // called after each of its steps, for each emitter of its effect
    EmitterStatus* Emitter(size_t i = 0) const;  // time and particles; null beyond the last one, or while it is stopped
    static void Operations(auto&& operation)
    {
        operation("Play", &ParticleSystem::Play);
        operation("Pause", &ParticleSystem::Pause);
        operation("Stop", &ParticleSystem::Stop);
    }

private:
    // Includes this one.
    std::vector<Ref<ParticleSystem>> SystemsBelow() const { return Host()->AllInChildren<ParticleSystem>(); }
    void ForEachSystem(void (PlacedEffect::*call)())
    {
        for (const Ref<ParticleSystem>& system : SystemsBelow())
            ((*system).*call)();
    }
    bool IsSteppedByOwner() const override { return bool(_stepCallback); }
    StepCallback _stepCallback;
};

class VisualEffect final : public PlacedEffect
{
public:
    bool HasAnySystemAwake() const { return IsAlive(); }
};

// An effect of a scene, such as fire, light or mist.
class ParticleEffectMono final : public PlacedEffect
{
};
}
