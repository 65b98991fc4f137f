#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "log/Log.h"
#include "runtime/Frame.h"

namespace GameMain
{
ParticleEffectManagerSystem& ParticleEffectManagerSystem::GetSingleton()
{
    static ParticleEffectManagerSystem* const singleton = [] {
        auto* system = new ParticleEffectManagerSystem; // never deleted, because others may still use it at exit
        constexpr int Order = 100;                      // after code that moves effects late in the frame
        Frame::OnPhase(Phase::Initialization, Order, *system, [system] { system->Playback(); });
        Frame::OnPhase(Phase::Presentation, Order, *system, [system] { system->Update(); });
        return system;
    }();
    return *singleton;
}

ParticleEffectManagerSystem::Effect* ParticleEffectManagerSystem::Find(ParticleEntity entity)
{
    if (!_effects.Has(entity.index, entity.version) || _effects[entity.index].isDying) return nullptr;
    return &_effects[entity.index];
}

// ---- creation

// Adds an effect, or the elements of another asset to an existing one.
ParticleEntity ParticleEffectManagerSystem::Add(const Asset<EffectAsset>& asset, glm::vec3 position, glm::quat rotation,
                                                ParticleEffectStopAction onStop, ParticleEntity parent)
{
    const uint32_t index = parent ? parent.index : _effects.Add();
    Effect& effect = _effects[index];
    effect.transform = {position, rotation};
    if (parent)
        effect.joinedAssets.push_back(asset);
    else
    {
        effect.asset = asset;
        effect.isPrototype = effect.isGroundItem = effect.isDying = effect.isPaused = false;
    }
    for (const Emitter& emitter : asset->Emitters)
    {
        // Sets each member, because the particles' memory is reused.
        effect.emitters.push_back(_emitters.Add());
        RunningEmitter& element = _emitters[effect.emitters.back()];
        element.status.asset = &emitter;
        element.status.stopAction = onStop;
        element.status.stretch.reset();
        element.status.Restart();
        element.source = asset.Get();
        element.effect = index;
        element.batch = 0;
        element.maxParticles =
            std::min(emitter.emitterData.maxEmissionCount, emitter.emitterData.calculatedMaxEmissionCount);
        element.scale = 1;
        element.isStopped = element.isRestarting = false;
    }
    for (const MeshEffect& mesh : asset->Meshes)
    {
        effect.meshes.push_back(_meshes.Add());
        _meshes[effect.meshes.back()] = {
            .status = {.asset = &mesh, .stopAction = onStop, .remainingDelay = mesh.startTime},
            .source = asset.Get(),
            .effect = index};
    }
    return {index, _effects.VersionOf(index)};
}

ParticleEntity ParticleEffectManagerSystem::CreateParticles(const Asset<EffectAsset>& eff, glm::vec3 position,
                                                            glm::quat rotation, bool prototype,
                                                            ParticleEffectStopAction onStop, ParticleEntity parent)
{
    if (!eff) throw std::invalid_argument("there is no effect to be played");
    if (prototype)
    {
        if (parent) throw std::logic_error("cannot create prototype with parent present");
        const uint32_t index = _effects.Add();
        Effect& effect = _effects[index];
        effect.asset = eff;
        effect.isPrototype = true;
        effect.isGroundItem = effect.isDying = effect.isPaused = false;
        for (const Emitter& emitter : eff->Emitters)
            effect.styles.push_back(_emitterBatches.FindOrAddStyle({emitter.material}));
        for (const MeshEffect& mesh : eff->Meshes)
            effect.styles.push_back(_meshBatches.FindOrAddStyle(StyleOf(mesh)));
        return {index, _effects.VersionOf(index)};
    }
    const Effect* parentEffect = Find(parent);
    if (parent && (!parentEffect || parentEffect->isPrototype)) return {};
    const size_t oldEmitters = parentEffect ? parentEffect->emitters.size() : 0;
    const size_t oldMeshes = parentEffect ? parentEffect->meshes.size() : 0;
    const ParticleEntity entity = Add(eff, position, rotation, onStop, parent);
    const Effect& effect = _effects[entity.index];
    for (const uint32_t i : std::span(effect.emitters).subspan(oldEmitters))
    {
        RunningEmitter& emitter = _emitters[i];
        emitter.style = _emitterBatches.FindOrAddStyle({emitter.status.asset->material});
        Record(Change::Join, _emitters, i, JoinBatch(emitter, emitter.maxParticles));
    }
    for (const uint32_t i : std::span(effect.meshes).subspan(oldMeshes))
    {
        _meshes[i].style = _meshBatches.FindOrAddStyle(StyleOf(*_meshes[i].status.asset));
        Record(Change::Join, _meshes, i, JoinBatch(_meshes[i]));
    }
    return entity;
}

ParticleEntity ParticleEffectManagerSystem::CreateParticles(ParticleEntity prototype, glm::vec3 position,
                                                            glm::quat rotation)
{
    const Effect* original = Find(prototype);
    if (!original) return {};
    const ParticleEntity copy = Add(original->asset, position, rotation, ParticleEffectStopAction::Keep);
    const Effect& effect = _effects[copy.index];
    auto style = _effects[prototype.index].styles.begin();
    for (const uint32_t i : effect.emitters)
    {
        _emitters[i].style = *style++;
        _emitters[i].isStopped = true;
    }
    for (const uint32_t i : effect.meshes)
    {
        _meshes[i].style = *style++;
        _meshes[i].isStopped = true;
    }
    Restart(copy);
    return copy;
}

// ---- batches

uint32_t ParticleEffectManagerSystem::JoinBatch(const RunningEmitter& emitter, int32_t maxParticles)
{
    const auto countParticles = [this](uint32_t batch) {
        int count = 0;
        for (const uint32_t i : _emitters.Order())
        {
            const RunningEmitter& other = _emitters[i];
            if (other.batch == batch) count += std::max(int(other.status.particles.Count()), other.maxParticles);
        }
        return count;
    };
    return _emitterBatches.Join(emitter.style, emitter.batch, maxParticles,
                                ParticleBatchSize - maxParticles - BatchReserve, countParticles);
}

uint32_t ParticleEffectManagerSystem::JoinBatch(const RunningMesh& mesh)
{
    const auto countElements = [this](uint32_t batch) {
        return int(std::ranges::count_if(_meshes.Order(), [&](uint32_t i) { return _meshes[i].batch == batch; }));
    };
    return _meshBatches.Join(mesh.style, mesh.batch, 1, MeshBatchSize - BatchReserve, countElements);
}

// ---- changes for the next frame

template<class Element>
void ParticleEffectManagerSystem::Record(Change change, const Pool<Element>& pool, uint32_t index, uint32_t batch)
{
    _commands.push_back({.change = change,
                         .isMesh = std::is_same_v<Element, RunningMesh>,
                         .index = index,
                         .version = pool.VersionOf(index),
                         .batch = batch});
}

bool ParticleEffectManagerSystem::Restart(ParticleEntity parent)
{
    const Effect* effect = Find(parent);
    if (!effect || effect->isPrototype) return false;
    for (const uint32_t i : effect->emitters)
    {
        // Keeps room for the calculated number of particles, although a new emitter may be limited to fewer. That only
        // leaves more room than needed.
        _emitters[i].isRestarting = true;
        Record(Change::Restart, _emitters, i,
               JoinBatch(_emitters[i], _emitters[i].status.asset->emitterData.calculatedMaxEmissionCount));
    }
    for (const uint32_t i : effect->meshes)
    {
        _meshes[i].isRestarting = true;
        Record(Change::Restart, _meshes, i, JoinBatch(_meshes[i]));
    }
    return true;
}

bool ParticleEffectManagerSystem::Stop(ParticleEntity parent)
{
    const Effect* effect = Find(parent);
    if (!effect) return false;
    for (const uint32_t i : effect->emitters)
        Record(Change::Stop, _emitters, i);
    for (const uint32_t i : effect->meshes)
        Record(Change::Stop, _meshes, i);
    return true;
}

bool ParticleEffectManagerSystem::Destroy(ParticleEntity parent)
{
    constexpr size_t MaxPerFrame = 1024;
    Effect* effect = Find(parent);
    if (!effect || _destroyed.size() >= MaxPerFrame) return false;
    effect->isDying = true;
    _destroyed.push_back(parent);
    return true;
}

void ParticleEffectManagerSystem::Playback()
{
    _appliedCommands.swap(_commands);
    for (const Command& command : _appliedCommands)
        Apply(command);
    _appliedCommands.clear();
    for (const ParticleEntity& ended : _ending)
        if (_effects.Has(ended.index, ended.version)) RemoveEffect(ended.index);
    _ending.clear();
    _effects.Pack();
    _emitters.Pack();
    _meshes.Pack();
}

void ParticleEffectManagerSystem::Apply(const Command& command)
{
    const auto apply = [&](auto& pool, DrawBatches& batches) {
        if (!pool.Has(command.index, command.version)) return batches.Leave(command.batch); // it was removed meanwhile
        auto& element = pool[command.index];
        switch (command.change)
        {
        case Change::Remove: return RemoveElement(command.isMesh, command.index);
        case Change::Stop: element.isStopped = true; return;
        case Change::Restart:
            element.status.stopAction = ParticleEffectStopAction::Keep;
            element.status.Restart();
            element.isStopped = element.isRestarting = false;
            if constexpr (requires { element.maxParticles; })
                element.maxParticles = element.status.asset->emitterData.calculatedMaxEmissionCount;
            [[fallthrough]];
        case Change::Join:
            batches.Leave(element.batch);
            element.batch = command.batch;
            return;
        }
    };
    if (command.isMesh)
        apply(_meshes, _meshBatches);
    else
        apply(_emitters, _emitterBatches);
}

void ParticleEffectManagerSystem::RemoveElement(bool isMesh, uint32_t index)
{
    if (isMesh)
    {
        RunningMesh& mesh = _meshes[index];
        std::erase(_effects[mesh.effect].meshes, index);
        _meshBatches.Leave(mesh.batch);
        mesh.batch = 0;
        return _meshes.Remove(index);
    }
    RunningEmitter& emitter = _emitters[index];
    std::erase(_effects[emitter.effect].emitters, index);
    _emitterBatches.Leave(emitter.batch);
    emitter.batch = 0;
    emitter.status.particles.Free();
    _emitters.Remove(index);
}

void ParticleEffectManagerSystem::RemoveEffect(uint32_t index)
{
    constexpr bool IsMesh = true;
    Effect& effect = _effects[index];
    while (!effect.emitters.empty())
        RemoveElement(!IsMesh, effect.emitters.back());
    while (!effect.meshes.empty())
        RemoveElement(IsMesh, effect.meshes.back());
    effect.styles.clear();
    effect.asset = {};
    effect.joinedAssets.clear();
    _effects.Remove(index);
}

void ParticleEffectManagerSystem::ClearEffects()
{
    for (const uint32_t i : _effects.Order())
        if (!_effects[i].isPrototype) RemoveEffect(i);
    _commands.clear();
    _destroyed.clear();
    _ending.clear();
    _emitterBatches.Clear();
    _meshBatches.Clear();
    _preparedMeshes.clear();
    _effects.Pack();
    _emitters.Pack();
    _meshes.Pack();
    Particles::FreeUnused();
}

// ---- immediate changes

bool ParticleEffectManagerSystem::IsAlive(ParticleEntity parent) const
{
    if (!_effects.Has(parent.index, parent.version)) return false;
    const Effect& effect = _effects[parent.index];
    return std::ranges::any_of(effect.emitters, [this](uint32_t i) { return _emitters[i].status.isPlaying; }) ||
           std::ranges::any_of(effect.meshes, [this](uint32_t i) { return _meshes[i].status.isPlaying; });
}

void ParticleEffectManagerSystem::Pause(ParticleEntity parent, bool isPaused)
{
    if (Effect* effect = Find(parent)) effect->isPaused = isPaused;
}

void ParticleEffectManagerSystem::Advance(ParticleEntity parent, float dt)
{
    const Effect* effect = Find(parent);
    if (!effect) return;
    const EmitterSteps steps = MakeSteps(dt);
    for (const uint32_t i : effect->emitters)
        if (!_emitters[i].isStopped) steps.Run(_emitters[i].status, effect->transform, i);
    for (const uint32_t i : effect->meshes)
        if (!_meshes[i].isStopped) _meshes[i].status.AdvanceTime(dt);
}

EmitterStatus* ParticleEffectManagerSystem::GetEmitter(ParticleEntity parent, size_t i)
{
    const Effect* effect = Find(parent);
    return effect && i < effect->emitters.size() ? &_emitters[effect->emitters[i]].status : nullptr;
}

void ParticleEffectManagerSystem::TRS(ParticleEntity entity, glm::vec3 position, glm::quat rotation)
{
    if (Effect* effect = Find(entity)) effect->transform = {position, rotation};
}

void ParticleEffectManagerSystem::Translate(ParticleEntity entity, glm::vec3 position)
{
    if (Effect* effect = Find(entity)) effect->transform.position = position;
}

void ParticleEffectManagerSystem::Scale(ParticleEntity parent, float scale)
{
    const Effect* effect = Find(parent);
    if (!effect) return;
    for (const uint32_t i : effect->emitters)
        _emitters[i].scale = scale;
    for (const uint32_t i : effect->meshes)
        _meshes[i].scale = scale;
}

void ParticleEffectManagerSystem::SetIsGroundItem(ParticleEntity parent)
{
    if (Effect* effect = Find(parent)) effect->isGroundItem = true;
}

void ParticleEffectManagerSystem::ScaleGroundItems(float scale)
{
    for (const uint32_t i : _effects.Order())
        if (_effects[i].isGroundItem) Scale({i, _effects.VersionOf(i)}, scale);
}
}
