#pragma once
#include "effects/FlyAsset.h"
#include "effects/FlyTarget.h"
#include "effects/FlyTrail.h"
#include "effects/runtime/ParticleEntity.h"
#include <set>

namespace GameMain
{
// One projectile, such as an arrow, a bolt or an orb. It moves and detects hits by itself. It has no object in the
// scene, only attached effects and ribbons. Its own forward direction is -z.
class FlyingInstance : public Living
{
public:
    FlyingInstance(int32_t id, const FlyEffect& flyData, glm::vec3 startPosition, std::shared_ptr<FlyTarget> target,
                   bool canAttack);
    ~FlyingInstance() { RemoveAttached(); }

    int32_t Id() const { return _id; }
    void SetOwner(uint32_t vid) { _ownerVID = vid; } // VID of the shooter, which it never hits
    void SetSkillIndex(uint32_t skillIndex) { _skillIndex = skillIndex; }
    void SetEventHandler(Ref<IFlyEventHandler> handler) { _handler = handler; }

    bool OnUpdate(double time, float deltaTime); // false = it had ended before
    void Explode(bool bomb);                     // ends it, with or without an explosion; ignored if it has ended
    void DrawTrails(const std::shared_ptr<const Material>& material) const;

    glm::vec3 Position() const { return _position; }
    glm::vec3 Velocity() const { return _velocity; }

    // Returns the shortest rotation between two directions of length 1. Between opposite ones, it turns around an
    // upright axis if possible.
    static glm::quat SafeRotationNormalizedArc(glm::vec3 from, glm::vec3 to);

private:
    struct AttachEffectInstance
    {
        const FlyAttachData* data;
        ParticleEntity particle;
        std::unique_ptr<FlyTrail> trail; // may be null
    };
    void SetTargetDirection();
    void AdjustDirectionForHoming(glm::vec3 target);
    void UpdateAttachInstance(double time, float deltaTime);
    bool HitsTarget(glm::vec3 before); // after a hit it may have ended: check _alive
    void HitAnother(glm::vec3 before, glm::vec3 step);
    bool HitsBackground(glm::vec3 before, glm::vec3 step) const;
    void Pierce(); // flies on, or ends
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
