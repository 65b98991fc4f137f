#pragma once
#include "core/MathExtensions.h"
#include "runtime/Ref.h"
#include <glm/vec3.hpp>

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// A push: a force becomes a way, over which the character slides while it lasts. In the world, y is up.
class PhysicsObject
{
public:
    static constexpr float EPSILON = 0.001f; // slower than this counts as stopped

    void Initialize() { *this = PhysicsObject(_actor); } // at rest
    void SetActorInstance(Ref<Actor> actor) { _actor = actor; }
    void SetDirection(glm::vec3 direction) { _direction = direction; }
    void IncreaseExternalForce(glm::vec3 basePosition, float force); // nothing if a wall is in the way
    void SetLastPosition(glm::vec3 offset, float blendingTime);      // slides so far, in so many seconds
    void Update(float elapsed);

    bool IsBlending() const;
    glm::vec3 GetLastPosition() const { return _lastPosition; } // how far it slides in all
    glm::vec3 GetMovement() const;                              // by the last update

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
