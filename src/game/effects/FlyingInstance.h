#pragma once
#include "effects/FlyAsset.h"
#include "effects/FlyTarget.h"
#include "effects/FlyTrail.h"
#include "effects/runtime/ParticleEntity.h"
#include <set>

namespace GameMain
{
// One projectile: an arrow, a bolt, an orb. It flies by itself, looks for what it hits, and has no object in the scene, only
// effects and ribbons that go with it. Ahead is -z of its own.
class FlyingInstance : public Living
{
public:
    FlyingInstance(int32_t id, const FlyEffect& flyData, glm::vec3 startPosition, std::shared_ptr<FlyTarget> target, bool canAttack);
    ~FlyingInstance() { RemoveAttached(); }

    int32_t Id() const { return _id; }
    void SetOwner(uint32_t vid) { _ownerVID = vid; } // whom it never hits
    void SetSkillIndex(uint32_t skillIndex) { _skillIndex = skillIndex; }
    void SetEventHandler(Ref<IFlyEventHandler> handler) { _handler = handler; }

    bool OnUpdate(double time, float deltaTime); // false: it has ended before
    void Explode(bool bomb);                     // it ends, seen or not; nothing for one that has ended
    void DrawTrails(const std::shared_ptr<const Material>& material) const;

    glm::vec3 Position() const { return _position; }
    glm::vec3 Velocity() const { return _velocity; }

    // The shortest turn from one direction to another, both of length 1; half a turn upright when they are opposite.
    static glm::quat SafeRotationNormalizedArc(glm::vec3 from, glm::vec3 to);

private:
    struct AttachEffectInstance
    {
        const FlyAttachData* data;
        ParticleEntity particle;
        std::unique_ptr<FlyTrail> trail; // perhaps none
    };
    void SetTargetDirection();
    void AdjustDirectionForHoming(glm::vec3 target);
    void UpdateAttachInstance(double time, float deltaTime);
    bool HitsTarget(glm::vec3 before); // it ends or goes on: see whether it is alive
    void HitAnother(glm::vec3 before, glm::vec3 step);
    bool HitsBackground(glm::vec3 before, glm::vec3 step) const;
    void Pierce(); // or end
    void PlayHit() const;
    void Bomb();
    void RemoveAttached();
    void Tell(auto event, auto... arguments)
    {
        if (_handler) ((*_handler).*event)(arguments...);
    }

    const int32_t _id;
    const FlyEffect _flyData;
    glm::quat _rotation{1, 0, 0, 0}, _attachRotation{1, 0, 0, 0};
    const double _startTime;
    int32_t _pierceCount;
    uint32_t _skillIndex = 0, _ownerVID = 0;
    glm::vec3 _position, _velocity, _acceleration;
    const std::shared_ptr<FlyTarget> _target;
    float _remainingRange;
    std::vector<AttachEffectInstance> _attachEffectInstances;
    Ref<IFlyEventHandler> _handler;
    const bool _canAttack;
    bool _targetHitted = false, _alive = true;
    std::set<uint32_t> _hittedObjectSet; // besides the target
};
}
