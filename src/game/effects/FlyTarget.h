#pragma once
#include "core/Names.h"
#include "runtime/Enumeration.h"
#include "runtime/Ref.h"
#include <glm/vec3.hpp>
#include <vector>

namespace GameMain
{
struct FlyTarget;

// Somebody at whom projectiles fly: characters. They know the targets that follow them, and tell them when they leave.
class IFlyTargetableObject
{
public:
    virtual ~IFlyTargetableObject() { ClearFlyTargeter(); }
    virtual glm::vec3 OnGetFlyTargetPosition() const = 0; // where projectiles aim
    virtual void OnShootDamage() {}                       // one that may attack has hit it
    void ClearFlyTargeter();                              // it leaves the world
    void AddFlyTargeter(FlyTarget& fly);
    void RemoveFlyTargeter(FlyTarget& fly);

private:
    std::vector<FlyTarget*> _targeters; // each leaves the list when it dies
};

enum class EnumFlyTargetType : int32_t { TYPE_NONE, TYPE_OBJECT, TYPE_POSITION };

// What a projectile flies at: a character, or a place. When the character leaves, its last place remains. A copy follows the
// same character by itself.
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
    IFlyTargetableObject* GetFlyTarget() const { return _object; } // none unless it follows somebody
    void Clear();                                                  // the last place is kept
    void NotifyTargetClear();                                      // by the object, which leaves

private:
    glm::vec3 _position{0};
    IFlyTargetableObject* _object = nullptr;
    EnumFlyTargetType _type = EnumFlyTargetType::TYPE_NONE;
};

// Who wants to know how a shot ends. A flight tells only that it bursts, the character that shoots the rest.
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
