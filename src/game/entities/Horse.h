#pragma once
#include "runtime/Ref.h"
#include <glm/vec3.hpp>

namespace Platform
{
class Object;
}

namespace GameMain
{
class Actor;
using Platform::Object;
using Platform::Ref;

// The level of a mount decides what its rider can do: 1 = only ride, 2 = also attack, 3 = also use skills.
class Mount
{
public:
    // Returns 0 if the race isn't a mount. With `isNew`, the nine horses of the first version count as none, too.
    static int32_t GetMountLevelByVnum(uint32_t race, bool isNew);
};

// The mount of an entity, with an actor of its own in the scene.
struct Horse
{
    Horse() = default;
    Horse(uint32_t vid, Ref<Object> parent) : _parent(parent), _vid(vid) {}

    bool Create(glm::vec3 position, uint32_t race); // false for an unknown race
    void Destroy();
    void Leave();                                   // the horse stays where it is and fades out
    bool IsMounting() const { return _isMounting; } // whether the entity has a mount
    Ref<Actor> GetActor() const { return _actor; }
    void SetMoveSpeed(uint32_t percent) const;
    void SetAttackSpeed(uint32_t percent) const;
    int32_t GetLevel() const;
    bool IsNewMount() const; // of a later version, and of level 2 or 3
    bool CanUseSkill() const { return !_isMounting || GetLevel() >= 3; }
    bool CanAttack() const { return !_isMounting || GetLevel() >= 2; }

private:
    bool _isMounting = false;
    Ref<Actor> _actor;
    Ref<Object> _sceneObject, _parent;
    uint32_t _vid = 0; // the rider's
};
}
