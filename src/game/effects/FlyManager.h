#pragma once
#include "core/Singleton.h"
#include "effects/FlyAsset.h"
#include "effects/FlyTarget.h"
#include "runtime/Routine.h"

namespace GameMain
{
class IActor;

// What flies to a character or away from it.
OPEN_ENUMERATION(EnumFlyIndex, int32_t, FLY_NONE, FLY_EXP, FLY_HP_MEDIUM, FLY_HP_BIG, FLY_SP_SMALL, FLY_SP_MEDIUM, FLY_SP_BIG, FLY_FIREWORK1, FLY_FIREWORK2,
                 FLY_FIREWORK3, FLY_FIREWORK4, FLY_FIREWORK5, FLY_FIREWORK6, FLY_FIREWORK_XMAS, FLY_CHAIN_LIGHTNING, FLY_HP_SMALL, FLY_SKILL_MUYEONG, FLY_SOUL)
OPEN_ENUMERATION(EnumIndexFlyType, int32_t, INDEX_FLY_TYPE_NORMAL, INDEX_FLY_TYPE_FIRE_CRACKER, INDEX_FLY_TYPE_AUTO_FIRE)

// One projectile: an arrow, a bolt, an orb.
class FlyingInstance : public Living
{
public:
    void SetOwner(uint32_t vid) { _ownerVID = vid; } // whom it never hits
    void SetSkillIndex(uint32_t skillIndex) { _skillIndex = skillIndex; }
    void SetEventHandler(Ref<IFlyEventHandler> handler) { _handler = handler; }

private:
    uint32_t _ownerVID = 0, _skillIndex = 0;
    Ref<IFlyEventHandler> _handler;
};

// All projectiles. As it stands here nothing flies; tests put their own in its place by deriving from it.
class FlyManager : public SingletonBehaviour<FlyManager>
{
public:
    // The target is shared: whoever changes it later leads the projectile elsewhere. One that can attack tells a character
    // that it has hit it. Null when nothing flies.
    virtual Ref<FlyingInstance> CreateFlyingInstanceFlyTarget(const FlyEffect& /*fly*/, glm::vec3 /*startPosition*/, std::shared_ptr<FlyTarget> /*target*/,
                                                              bool /*canAttack*/)
    { return {}; }
    virtual void CreateIndexedFly(EnumFlyIndex /*index*/, IActor& /*startActor*/, IActor& /*endActor*/) {} // those that the server names
    virtual void Clear() {}
};
}
