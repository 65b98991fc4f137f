#pragma once
#include "effects/EffectManager.h"

namespace GameMain
{
// Shows an effect that isn't attached to an actor. Returns null in programs without an EffectManager.
inline Ref<IParticleEffect> ShowEffect(const std::string& file, glm::vec3 position, glm::quat rotation,
                                       bool isDestroyOnEnd)
{
    return EffectManager::Instantiated()
               ? EffectManager::Instance().CreateEffect(file, position, rotation, isDestroyOnEnd)
               : Ref<IParticleEffect>();
}

inline void EndEffect(Ref<IParticleEffect>& effect) // also clears the reference
{
    if (effect && EffectManager::Instantiated()) EffectManager::Instance().DestroyEffectInstance(effect);
    effect = {};
}
}
