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

// All visual effects, by the address of their asset: "effect/hit/blow_1/blow_1_low.mse", or a template, which ends in .xml.
// Tests put their own in its place by deriving from it.
class EffectManager : public ComponentSystem<IParticleEffect, EffectManager>
{
public:
    // Loads what the effect needs, so that playing it costs no frame. False, with one line in the log, when there is none.
    // A prototype is kept ready to be copied: for effects that come often.
    virtual bool RegisterEffect(const std::string& fileName, bool isPrototype = false);
    // The same, and gives what was found in one of the three; the others are empty.
    bool RegisterEffect(const std::string& fileName, bool isPrototype, Asset<EffectAsset>& effectAsset, Asset<Template>& model, ParticleEntity& particleEntity);
    virtual Task<bool> RegisterEffectAsync(std::string fileName, bool isPrototype);

    // Null when there is no such effect. One that isn't destroyed on its end lives until its owner destroys it.
    virtual Ref<IParticleEffect> CreateEffect(const std::string& fileName, glm::vec3 position, glm::quat rotation, bool isDestroyOnEnd);
    Ref<IParticleEffect> CreateEffect(const std::string& fileName, glm::vec3 position, glm::vec3 angles, bool isDestroyOnEnd) // degrees
    { return CreateEffect(fileName, position, FromAngles(angles), isDestroyOnEnd); }
    virtual Task<Ref<IParticleEffect>> CreateEffectInstanceAsync(std::string fileName, glm::vec3 position, glm::quat rotation, bool isDestroyOnEnd);

    virtual bool DestroyEffectInstance(Ref<IParticleEffect> effect); // false: it isn't one of ours any more
    virtual void Destroy();                                          // ends all: the player leaves the world

    void Created() override;
    void UpdateComponent(IParticleEffect& effect);

private:
    struct Kept // one of both
    {
        Asset<Template> model;
        ParticleEntity prototype;
    };
    std::map<std::string, Kept, std::less<>> _particleList;
    std::vector<std::unique_ptr<IParticleEffect>> _instances;
};
}
