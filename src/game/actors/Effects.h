#pragma once
#include "effects/EffectManager.h"

namespace GameMain
{
// Shows an effect that isn't attached to the actor; null where no effects are shown.
inline Ref<IParticleEffect> ShowEffect(const std::string& file, glm::vec3 position, glm::quat rotation,
                                       bool isDestroyOnEnd)
{
    return EffectManager::Instantiated()
               ? EffectManager::Instance().CreateEffect(file, position, rotation, isDestroyOnEnd)
               : Ref<IParticleEffect>();
}

inline void EndEffect(Ref<IParticleEffect>& effect)
{
    if (effect && EffectManager::Instantiated()) EffectManager::Instance().DestroyEffectInstance(effect);
    effect = {};
}
}
