#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "log/Log.h"
#include "runtime/Frame.h"

namespace GameMain
{
ParticleEffectManagerSystem& ParticleEffectManagerSystem::GetSingleton()
{
    static ParticleEffectManagerSystem* const one = [] {
        auto* made = new ParticleEffectManagerSystem; // outlives all its users
        constexpr int Order = 100;                    // after code that places effects late in the frame
        Frame::OnPhase(Phase::Initialization, Order, *made, [made] { made->Playback(); });
        Frame::OnPhase(Phase::Presentation, Order, *made, [made] { made->Update(); });
        return made;
    }();
    return *one;
}

ParticleEffectManagerSystem::Effect* ParticleEffectManagerSystem::Find(ParticleEntity entity)
{
    if (!_effects.Has(entity.index, entity.version) || _effects[entity.index].isDying) return nullptr;
    return &_effects[entity.index];
}

// ---- creation

ParticleEntity ParticleEffectManagerSystem::Add(const Asset<EffectAsset>& asset, glm::vec3 position, glm::quat rotation,
                                                ParticleEffectStopAction onStop, ParticleEntity parent)
{
    const uint32_t index = parent ? parent.index : _effects.Add();
    Effect& effect = _effects[index];
    effect.place = {position, rotation};
    if (parent)
        effect.joined.push_back(asset);
    else
    {
        effect.asset = asset;
        effect.isPrototype = effect.isGroundItem = effect.isDying = effect.isPaused = false;
    }
    for (const Emitter& emitter : asset->Emitters)
    {
        effect.emitters.push_back(_emitters.Add());
        Emitting& made = _emitters[effect.emitters.back()];
        EmitterStatus& status = made.status;
        status.asset = &emitter;
        status.stopAction = onStop;
        status.stretch.reset();
        status.Restart();
        made.source = asset.Get();
        made.effect = index;
        made.batch = 0;
        made.mostParticles =
            std::min(emitter.emitterData.maxEmissionCount, emitter.emitterData.calculatedMaxEmissionCount);
        made.scale = 1;
        made.isKept = made.restarts = false;
    }
    for (const MeshEffect& mesh : asset->Meshes)
    {
        effect.meshes.push_back(_meshes.Add());
        Showing& made = _meshes[effect.meshes.back()];
        made = {.status = {.asset = &mesh, .stopAction = onStop, .remainingDelay = mesh.startTime},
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
        effect.isGroundItem = effect.isDying = false;
        for (const Emitter& emitter : eff->Emitters)
            effect.looks.push_back(_emitterBatches.LookOf({emitter.material}));
        for (const MeshEffect& mesh : eff->Meshes)
            effect.looks.push_back(_meshBatches.LookOf(GameMain::LookOf(mesh)));
        return {index, _effects.VersionOf(index)};
    }
    const Effect* joined = Find(parent);
    if (parent && (!joined || joined->isPrototype)) return {};
    // That play already.
    const size_t emitters = joined ? joined->emitters.size() : 0, meshes = joined ? joined->meshes.size() : 0;
    const ParticleEntity made = Add(eff, position, rotation, onStop, parent);
    const Effect& effect = _effects[made.index];
    for (const uint32_t i : std::span(effect.emitters).subspan(emitters))
    {
        Emitting& emitter = _emitters[i];
        emitter.look = _emitterBatches.LookOf({emitter.status.asset->material});
        Record(Change::Join, _emitters, i, Join(emitter, emitter.mostParticles));
    }
    for (const uint32_t i : std::span(effect.meshes).subspan(meshes))
    {
        _meshes[i].look = _meshBatches.LookOf(GameMain::LookOf(*_meshes[i].status.asset));
        Record(Change::Join, _meshes, i, Join(_meshes[i]));
    }
    return made;
}

ParticleEntity ParticleEffectManagerSystem::CreateParticles(ParticleEntity prototype, glm::vec3 position,
                                                            glm::quat rotation)
{
    const Effect* original = Find(prototype);
    if (!original) return {};
    const ParticleEntity made = Add(original->asset, position, rotation, ParticleEffectStopAction::Keep);
    const Effect& effect = _effects[made.index];
    auto look = _effects[prototype.index].looks.begin();
    for (const uint32_t i : effect.emitters)
    {
        _emitters[i].look = *look++;
        _emitters[i].isKept = true;
    }
    for (const uint32_t i : effect.meshes)
    {
        _meshes[i].look = *look++;
        _meshes[i].isKept = true;
    }
    Restart(made);
    return made;
}

// ---- batches

uint32_t ParticleEffectManagerSystem::Join(const Emitting& emitter, int32_t bound)
{
    constexpr int Most = 512, Reserve = 20; // particles
    return _emitterBatches.Join(emitter.look, emitter.batch, bound, Most - bound - Reserve, [this](uint32_t batch) {
        int count = 0;
        for (const uint32_t i : _emitters.Order())
            if (const Emitting& other = _emitters[i]; other.batch == batch)
                count += std::max(int(other.status.particles.Count()), other.mostParticles);
        return count;
    });
}

uint32_t ParticleEffectManagerSystem::Join(const Showing& mesh)
{
    constexpr int Most = 1024, Reserve = 20; // elements
    return _meshBatches.Join(mesh.look, mesh.batch, 1, Most - Reserve, [this](uint32_t batch) {
        return int(std::ranges::count_if(_meshes.Order(), [&](uint32_t i) { return _meshes[i].batch == batch; }));
    });
}

// ---- changes for the next frame

template<class Element>
void ParticleEffectManagerSystem::Record(Change change, const Pool<Element>& pool, uint32_t index, uint32_t batch)
{
    _commands.push_back({change, std::is_same_v<Element, Showing>, index, pool.VersionOf(index), batch});
}

bool ParticleEffectManagerSystem::Restart(ParticleEntity parent)
{
    const Effect* effect = Find(parent);
    if (!effect || effect->isPrototype) return false;
    for (const uint32_t i : effect->emitters)
    {
        _emitters[i].restarts = true;
        Record(Change::Restart, _emitters, i,
               Join(_emitters[i], _emitters[i].status.asset->emitterData.calculatedMaxEmissionCount));
    }
    for (const uint32_t i : effect->meshes)
    {
        _meshes[i].restarts = true;
        Record(Change::Restart, _meshes, i, Join(_meshes[i]));
    }
    return true;
}

bool ParticleEffectManagerSystem::Stop(ParticleEntity parent)
{
    const Effect* effect = Find(parent);
    if (!effect) return false;
    for (const uint32_t i : effect->emitters)
        Record(Change::Keep, _emitters, i);
    for (const uint32_t i : effect->meshes)
        Record(Change::Keep, _meshes, i);
    return true;
}

bool ParticleEffectManagerSystem::Destroy(ParticleEntity parent)
{
    constexpr size_t Most = 1024; // a frame
    Effect* effect = Find(parent);
    if (!effect || _destroying.size() >= Most) return false;
    effect->isDying = true;
    _destroying.push_back(parent);
    return true;
}

void ParticleEffectManagerSystem::Playback()
{
    _playing.swap(_commands);
    for (const Command& command : _playing)
        Play(command);
    _playing.clear();
    for (const ParticleEntity& ended : _ending)
        if (_effects.Has(ended.index, ended.version)) RemoveEffect(ended.index);
    _ending.clear();
    _effects.Pack();
    _emitters.Pack();
    _meshes.Pack();
}

void ParticleEffectManagerSystem::Play(const Command& command)
{
    const auto play = [&](auto& pool, DrawBatches& batches) {
        if (!pool.Has(command.index, command.version)) return batches.Leave(command.batch);
        auto& element = pool[command.index];
        switch (command.change)
        {
        case Change::End: return RemoveElement(command.isMesh, command.index);
        case Change::Keep: element.isKept = true; return;
        case Change::Restart:
            element.status.stopAction = ParticleEffectStopAction::Keep;
            element.status.Restart();
            element.isKept = element.restarts = false;
            if constexpr (requires { element.mostParticles; })
                element.mostParticles = element.status.asset->emitterData.calculatedMaxEmissionCount;
            [[fallthrough]];
        case Change::Join: batches.Leave(std::exchange(element.batch, command.batch)); return;
        }
    };
    command.isMesh ? play(_meshes, _meshBatches) : play(_emitters, _emitterBatches);
}

void ParticleEffectManagerSystem::RemoveElement(bool isMesh, uint32_t index)
{
    if (isMesh)
    {
        std::erase(_effects[_meshes[index].effect].meshes, index);
        _meshBatches.Leave(std::exchange(_meshes[index].batch, 0));
        return _meshes.Remove(index);
    }
    Emitting& emitter = _emitters[index];
    std::erase(_effects[emitter.effect].emitters, index);
    _emitterBatches.Leave(std::exchange(emitter.batch, 0));
    emitter.status.particles.Free();
    _emitters.Remove(index);
}

void ParticleEffectManagerSystem::RemoveEffect(uint32_t index)
{
    Effect& effect = _effects[index];
    while (!effect.emitters.empty())
        RemoveElement(false, effect.emitters.back());
    while (!effect.meshes.empty())
        RemoveElement(true, effect.meshes.back());
    effect.looks.clear();
    effect.asset = {};
    effect.joined.clear();
    _effects.Remove(index);
}

void ParticleEffectManagerSystem::ClearEffects()
{
    for (const uint32_t i : _effects.Order())
        if (!_effects[i].isPrototype) RemoveEffect(i);
    _commands.clear();
    _destroying.clear();
    _ending.clear();
    _emitterBatches.Clear();
    _meshBatches.Clear();
    _prepared.clear();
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
    const EmitterSteps steps = StepsOf(dt);
    for (const uint32_t i : effect->emitters)
        if (!_emitters[i].isKept) steps.Run(_emitters[i].status, effect->place, i);
    for (const uint32_t i : effect->meshes)
        if (!_meshes[i].isKept) _meshes[i].status.Cycle(dt);
}

EmitterStatus* ParticleEffectManagerSystem::EmitterOf(ParticleEntity parent, size_t i)
{
    const Effect* effect = Find(parent);
    return effect && i < effect->emitters.size() ? &_emitters[effect->emitters[i]].status : nullptr;
}

void ParticleEffectManagerSystem::TRS(ParticleEntity entity, glm::vec3 position, glm::quat rotation)
{
    if (Effect* effect = Find(entity)) effect->place = {position, rotation};
}

void ParticleEffectManagerSystem::Translate(ParticleEntity entity, glm::vec3 position)
{
    if (Effect* effect = Find(entity)) effect->place.position = position;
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
