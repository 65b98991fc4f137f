#include "actors/CollisionShapes.h"
#include "core/MathExtensions.h"
#include "runtime/Object.h"

namespace GameMain
{
glm::vec3 SphereCollisionInstance::GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const
{
    constexpr float SideStep = 0.5f; // units
    const glm::vec3 ahead = NormalizedOrZero(sphere.Position - sphere.LastPosition);
    const glm::vec3 side(-ahead.z, 0, ahead.x);
    const bool isOnThatSide = glm::dot(sphere.Position - Centre, side) > 0;
    return side * (isOnThatSide ? SideStep : -SideStep);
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
    _min = collider.Centre() - half;
    _max = collider.Centre() + half;
    _scale = {glm::length(glm::vec3(world[0])), glm::length(glm::vec3(world[1])), glm::length(glm::vec3(world[2]))};
}

bool OBBCollisionInstance::MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const
{
    const glm::vec3 centre = _toBox * glm::vec4(sphere.Position, 1), nearest = glm::clamp(centre, _min, _max);
    return glm::length((centre - nearest) * _scale) <= sphere.Radius;
}

PlaneCollisionInstance::PlaneCollisionInstance(const BoxCollider& collider)
{
    const float halfWidth = collider.Size().x / 2, halfDepth = collider.Size().z / 2;
    const auto corner = [&](float x, float z) {
        return collider.Host()->PointToWorld(collider.Centre() + glm::vec3(x, 0, z));
    };
    _quad0 = corner(-halfWidth, -halfDepth);
    _quad3 = corner(halfWidth, halfDepth);
    const glm::vec3 quad1 = corner(halfWidth, -halfDepth), quad2 = corner(-halfWidth, halfDepth);
    const glm::vec3 edge01 = NormalizedOrZero(quad1 - _quad0), edge02 = NormalizedOrZero(quad2 - _quad0);
    const glm::vec3 edge31 = NormalizedOrZero(quad1 - _quad3), edge32 = NormalizedOrZero(quad2 - _quad3);
    _normal = NormalizedOrZero(glm::cross(edge01, edge02));
    _insideVector[0] = glm::cross(_normal, edge01);
    _insideVector[1] = glm::cross(edge02, _normal);
    _insideVector[2] = glm::cross(edge31, _normal);
    _insideVector[3] = glm::cross(_normal, edge32);
}

// The surface of the box is half its height away from the plane, so a sphere that touches the box may not reach the
// plane. Below a floor, where _normal points, this offset closes that gap, so that the next test finds the contact.
// Above, it is 0: a character that only stands on the floor isn't stopped.
glm::vec3 PlaneCollisionInstance::GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const
{
    return _normal * -glm::clamp(SignedDistance(sphere.Position) - sphere.Radius, 0.0f, sphere.Radius);
}

bool PlaneCollisionInstance::MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const
{
    if (std::abs(SignedDistance(sphere.Position)) > sphere.Radius) return false;
    const glm::vec3 from0 = sphere.Position - _quad0, from3 = sphere.Position - _quad3;
    const float distances[] = {glm::dot(from0, _insideVector[0]), glm::dot(from0, _insideVector[1]),
                               glm::dot(from3, _insideVector[2]), glm::dot(from3, _insideVector[3])};
    return std::ranges::all_of(distances, [&](float distance) { return distance > -sphere.Radius; });
}
}
