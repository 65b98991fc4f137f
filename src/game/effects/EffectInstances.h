#pragma once
#include "effects/IParticleEffect.h"
#include "effects/legacy/ParticleSystem.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "runtime/FramePool.h"

namespace GameMain
{
// A copy of a template that holds particle systems, or one visual effect.
class EngineParticleEffect final : public IParticleEffect
{
public:
    explicit EngineParticleEffect(Ref<Object> entity);
    ~EngineParticleEffect() override { Platform::Destroy(_entity); }
    void Initialize() override { _time = 0; }
    bool IsAlive() const override;
    using IParticleEffect::SetTRS;
    void SetTRS(glm::vec3 position, glm::quat rotation, float scale) override;
    void OnUpdate() override;
    bool HasObjectPool() const override { return true; }
    void Hide() override { _entity->SetActive(false); }
    void Show() override { _entity->SetActive(true); }

private:
    Ref<Object> _entity;
    std::vector<Ref<ParticleSystem>> _particleSystems;
    Ref<VisualEffect> _visualEffect; // counts only without particle systems
    float _time = 0;                 // seconds that the manager has stepped it
};

// An effect of the particle runtime.
class LegacyParticleEffect final : public IParticleEffect
{
public:
    explicit LegacyParticleEffect(ParticleEntity entity) : _entity(entity) {}
    ~LegacyParticleEffect() override { Runtime().Destroy(_entity); }
    bool IsAlive() const override { return Runtime().IsAlive(_entity); }
    using IParticleEffect::SetTRS;
    void SetTRS(glm::vec3 position, glm::quat rotation, float scale) override;
    void SetIsGroundItem() override { Runtime().SetIsGroundItem(_entity); }
    bool HasObjectPool() const override { return false; }
    void Hide() override;
    void Show() override;

    static void* operator new(size_t size) { return FramePool::Take(size); } // they come and go with every hit
    static void operator delete(void* p, size_t size) { FramePool::Give(p, size); }

private:
    static ParticleEffectManagerSystem& Runtime() { return ParticleEffectManagerSystem::GetSingleton(); }
    void Scale(float scale);
    ParticleEntity _entity;
    float _scale = 1;
    bool _isHidden = false;
};
}
