#include "actors/CollisionShapes.h"
#include "runtime/Object.h"

namespace GameMain
{
static glm::vec3 DirectionOf(glm::vec3 way)
{
    const float length = glm::length(way);
    return length > 1e-5f ? way / length : glm::vec3(0);
}

glm::vec3 SphereCollisionInstance::GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const
{
    constexpr float ReduceMove = 0.5f;
    const glm::vec3 ahead = DirectionOf(sphere.Position - sphere.LastPosition), side(-ahead.z, 0, ahead.x);
    return side * (glm::dot(sphere.Position - Centre, side) > 0 ? ReduceMove : -ReduceMove);
}

bool SphereCollisionInstance::MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const
{
    return glm::distance(Centre, sphere.Position) < glm::distance(Centre, sphere.LastPosition);
}

OBBCollisionInstance::OBBCollisionInstance(const BoxCollider& collider)
{
    const glm::mat4& world = collider.Host()->World();
    const glm::vec3 half = glm::abs(collider.Size()) * 0.5f;
    _toBox = glm::inverse(world);
    _low = collider.Centre() - half;
    _high = collider.Centre() + half;
    _scale = {glm::length(glm::vec3(world[0])), glm::length(glm::vec3(world[1])), glm::length(glm::vec3(world[2]))};
}

bool OBBCollisionInstance::MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const
{
    const glm::vec3 position = _toBox * glm::vec4(sphere.Position, 1);
    return glm::length((position - glm::clamp(position, _low, _high)) * _scale) <= sphere.Radius;
}

PlaneCollisionInstance::PlaneCollisionInstance(const BoxCollider& collider)
{
    const float a = collider.Size().x / 2, b = collider.Size().z / 2;
    const auto corner = [&](float x, float z) {
        return collider.Host()->PointToWorld(collider.Centre() + glm::vec3(x, 0, z));
    };
    _quad0 = corner(-a, -b);
    _quad3 = corner(a, b);
    const glm::vec3 quad1 = corner(a, -b), quad2 = corner(-a, b);
    const glm::vec3 e1 = DirectionOf(quad1 - _quad0), e2 = DirectionOf(quad2 - _quad0),
                    e3 = DirectionOf(quad1 - _quad3), e4 = DirectionOf(quad2 - _quad3);
    _normal = DirectionOf(glm::cross(e1, e2));
    _insideVector[0] = glm::cross(_normal, e1);
    _insideVector[1] = glm::cross(e2, _normal);
    _insideVector[2] = glm::cross(e3, _normal);
    _insideVector[3] = glm::cross(_normal, e4);
}

glm::vec3 PlaneCollisionInstance::GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const
{
    return _normal * -glm::clamp(DistanceOf(sphere.Position) - sphere.Radius, 0.0f, sphere.Radius);
}

bool PlaneCollisionInstance::MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const
{
    if (std::abs(DistanceOf(sphere.Position)) > sphere.Radius) return false;
    const glm::vec3 from0 = sphere.Position - _quad0, from3 = sphere.Position - _quad3;
    return glm::dot(from0, _insideVector[0]) > -sphere.Radius && glm::dot(from0, _insideVector[1]) > -sphere.Radius &&
           glm::dot(from3, _insideVector[2]) > -sphere.Radius && glm::dot(from3, _insideVector[3]) > -sphere.Radius;
}
}
