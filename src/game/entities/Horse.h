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

// What a rider may do is the level of his mount: 1 only carries him, 2 lets him fight, 3 lets him use skills, too.
class Mount
{
public:
    static int32_t GetMountLevelByVnum(uint32_t race, bool isNew); // new ones: 0 for the nine of the old stable
};

// The mount of one entity, as a character of its own in the scene.
struct Horse
{
    Horse() = default;
    Horse(uint32_t vid, Ref<Object> parent) : _parent(parent), _vid(vid) {}

    bool Create(glm::vec3 position, uint32_t race); // false: there is no such race
    void Destroy();
    void Leave(); // it stays where it is and fades
    bool IsMounting() const { return _isMounting; }
    Ref<Actor> GetActor() const { return _actor; }
    void SetMoveSpeed(uint32_t percent) const;
    void SetAttackSpeed(uint32_t percent) const;
    int32_t GetLevel() const;
    bool IsNewMount() const;
    bool CanUseSkill() const { return !_isMounting || GetLevel() > 2; }
    bool CanAttack() const { return !_isMounting || GetLevel() >= 2; }

private:
    bool _isMounting = false;
    Ref<Actor> _actor;
    Ref<Object> _sceneObject, _parent;
    uint32_t _vid = 0; // the rider's
};
}
