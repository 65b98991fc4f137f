#include "effects/legacy/ParticleSystem.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"

namespace GameMain
{
static ParticleEffectManagerSystem& Runtime() { return ParticleEffectManagerSystem::GetSingleton(); }

void PlacedEffect::Play()
{
    Stop();
    if (_asset) _entity = Runtime().CreateParticles(_asset, Host()->Position(), Host()->Rotation(), false, ParticleEffectStopAction::Keep);
}

void PlacedEffect::Stop() { Runtime().Destroy(std::exchange(_entity, {})); }
bool PlacedEffect::IsAlive() const { return Runtime().IsAlive(_entity); }
void PlacedEffect::LateUpdate(float)
{
    if (_entity && !Runtime().Has(_entity)) Play(); // all effects were cleared, but our object is still shown
    Runtime().TRS(_entity, Host()->Position(), Host()->Rotation());
}
}
