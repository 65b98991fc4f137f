#pragma once
#include "core/MathExtensions.h"
#include "runtime/Ref.h"
#include <glm/vec3.hpp>

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// A push. A force becomes an offset, over which the character slides for a while. Coordinates are those of the scene, y
// is up.
class PhysicsObject
{
public:
    static constexpr float EPSILON = 0.001f; // slower than this counts as stopped

    void Initialize() { *this = PhysicsObject(_actor); } // at rest
    void SetActorInstance(Ref<Actor> actor) { _actor = actor; }
    void SetDirection(glm::vec3 direction) { _direction = direction; }
    void IncreaseExternalForce(glm::vec3 basePosition, float force); // doesn't push if a wall is in the way
    void SetLastPosition(glm::vec3 offset, float blendingTime);      // slides by `offset` in so many seconds
    void Update(float elapsed);

    bool IsBlending() const;
    glm::vec3 GetLastPosition() const { return _lastPosition; } // the whole offset
    glm::vec3 GetMovement() const;                              // movement of the last update

    PhysicsObject() = default;

private:
    explicit PhysicsObject(Ref<Actor> actor) : _actor(actor) {}
    void Accumulate(glm::vec3& position);

    Ref<Actor> _actor;
    float _mass = 10, _friction = 0.3f;
    glm::vec3 _direction{0}, _velocity{0}, _lastPosition{0};
    EaseOutInterpolation _pushing[3]; // x, y, z
};
}
