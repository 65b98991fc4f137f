#pragma once
#include "actors/PointInstance.h"
#include "physics/Collider.h"

// What stands in the way of a sphere that goes from its last position to its position. Made from a collider for one test.
namespace GameMain
{
// Anything round: the sphere slides past it, on the side on which it is.
struct SphereCollisionInstance
{
    glm::vec3 Centre{0};
    glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const; // to add to the movement
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const;  // true: it comes closer
};

// A box as it stands, turned or not.
struct OBBCollisionInstance
{
    explicit OBBCollisionInstance(const BoxCollider& collider);
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const;

private:
    glm::mat4 _toBox;
    glm::vec3 _low, _high, _scale;
};

// A flat box: the sphere is drawn towards it.
struct PlaneCollisionInstance
{
    static constexpr float MostHeight = 0.11f; // higher ones are boxes
    explicit PlaneCollisionInstance(const BoxCollider& collider);
    glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const;
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const;

private:
    float DistanceOf(glm::vec3 point) const { return glm::dot(_normal, point - _quad0); }
    glm::vec3 _quad0, _quad3, _normal;
    glm::vec3 _insideVector[4]; // from each edge into it
};
}
