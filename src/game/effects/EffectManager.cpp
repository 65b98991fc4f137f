#include "effects/EffectManager.h"
#include "effects/EffectAsset.h"
#include "effects/EffectInstances.h"
#include "filelib/FileManager.h"

namespace GameMain
{
namespace
{
ParticleEffectManagerSystem& Runtime() { return ParticleEffectManagerSystem::GetSingleton(); }

// Legacy files name effects by paths with this folder. The functions that create effects accept such paths,
// RegisterEffect() expects the address.
bool IsLegacyPath(const std::string& fileName) { return fileName.find("dalvenn work") != std::string::npos; }
std::string ToAddress(const std::string& legacyPath) { return FileManager::GetTrustPath(legacyPath); }
}

void EffectManager::Created()
{
    ComponentSystem::Created();
    // While the game runs, developers may change an effect. The next copy then shows the new file.
    Assets::Changed.Add(*this, [this](const std::string& address) { _cachedEffects.erase(address); });
}

bool EffectManager::RegisterEffect(const std::string& fileName, bool isPrototype)
{
    Asset<EffectAsset> effectAsset;
    Asset<Template> model;
    ParticleEntity particleEntity;
    return RegisterEffect(fileName, isPrototype, effectAsset, model, particleEntity);
}

bool EffectManager::RegisterEffect(const std::string& fileName, bool isPrototype, Asset<EffectAsset>& effectAsset,
                                   Asset<Template>& model, ParticleEntity& particleEntity)
{
    effectAsset = {};
    model = {};
    particleEntity = {};
    if (const auto cached = _cachedEffects.find(fileName); cached != _cachedEffects.end())
    {
        model = cached->second.model;
        particleEntity = cached->second.prototype;
        return true;
    }
    const bool isTemplate = fileName.ends_with(TemplateExtension);
    if (isTemplate)
        model = Assets::LoadNow<Template>(fileName);
    else
        effectAsset = Assets::LoadNow<EffectAsset>(fileName);
    if (!model && !effectAsset)
    {
        Log::Error("EffectManager.RegisterEffect(fileName={}) asset load error (maybe not found).", fileName);
        return false;
    }
    if (isTemplate)
        _cachedEffects[fileName].model = model;
    else if (isPrototype)
    {
        particleEntity =
            Runtime().CreateParticles(effectAsset, {}, {1, 0, 0, 0}, isPrototype, ParticleEffectStopAction::Keep);
        effectAsset = {};
        _cachedEffects[fileName].prototype = particleEntity;
    }
    return true;
}

Task<bool> EffectManager::RegisterEffectAsync(std::string fileName, bool isPrototype)
{
    if (!_cachedEffects.contains(fileName) && Assets::Exists(fileName))
    {
        if (fileName.ends_with(TemplateExtension))
            co_await Assets::Load<Template>(fileName);
        else
            co_await Assets::Load<EffectAsset>(fileName);
    }
    co_return RegisterEffect(fileName, isPrototype);
}

Ref<IParticleEffect> EffectManager::CreateEffect(const std::string& fileName, glm::vec3 position, glm::quat rotation,
                                                 bool isDestroyOnEnd)
{
    const bool isLegacyPath = IsLegacyPath(fileName);
    const std::string converted = isLegacyPath ? ToAddress(fileName) : std::string();
    const std::string& address = isLegacyPath ? converted : fileName; // not a copy, because this runs with every hit
    Asset<EffectAsset> asset;
    Asset<Template> model;
    ParticleEntity prototype;
    constexpr bool IsPrototype = false;
    if (!RegisterEffect(address, IsPrototype, asset, model, prototype)) return {};
    std::unique_ptr<IParticleEffect> instance;
    if (model)
    {
        const Ref<Object> entity = Instantiate(model);
        entity->SetPosition(position);
        entity->SetRotation(rotation);
        instance = std::make_unique<EngineParticleEffect>(entity);
    }
    else if (prototype)
        instance = std::make_unique<LegacyParticleEffect>(Runtime().CreateParticles(prototype, position, rotation));
    else
        instance = std::make_unique<LegacyParticleEffect>(
            Runtime().CreateParticles(asset, position, rotation, ParticleEffectStopAction::Keep));
    instance->Initialize();
    instance->IsDestroyOnEnd = isDestroyOnEnd;
    const Ref<IParticleEffect> effect(instance.get(), instance->Life);
    Register(effect);
    _instances.push_back(std::move(instance));
    return effect;
}

Task<Ref<IParticleEffect>> EffectManager::CreateEffectInstanceAsync(std::string fileName, glm::vec3 position,
                                                                    glm::quat rotation, bool isDestroyOnEnd)
{
    const std::string address = IsLegacyPath(fileName) ? ToAddress(fileName) : fileName;
    constexpr bool IsPrototype = false;
    if (!co_await RegisterEffectAsync(address, IsPrototype)) co_return Ref<IParticleEffect>();
    co_return CreateEffect(address, position, rotation, isDestroyOnEnd);
}

void EffectManager::UpdateComponent(IParticleEffect& effect)
{
    if (!effect.IsDestroyOnEnd || effect.IsAlive())
        effect.OnUpdate();
    else
        DestroyEffectInstance({&effect, effect.Life});
}

bool EffectManager::DestroyEffectInstance(Ref<IParticleEffect> effect)
{
    const auto found = std::ranges::find(_instances, effect.Get(), &std::unique_ptr<IParticleEffect>::get);
    if (!effect || found == _instances.end()) return false;
    Unregister(effect);
    const std::unique_ptr<IParticleEffect> removed = std::move(*found); // destroyed when the list is valid again
    *found = std::move(_instances.back());
    _instances.pop_back();
    return true;
}

void EffectManager::Destroy()
{
    while (!_instances.empty())
        DestroyEffectInstance({_instances.back().get(), _instances.back()->Life});
}
}
