// Only for particles in templates. EffectManager plays all other effects: see "Which implementation to use" in docs/architecture.md.
#pragma once
#include "effects/EffectAsset.h"
#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/ParticleEntity.h"
#include "runtime/Object.h"
#include <functional>

namespace GameMain
{
// An effect that goes with an object while it is shown. What stands in templates and scenes derives from it.
class PlacedEffect : public Component
{
public:
    static constexpr int Order = 1100; // behind whatever moves its object

    void Play(); // from the start, or on from where it was paused
    void Pause();
    void Stop();            // what it shows vanishes
    void AdvanceOneFrame(); // while it is paused; 1/60 s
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
    void Place() const;
    virtual bool StepsItself() const { return false; } // or the frame does it
    ParticleEntity _entity;

private:
    Asset<EffectAsset> _asset;
    bool _isPaused = false;
};

// The parts of a template: any number of particle systems on it and below it, or one visual effect on its root.
//
// Who plays, pauses or stops one means those below it, too.
//
// Another component can steer a particle system. It then moves in `Update`, and what was born can be changed before it is seen.
class ParticleSystem final : public PlacedEffect
{
public:
    using Steering = std::function<void(EmitterStatus&, float dt)>;

    void Play() { Each(&PlacedEffect::Play); }
    void Pause() { Each(&PlacedEffect::Pause); }
    void Stop() { Each(&PlacedEffect::Stop); }
    void StopEmitting(); // what lives goes on to its end
    bool IsAlive() const;

    void Update(float dt) override;
    void Steer(Steering steering);              // called behind each of its steps, for each emitter of its effect
    EmitterStatus* Emitter(size_t i = 0) const; // clock and particles; none beyond the last one, or while it is stopped
    static void Operations(auto&& operation)
    {
        operation("Play", &ParticleSystem::Play);
        operation("Pause", &ParticleSystem::Pause);
        operation("Stop", &ParticleSystem::Stop);
    }

private:
    std::vector<Ref<ParticleSystem>> All() const { return Host()->AllInChildren<ParticleSystem>(); }
    void Each(void (PlacedEffect::*call)())
    {
        for (const Ref<ParticleSystem>& one : All()) ((*one).*call)();
    }
    bool StepsItself() const override { return bool(_steering); }
    Steering _steering;
};
class VisualEffect final : public PlacedEffect
{
public:
    bool HasAnySystemAwake() const { return IsAlive(); }
};

// Of a scene: fires, lights, mist.
class ParticleEffectMono final : public PlacedEffect
{
};
}
