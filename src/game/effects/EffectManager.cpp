#include "effects/EffectManager.h"
#include "effects/EffectAsset.h"
#include "effects/EffectInstances.h"
#include "filelib/FileManager.h"

namespace GameMain
{
namespace
{
ParticleEffectManagerSystem& Runtime() { return ParticleEffectManagerSystem::GetSingleton(); }

// CreateEffect() converts old file names; RegisterEffect() expects the address.
bool IsOldName(const std::string& fileName) { return fileName.find("dalvenn work") != std::string::npos; }
std::string AddressOf(const std::string& oldName) { return FileManager::GetTrustPath(oldName, false); }
}

void EffectManager::Created()
{
    ComponentSystem::Created();
    // The next one shows the new file.
    Assets::Changed.Add(*this, [this](const std::string& address) { _particleList.erase(address); });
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
    if (const auto kept = _particleList.find(fileName); kept != _particleList.end())
    {
        model = kept->second.model;
        particleEntity = kept->second.prototype;
        return true;
    }
    if (fileName.ends_with(TemplateExtension))
    {
        if ((model = Assets::LoadNow<Template>(fileName)))
        {
            _particleList[fileName].model = model;
            return true;
        }
    }
    else if ((effectAsset = Assets::LoadNow<EffectAsset>(fileName)))
    {
        if (!isPrototype) return true;
        particleEntity = Runtime().CreateParticles(std::exchange(effectAsset, {}), {}, {1, 0, 0, 0}, true,
                                                   ParticleEffectStopAction::Keep);
        _particleList[fileName].prototype = particleEntity;
        return true;
    }
    Log::Error("EffectManager.RegisterEffect(fileName={}) asset load error (maybe not found).", fileName);
    return false;
}

Task<bool> EffectManager::RegisterEffectAsync(std::string fileName, bool isPrototype)
{
    if (!_particleList.contains(fileName) && Assets::Exists(fileName))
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
    std::string converted; // only filled for old names, as this runs with every hit
    const std::string& address = IsOldName(fileName) ? converted = AddressOf(fileName) : fileName;
    Asset<EffectAsset> asset;
    Asset<Template> model;
    ParticleEntity prototype;
    if (!RegisterEffect(address, false, asset, model, prototype)) return {};
    std::unique_ptr<IParticleEffect> made;
    if (model)
    {
        const Ref<Object> entity = Instantiate(model);
        entity->SetPosition(position);
        entity->SetRotation(rotation);
        made = std::make_unique<EngineParticleEffect>(entity);
    }
    else
        made = std::make_unique<LegacyParticleEffect>(
            prototype ? Runtime().CreateParticles(prototype, position, rotation)
                      : Runtime().CreateParticles(asset, position, rotation, false, ParticleEffectStopAction::Keep));
    made->Initialize();
    made->IsDestroyOnEnd = isDestroyOnEnd;
    const Ref<IParticleEffect> effect(made.get(), made->Life);
    Register(effect);
    _instances.push_back(std::move(made));
    return effect;
}

Task<Ref<IParticleEffect>> EffectManager::CreateEffectInstanceAsync(std::string fileName, glm::vec3 position,
                                                                    glm::quat rotation, bool isDestroyOnEnd)
{
    const std::string address = IsOldName(fileName) ? AddressOf(fileName) : fileName;
    if (!co_await RegisterEffectAsync(address, false)) co_return Ref<IParticleEffect>();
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
    const auto ended = std::exchange(*found, std::move(_instances.back()));
    _instances.pop_back();
    return true;
}

void EffectManager::Destroy()
{
    while (!_instances.empty())
        DestroyEffectInstance({_instances.back().get(), _instances.back()->Life});
}
}
