#pragma once
#include "core/Namespaces.h"
#include "runtime/Ref.h"
#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>

namespace GameMain
{
// A running visual effect, independent of the system that plays it. EffectManager creates and destroys them; all others
// hold a Ref.
class IParticleEffect
{
public:
    virtual ~IParticleEffect() = default;

    virtual void Initialize() {}
    virtual bool IsAlive() const = 0; // something of it still plays
    void SetTRS(glm::vec3 position) { SetTRS(position, glm::quat(1, 0, 0, 0), 1); }
    virtual void SetTRS(glm::vec3 position, glm::quat rotation, float scale) = 0;
    virtual void SetIsGroundItem() {}       // marks it as part of loot, which players may hide
    virtual void OnUpdate() {}              // once a frame, by the manager
    virtual bool HasObjectPool() const = 0; // true for a copy of a template; nothing uses it yet
    virtual void Hide() = 0;
    virtual void Show() = 0;

    bool IsDestroyOnEnd = false;
    Lifetime Life;
};
}
