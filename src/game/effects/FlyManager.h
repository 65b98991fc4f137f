#pragma once
#include "core/Singleton.h"
#include "effects/FlyingInstance.h"
#include "runtime/Task.h"
#include <list>
#include <map>

namespace GameMain
{
class IActor;

// Projectiles that fly to a character or away from it.
OPEN_ENUMERATION(EnumFlyIndex, int32_t, FLY_NONE, FLY_EXP, FLY_HP_MEDIUM, FLY_HP_BIG, FLY_SP_SMALL, FLY_SP_MEDIUM,
                 FLY_SP_BIG, FLY_FIREWORK1, FLY_FIREWORK2, FLY_FIREWORK3, FLY_FIREWORK4, FLY_FIREWORK5, FLY_FIREWORK6,
                 FLY_FIREWORK_XMAS, FLY_CHAIN_LIGHTNING, FLY_HP_SMALL, FLY_SKILL_MUYEONG, FLY_SOUL)
OPEN_ENUMERATION(EnumIndexFlyType, int32_t, INDEX_FLY_TYPE_NORMAL, INDEX_FLY_TYPE_FIRE_CRACKER,
                 INDEX_FLY_TYPE_AUTO_FIRE)

// Manages all projectiles. They stand still while no map is ready. Tests replace this class by a derived one.
class FlyManager : public SingletonBehaviour<FlyManager>
{
public:
    // The target is shared: changing it later redirects the projectile. With canAttack, the projectile tells a
    // character that it has hit it.
    virtual Ref<FlyingInstance> CreateFlyingInstanceFlyTarget(const FlyEffect& fly, glm::vec3 startPosition,
                                                              std::shared_ptr<FlyTarget> target, bool canAttack);

    // Starts a projectile that the server names by its index, from one character to another. Fireworks rise beside the
    // first. Does nothing for an unknown one.
    virtual void CreateIndexedFly(EnumFlyIndex index, IActor& startActor, IActor& endActor);
    // The same to a position. Such projectiles start a unit lower.
    virtual void CreateIndexedFly(EnumFlyIndex index, IActor& startActor, glm::vec3 end);
    // Loads the projectile of an index. Later registrations of the same index are ignored.
    virtual void RegisterIndexedFlyData(EnumFlyIndex index, EnumIndexFlyType flyType, const std::string& fileName);
    virtual Task<> RegisterIndexedFlyDataAsync(EnumFlyIndex index, EnumIndexFlyType flyType, std::string fileName);

    virtual void Clear();
    const std::list<FlyingInstance>& Flights() const { return _flyInstances; } // the oldest first

    void FixedUpdate() override;
    void LateUpdate(float) override;

private:
    struct IndexedFlyData
    {
        EnumIndexFlyType type;
        Asset<FlyAsset> asset;
    };
    void Launch(EnumFlyIndex index, IActor& startActor, float height, std::shared_ptr<FlyTarget> target);

    int32_t _lastId = 0; // of the newest projectile
    std::list<FlyingInstance> _flyInstances;
    std::map<EnumFlyIndex, IndexedFlyData> _indexedFlyData;
    Asset<Material> _trailMaterial;
};
}
