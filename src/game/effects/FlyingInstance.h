#pragma once
#include "effects/FlyAsset.h"
#include "effects/FlyTarget.h"
#include "effects/FlyTrail.h"
#include "effects/runtime/ParticleEntity.h"
#include <set>

namespace GameMain
{
// A projectile, such as an arrow or an orb. It moves and detects hits by itself. It has no object in the scene, only
// attached effects and ribbons. Its own forward direction is -z.
class FlyingInstance : public Referable
{
public:
    FlyingInstance(int32_t id, const FlyEffect& flyData, glm::vec3 startPosition, std::shared_ptr<FlyTarget> target,
                   bool canAttack);
    ~FlyingInstance() { RemoveAttached(); }

    int32_t Id() const { return _id; }
    void SetOwner(uint32_t vid) { _ownerVID = vid; } // VID of the shooter, which it never hits
    void SetSkillIndex(uint32_t skillIndex) { _skillIndex = skillIndex; }
    void SetEventHandler(Ref<IFlyEventHandler> handler) { _handler = handler; }

    bool OnUpdate(double time, float deltaTime); // false = can be removed; after a hit, only the next call says so
    void Explode(bool bomb = true);              // ends it, with or without the effects of an explosion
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
    void RotateAttached(float deltaTime);
    void UpdateAttachInstance(double time, float deltaTime);
    // `before` is the position before the current step. After a hit the projectile may have ended, see _isAlive.
    bool HitTarget(glm::vec3 before); // returns whether it has hit
    void HitAnother(glm::vec3 before, glm::vec3 step);
    bool HitsBackground(glm::vec3 before, glm::vec3 step) const;
    void PierceOrExplode();
    void PlayHitSound() const;
    void ShowExplosion();
    void RemoveAttached();
    void Notify(auto event, auto... arguments)
    {
        if (_handler) ((*_handler).*event)(arguments...);
    }

    const int32_t _id;
    const FlyEffect _flyData;
    glm::quat _rotation{1, 0, 0, 0};       // its flight direction
    glm::quat _attachRotation{1, 0, 0, 0}; // of the attached effects around it
    const double _startTime;
    int32_t _pierceCount; // how many more characters it can fly through
    uint32_t _skillIndex = 0, _ownerVID = 0;
    glm::vec3 _position, _velocity, _acceleration;
    const std::shared_ptr<FlyTarget> _target;
    float _remainingRange;
    std::vector<AttachEffectInstance> _attachEffectInstances;
    Ref<IFlyEventHandler> _handler;
    const bool _canAttack; // tells its target that it was hit
    bool _hasHitTarget = false, _isAlive = true;
    std::set<uint32_t> _hitVids; // characters found by HitAnother(), which can include the target
};
}
