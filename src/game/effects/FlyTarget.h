#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include "runtime/Ref.h"
#include <glm/vec3.hpp>
#include <vector>

namespace GameMain
{
struct FlyTarget;

// Something that projectiles can follow, such as a character. It knows the FlyTargets that follow it, and tells them
// when it leaves.
class IFlyTargetableObject
{
public:
    virtual ~IFlyTargetableObject() { ClearFlyTargeter(); }
    virtual glm::vec3 OnGetFlyTargetPosition() const = 0; // where projectiles aim
    virtual void OnShootDamage() {}                       // a projectile that can attack has hit it
    void ClearFlyTargeter();                              // frees all FlyTargets; called when it leaves the world
    void AddFlyTargeter(FlyTarget& fly);
    void RemoveFlyTargeter(FlyTarget& fly);

private:
    std::vector<FlyTarget*> _targeters; // those that follow it; each removes itself when it is destroyed
};

enum class EnumFlyTargetType : int32_t { TYPE_NONE, TYPE_OBJECT, TYPE_POSITION };

// The target of a projectile: a character or a position. When the character leaves, its last position remains. A copy
// follows the same character independently.
struct FlyTarget
{
    FlyTarget() = default;
    explicit FlyTarget(IFlyTargetableObject& object);
    explicit FlyTarget(glm::vec3 position) : _position(position), _type(EnumFlyTargetType::TYPE_POSITION) {}
    FlyTarget(const FlyTarget& other) { *this = other; }
    FlyTarget& operator=(const FlyTarget& other);
    ~FlyTarget() { Clear(); }

    glm::vec3 TargetPosition();
    EnumFlyTargetType GetType() const { return _type; }
    bool IsValidTarget() const { return _type != EnumFlyTargetType::TYPE_NONE; }
    bool IsObject() const { return _type == EnumFlyTargetType::TYPE_OBJECT; }
    bool IsPosition() const { return _type == EnumFlyTargetType::TYPE_POSITION; }
    IFlyTargetableObject* GetFlyTarget() const { return _object; } // null unless it follows a character
    void Clear();                                                  // the last position is kept
    void NotifyTargetClear();                                      // called by the object when it leaves

private:
    glm::vec3 _position{0};
    IFlyTargetableObject* _object = nullptr;
    EnumFlyTargetType _type = EnumFlyTargetType::TYPE_NONE;
};

// Receives the events of a shot. The projectile reports only explosions; the shooting character reports the rest.
class IFlyEventHandler
{
public:
    virtual ~IFlyEventHandler() = default;
    virtual void OnSetFlyTarget() {}
    virtual void OnShoot(uint32_t /*skillIndex*/) {}
    virtual void OnNoTarget() {}
    virtual void OnNoArrow() {}
    virtual void OnExplodingOutOfRange() {}
    virtual void OnExplodingAtBackground() {}
    virtual void OnExplodingAtAnotherTarget(uint32_t /*skillIndex*/, uint32_t /*vid*/) {}
    virtual void OnExplodingAtTarget(uint32_t /*skillIndex*/) {}
    Lifetime Life;
};
}
