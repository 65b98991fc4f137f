#pragma once
#include "effects/EffectManager.h"

namespace GameMain
{
// Effects that aren't attached to an actor. Both functions return null in programs without an EffectManager.

// Shows an effect until EndEffect() is called.
inline Ref<IParticleEffect> ShowEffect(const std::string& file, glm::vec3 position, glm::quat rotation = {1, 0, 0, 0})
{
    constexpr bool IsDestroyOnEnd = false;
    if (!EffectManager::Instantiated()) return {};
    return EffectManager::Instance().CreateEffect(file, position, rotation, IsDestroyOnEnd);
}

// Plays an effect once; it destroys itself afterwards.
inline Ref<IParticleEffect> PlayEffect(const std::string& file, glm::vec3 position, glm::quat rotation = {1, 0, 0, 0})
{
    constexpr bool IsDestroyOnEnd = true;
    if (!EffectManager::Instantiated()) return {};
    return EffectManager::Instance().CreateEffect(file, position, rotation, IsDestroyOnEnd);
}

inline void EndEffect(Ref<IParticleEffect>& effect) // also clears the reference
{
    if (effect && EffectManager::Instantiated()) EffectManager::Instance().DestroyEffectInstance(effect);
    effect = {};
}
}
