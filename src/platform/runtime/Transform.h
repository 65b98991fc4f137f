#pragma once
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>

namespace Platform
{
// Position, rotation and scale. Left-handed: Y up, +Z forward, +X right; metres and degrees. Angles turn about z, then
// x, then y. Values that aren't finite are refused with a warning; a zero quaternion or direction counts as identity.
// The setters only store the value: the world matrix is computed when it is read after a change of this or a parent.
class Transform
{
public:
    glm::vec3 LocalPosition() const { return _position; }
    glm::quat LocalRotation() const { return _rotation; }
    glm::vec3 LocalScale() const { return _scale; }
    glm::vec3 LocalAngles() const; // degrees in [0, 360)
    void SetLocalPosition(glm::vec3 position);
    void SetLocalRotation(glm::quat rotation);
    void SetLocalScale(glm::vec3 scale);
    void SetLocalAngles(glm::vec3 degrees);

    glm::vec3 Position() const { return World()[3]; }
    glm::quat Rotation() const;
    glm::vec3 Scale() const; // exact unless a turned object is below an unevenly scaled one
    glm::vec3 Angles() const;
    void SetPosition(glm::vec3 position);
    void SetRotation(glm::quat rotation);
    void SetAngles(glm::vec3 degrees);

    glm::vec3 Forward() const { return Rotation() * glm::vec3(0, 0, 1); }
    glm::vec3 Up() const { return Rotation() * glm::vec3(0, 1, 0); }
    glm::vec3 Right() const { return Rotation() * glm::vec3(1, 0, 0); }
    void LookAt(glm::vec3 point, glm::vec3 up = {0, 1, 0});
    void Rotate(glm::vec3 axis, float degrees); // about a local axis

    const glm::mat4& World() const; // local to world
    glm::vec3 PointToWorld(glm::vec3 local) const { return World() * glm::vec4(local, 1); }
    glm::vec3 PointToLocal(glm::vec3 world) const;
    glm::vec3 DirectionToWorld(glm::vec3 local) const { return Rotation() * local; }
    glm::vec3 DirectionToLocal(glm::vec3 world) const { return glm::inverse(Rotation()) * world; }

protected:
    Transform() = default;
    // keepWorld: nothing moves on the screen, but an unevenly scaled parent may stretch a turned object.
    void SetParentTransform(const Transform* parent, bool keepWorld);

private:
    const Transform* _parentTransform = nullptr;
    glm::vec3 _position{0}, _scale{1};
    glm::quat _rotation{1, 0, 0, 0};
    mutable glm::mat4 _world{1};
    mutable uint32_t _version = 0;       // of _world; every computed matrix gets a new one
    mutable uint32_t _parentVersion = 0; // of the parent's matrix that _world was computed from
    mutable bool _changed = true;
};

glm::quat FromAngles(glm::vec3 degrees);
glm::vec3 ToAngles(glm::quat rotation);                              // degrees in [0, 360)
glm::quat LookRotation(glm::vec3 forward, glm::vec3 up = {0, 1, 0}); // identity for a zero direction
}
