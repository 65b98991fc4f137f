#pragma once
#include "assets/Template.h"
#include "core/ComponentSystem.h"
#include "effects/IParticleEffect.h"
#include "effects/runtime/ParticleEntity.h"
#include "runtime/Task.h"
#include <map>

namespace GameMain
{
struct EffectAsset;

// Creates and owns all visual effects, by the address of their asset: "effect/hit/blow_1/blow_1_low.mse", or a
// template, which ends in .xml. Tests replace this class by a derived one.
class EffectManager : public ComponentSystem<IParticleEffect, EffectManager>
{
public:
    // Loads an effect, so that playing it doesn't delay a frame. Returns false and logs an error if it doesn't exist.
    // Use isPrototype for frequent effects: the effect is kept ready to be copied.
    virtual bool RegisterEffect(const std::string& fileName, bool isPrototype = false);
    // The same, but also sets one of the three references to what was loaded, and clears the others.
    bool RegisterEffect(const std::string& fileName, bool isPrototype, Asset<EffectAsset>& effectAsset,
                        Asset<Template>& model, ParticleEntity& particleEntity);
    virtual Task<bool> RegisterEffectAsync(std::string fileName, bool isPrototype);

    // Null if there is no such effect. Without isDestroyOnEnd, the effect lives until its owner destroys it.
    virtual Ref<IParticleEffect> CreateEffect(const std::string& fileName, glm::vec3 position, glm::quat rotation,
                                              bool isDestroyOnEnd);
    // The same with angles in degrees.
    Ref<IParticleEffect> CreateEffect(const std::string& fileName, glm::vec3 position, glm::vec3 angles,
                                      bool isDestroyOnEnd)
    {
        return CreateEffect(fileName, position, FromAngles(angles), isDestroyOnEnd);
    }
    virtual Task<Ref<IParticleEffect>> CreateEffectInstanceAsync(std::string fileName, glm::vec3 position,
                                                                 glm::quat rotation, bool isDestroyOnEnd);

    virtual bool DestroyEffectInstance(Ref<IParticleEffect> effect); // false = unknown, or destroyed before
    virtual void Destroy(); // destroys all effects when the player leaves the world

    void Created() override;
    void UpdateComponent(IParticleEffect& effect);

private:
    struct CachedEffect // has one of the two
    {
        Asset<Template> model;
        ParticleEntity prototype;
    };
    std::map<std::string, CachedEffect, std::less<>> _cachedEffects;
    std::vector<std::unique_ptr<IParticleEffect>> _instances;
};
}
