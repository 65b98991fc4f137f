#include "effects/legacy/ParticleSystem.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <algorithm>

namespace GameMain
{
static ParticleEffectManagerSystem& Runtime() { return ParticleEffectManagerSystem::GetSingleton(); }

void PlacedEffect::Play()
{
    const bool continues = _isPaused && Runtime().Has(_entity);
    _isPaused = false;
    if (continues) return Runtime().Pause(_entity, IsSteppedByOwner());
    Stop();
    if (!_asset) return;
    _entity = Runtime().CreateParticles(_asset, Host()->Position(), Host()->Rotation(), ParticleEffectStopAction::Keep);
    Runtime().Pause(_entity, IsSteppedByOwner());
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
    UpdateTransform(); // first, because new particles may stay where they are created
    Runtime().Advance(_entity, TimeEventHelpers::Fps60DeltaT);
}

bool PlacedEffect::IsAlive() const { return Runtime().IsAlive(_entity); }
void PlacedEffect::UpdateTransform() const { Runtime().TRS(_entity, Host()->Position(), Host()->Rotation()); }
void PlacedEffect::LateUpdate(float)
{
    const bool wasCleared = _entity && !Runtime().Has(_entity); // with all effects, although its object is still shown
    if (wasCleared) Play();
    UpdateTransform();
}

void ParticleSystem::SetStepCallback(StepCallback callback)
{
    _stepCallback = std::move(callback);
    if (!IsPaused()) Runtime().Pause(_entity, IsSteppedByOwner());
}

void ParticleSystem::Update(float dt)
{
    if (!_stepCallback || IsPaused()) return;
    UpdateTransform();
    Runtime().Advance(_entity, dt);
    for (size_t i = 0; EmitterStatus* emitter = Emitter(i); ++i)
        _stepCallback(*emitter, dt);
}

void ParticleSystem::StopEmitting()
{
    for (const Ref<ParticleSystem>& system : SystemsBelow())
        for (size_t i = 0; EmitterStatus* emitter = system->Emitter(i); ++i)
            emitter->isEmitting = false;
}

bool ParticleSystem::IsAlive() const
{
    return std::ranges::any_of(SystemsBelow(),
                               [](const Ref<ParticleSystem>& system) { return system->PlacedEffect::IsAlive(); });
}

EmitterStatus* ParticleSystem::Emitter(size_t i) const { return Runtime().GetEmitter(_entity, i); }
}
