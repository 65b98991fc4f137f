#pragma once
#include "effects/EffectAsset.h"
#include "effects/runtime/ParticleEntity.h"
#include "runtime/Object.h"

namespace GameMain
{
// An effect that goes with an object while it is shown. What stands in templates and scenes derives from it.
class PlacedEffect : public Component
{
public:
    static constexpr int Order = 1100; // behind whatever moves its object

    void Play(); // from the start
    void Stop();
    bool IsAlive() const;

    void Activated() override { Play(); }
    void LateUpdate(float) override;
    void Deactivated() override { Stop(); }
    static void Fields(auto& self, auto&& field) { field("Effect", self._asset); }
    static void Operations(auto&& operation)
    {
        operation("Play", &PlacedEffect::Play);
        operation("Stop", &PlacedEffect::Stop);
    }

private:
    Asset<EffectAsset> _asset;
    ParticleEntity _entity;
};

// The parts of a template: any number of particle systems on it and below it, or one visual effect on its root.
class ParticleSystem final : public PlacedEffect
{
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
