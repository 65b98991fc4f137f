#pragma once
#include "effects/IParticleEffect.h"
#include "effects/legacy/ParticleSystem.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "runtime/FramePool.h"

namespace GameMain
{
// Knows how long an effect made of scene objects lives. It consists of the particle systems of an object and its
// children, or of a single visual effect.
class EngineEffectParts
{
public:
    EngineEffectParts() = default;
    explicit EngineEffectParts(const Ref<Object>& entity);
    void Start() const; // call it when they play; makes a visual effect visible from the first frame on
    void Initialize() { _time = 0; }
    bool IsAlive() const;
    void OnUpdate();

private:
    std::vector<Ref<ParticleSystem>> _particleSystems;
    Ref<VisualEffect> _visualEffect; // used only without particle systems
    float _time = 0;                 // seconds since Initialize()
};

// Belongs to the root object of an effect's template. The owner of a copy updates, queries and places it.
class EffectInstance final : public Component
{
public:
    void Created() override { _parts = EngineEffectParts(Host()); }
    void Started() override { _parts.Start(); }
    void Initialize() { _parts.Initialize(); }
    bool IsAlive() const { return _parts.IsAlive(); }
    void OnUpdate() { _parts.OnUpdate(); }
    void SetParent(Ref<Object> target, bool worldPositionStays) { Host()->SetParent(target, worldPositionStays); }
    void SetPosition(glm::vec3 position) { Host()->SetPosition(position); }
    void SetRotation(glm::quat rotation) { Host()->SetRotation(rotation); }

private:
    EngineEffectParts _parts;
};

// A copy of a template that holds particle systems, or one visual effect.
class EngineParticleEffect final : public IParticleEffect
{
public:
    explicit EngineParticleEffect(Ref<Object> entity) : _entity(entity), _parts(entity) { _parts.Start(); }
    ~EngineParticleEffect() override { Platform::Destroy(_entity); }
    Ref<Object> GetEntity() const { return _entity; }
    void Initialize() override { _parts.Initialize(); }
    bool IsAlive() const override { return _parts.IsAlive(); }
    using IParticleEffect::SetTRS;
    void SetTRS(glm::vec3 position, glm::quat rotation, float scale) override;
    void OnUpdate() override { _parts.OnUpdate(); }
    bool HasObjectPool() const override { return true; }
    void Hide() override { _entity->SetActive(false); }
    void Show() override { _entity->SetActive(true); }

private:
    Ref<Object> _entity;
    EngineEffectParts _parts;
};

// An effect of the particle runtime. In spite of its name, this is the usual kind: it plays all .mse files.
class LegacyParticleEffect final : public IParticleEffect
{
public:
    explicit LegacyParticleEffect(ParticleEntity entity) : _entity(entity) {}
    ~LegacyParticleEffect() override { Runtime().Destroy(_entity); }
    ParticleEntity GetEntity() const { return _entity; }
    bool IsAlive() const override { return Runtime().IsAlive(_entity); }
    using IParticleEffect::SetTRS;
    void SetTRS(glm::vec3 position, glm::quat rotation, float scale) override;
    void SetIsGroundItem() override { Runtime().SetIsGroundItem(_entity); }
    bool HasObjectPool() const override { return false; }
    void Hide() override;
    void Show() override;

    static void* operator new(size_t size) { return FramePool::Allocate(size); } // created and destroyed with every hit
    static void operator delete(void* p, size_t size) { FramePool::Free(p, size); }

private:
    static ParticleEffectManagerSystem& Runtime() { return ParticleEffectManagerSystem::GetSingleton(); }
    void Scale(float scale);
    ParticleEntity _entity;
    float _scale = 1;
    bool _isHidden = false;
};
}
