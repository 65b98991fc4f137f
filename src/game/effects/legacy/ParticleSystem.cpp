#include "effects/legacy/ParticleSystem.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <algorithm>

namespace GameMain
{
static ParticleEffectManagerSystem& Runtime() { return ParticleEffectManagerSystem::GetSingleton(); }

void PlacedEffect::Play()
{
    if (std::exchange(_isPaused, false) && Runtime().Has(_entity)) return Runtime().Pause(_entity, StepsItself());
    Stop();
    if (!_asset) return;
    _entity = Runtime().CreateParticles(_asset, Host()->Position(), Host()->Rotation(), false,
                                        ParticleEffectStopAction::Keep);
    Runtime().Pause(_entity, StepsItself());
}

void PlacedEffect::Pause()
{
    _isPaused = true;
    Runtime().Pause(_entity, true);
}

void PlacedEffect::Stop()
{
    _isPaused = false;
    Runtime().Destroy(std::exchange(_entity, {}));
}

void PlacedEffect::AdvanceOneFrame()
{
    if (!_isPaused) return;
    Place(); // new particles stay there
    Runtime().Advance(_entity, TimeEventHelpers::Fps60DeltaT);
}

bool PlacedEffect::IsAlive() const { return Runtime().IsAlive(_entity); }
void PlacedEffect::Place() const { Runtime().TRS(_entity, Host()->Position(), Host()->Rotation()); }
void PlacedEffect::LateUpdate(float)
{
    if (_entity && !Runtime().Has(_entity)) Play(); // all effects were cleared, but our object is still shown
    Place();
}

void ParticleSystem::Steer(Steering steering)
{
    _steering = std::move(steering);
    if (!IsPaused()) Runtime().Pause(_entity, StepsItself());
}

void ParticleSystem::Update(float dt)
{
    if (!_steering || IsPaused()) return;
    Place();
    Runtime().Advance(_entity, dt);
    for (size_t i = 0; EmitterStatus* emitter = Emitter(i); ++i)
        _steering(*emitter, dt);
}

void ParticleSystem::StopEmitting()
{
    for (const Ref<ParticleSystem>& one : All())
        for (size_t i = 0; EmitterStatus* emitter = one->Emitter(i); ++i)
            emitter->isEmitting = false;
}

bool ParticleSystem::IsAlive() const
{
    return std::ranges::any_of(All(), [](const Ref<ParticleSystem>& one) { return one->PlacedEffect::IsAlive(); });
}

EmitterStatus* ParticleSystem::Emitter(size_t i) const { return Runtime().EmitterOf(_entity, i); }
}
