#include "effects/EffectInstances.h"
#include "runtime/Clock.h"

namespace GameMain
{
EngineEffectParts::EngineEffectParts(const Ref<Object>& entity)
    : _particleSystems(entity->AllInChildren<ParticleSystem>(true)), _visualEffect(entity->Get<VisualEffect>())
{
}

void EngineEffectParts::Start() const
{
    if (!_particleSystems.empty() || !_visualEffect) return;
    // Begins with the state after 1/60 s. AdvanceOneFrame() only works while the effect is paused.
    _visualEffect->Pause();
    _visualEffect->AdvanceOneFrame();
    _visualEffect->Play();
}

bool EngineEffectParts::IsAlive() const
{
    constexpr float StartTime = 0.1f; // seconds in which a visual effect may still show nothing
    if (!_particleSystems.empty())
        return std::ranges::any_of(_particleSystems,
                                   [](const Ref<ParticleSystem>& system) { return system && system->IsAlive(); });
    const bool hadVisualEffect = _visualEffect != Ref<VisualEffect>(); // true even if it has been destroyed
    if (!hadVisualEffect) return false;
    return _time <= StartTime || (_visualEffect && _visualEffect->HasAnySystemAwake());
}

void EngineParticleEffect::SetTRS(glm::vec3 position, glm::quat rotation, float scale)
{
    _entity->SetPosition(position);
    _entity->SetRotation(rotation);
    _entity->SetLocalScale(glm::vec3(scale));
}

void EngineEffectParts::OnUpdate() { _time += Clock::Delta(); }

void LegacyParticleEffect::SetTRS(glm::vec3 position, glm::quat rotation, float scale)
{
    Runtime().TRS(_entity, position, rotation);
    if (!_isHidden) Scale(scale); // a hidden effect stays hidden when it moves
}

void LegacyParticleEffect::Hide()
{
    _isHidden = true;
    Scale(0);
}

void LegacyParticleEffect::Show()
{
    _isHidden = false;
    Scale(1); // effects of another size get it back with their next SetTRS()
}

void LegacyParticleEffect::Scale(float scale) // scales the particles, not their positions
{
    if (scale == _scale) return;
    _scale = scale;
    Runtime().Scale(_entity, scale);
}
}
