#pragma once
#include "core/MathExtensions.h"
#include "runtime/Ref.h"
#include <glm/vec3.hpp>

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// A push. A force becomes an offset by which the character slides for a while. "Last position" is the game's name for
// the end of that offset, relative to its start.
class PhysicsObject
{
public:
    static constexpr float EPSILON = 0.001f; // slower than this counts as stopped

    void Initialize() { *this = PhysicsObject(_actor); } // ends the push
    void SetActorInstance(Ref<Actor> actor) { _actor = actor; }
    void SetDirection(glm::vec3 direction) { _direction = direction; } // of the next push
    // Pushes from `basePosition` in that direction, unless a wall is in the way.
    void IncreaseExternalForce(glm::vec3 basePosition, float force);
    void SetLastPosition(glm::vec3 offset, float blendingTime); // slides by `offset` in so many seconds
    void Update(float elapsed);

    bool IsBlending() const; // sliding
    glm::vec3 GetLastPosition() const { return _offset; }
    glm::vec3 GetMovement() const; // during the last update

    PhysicsObject() = default;

private:
    explicit PhysicsObject(Ref<Actor> actor) : _actor(actor) {}
    void Accumulate(glm::vec3& position); // one step of the push

    Ref<Actor> _actor;
    float _mass = 10, _friction = 0.3f;
    glm::vec3 _direction{0}, _velocity{0}; // while a push is computed
    glm::vec3 _offset{0};
    EaseOutInterpolation _slide[3]; // x, y, z; from 0 to the offset
};
}
