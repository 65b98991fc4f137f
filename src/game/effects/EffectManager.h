#pragma once
#include "core/ComponentSystem.h"
#include "effects/IParticleEffect.h"
#include "runtime/Task.h"

namespace GameMain
{
// All visual effects, by the address of their asset: "effect/hit/blow_1/blow_1_low.mse", or a template. As it stands here it
// plays none; tests put their own in its place by deriving from it.
class EffectManager : public ComponentSystem<IParticleEffect, EffectManager>
{
public:
    // Loads what the effect needs, so that playing it costs no frame. False, with one line in the log, when there is none.
    // A prototype is kept ready to be copied: for effects that come often.
    virtual bool RegisterEffect(const std::string& /*fileName*/, bool /*isPrototype*/ = false) { return false; }
    virtual Task<bool> RegisterEffectAsync(std::string /*fileName*/, bool /*isPrototype*/) { co_return false; }

    // Null when there is no such effect. One that isn't destroyed on its end lives until its owner destroys it.
    virtual Ref<IParticleEffect> CreateEffect(const std::string& /*fileName*/, glm::vec3 /*position*/, glm::quat /*rotation*/, bool /*isDestroyOnEnd*/)
    { return {}; }
    Ref<IParticleEffect> CreateEffect(const std::string& fileName, glm::vec3 position, glm::vec3 angles, bool isDestroyOnEnd) // degrees
    { return CreateEffect(fileName, position, FromAngles(angles), isDestroyOnEnd); }
    virtual Task<Ref<IParticleEffect>> CreateEffectInstanceAsync(std::string /*fileName*/, glm::vec3 /*position*/, glm::quat /*rotation*/,
                                                                 bool /*isDestroyOnEnd*/)
    { co_return Ref<IParticleEffect>(); }

    virtual bool DestroyEffectInstance(Ref<IParticleEffect> /*effect*/) { return false; } // false: it isn't one of ours any more
    virtual void Destroy() {}                                                             // forgets all: the player leaves the world
};
}
