#pragma once
#include "actors/PointInstance.h"
#include "physics/Collider.h"

// Obstacles for a sphere that moves from its LastPosition to its Position. Each is made from a collider for a single
// test.
//
//     GetCollisionMovementAdjust      the offset that has to be added to the movement
//     MovementCollisionDynamicSphere  whether the movement runs into the obstacle
//     CollisionDynamicSphere          whether the sphere touches the obstacle
namespace GameMain
{
// The defaults of all shapes. A shape is only made for a sphere that touches it already.
struct TouchedCollisionInstance
{
    static glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance&) { return {0, 0, 0}; }
    static bool MovementCollisionDynamicSphere(const DynamicSphereInstance&) { return true; }
    static bool CollisionDynamicSphere(const DynamicSphereInstance&) { return true; }
};

// A round obstacle. The sphere slides past on the side where it is.
struct SphereCollisionInstance : TouchedCollisionInstance
{
    explicit SphereCollisionInstance(glm::vec3 centre) : Centre(centre) {}
    glm::vec3 Centre;
    glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const;
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const; // true if it comes closer
};

// A box with any rotation.
struct OBBCollisionInstance : TouchedCollisionInstance
{
    explicit OBBCollisionInstance(const BoxCollider& collider);
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const;

private:
    glm::mat4 _toBox;     // from the scene
    glm::vec3 _min, _max; // corners in the box's own space
    glm::vec3 _scale;     // of the box in the scene
};

// A box so flat that it counts as a rectangle without thickness, such as a floor.
struct PlaneCollisionInstance : TouchedCollisionInstance
{
    static constexpr float MaxHeight = 0.11f; // units; higher boxes use OBBCollisionInstance
    explicit PlaneCollisionInstance(const BoxCollider& collider);
    glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const; // draws the sphere to the plane
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const;

private:
    float SignedDistance(glm::vec3 point) const { return glm::dot(_normal, point - _quad0); }
    glm::vec3 _quad0, _quad3; // opposite corners
    glm::vec3 _normal;
    glm::vec3 _insideVector[4]; // from each edge inwards; the first two edges meet at _quad0, the others at _quad3
};

// A box along the axes. A sphere that touches it runs into it.
struct AABBCollisionInstance : TouchedCollisionInstance
{
    explicit AABBCollisionInstance(const BoxCollider&) {}
};

// Base class for shapes whose kind is only known at run time. Nothing derives from it yet: the types above are values
// for a single test.
class BaseCollisionInstance
{
public:
    virtual ~BaseCollisionInstance() = default;
    glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const
    {
        return OnGetCollisionMovementAdjust(sphere);
    }
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const
    {
        return OnMovementCollisionDynamicSphere(sphere);
    }
    bool CollisionDynamicSphere(const DynamicSphereInstance& sphere) const { return OnCollisionDynamicSphere(sphere); }
    void Destroy() {} // doesn't call OnDestroy()

protected:
    virtual glm::vec3 OnGetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const = 0;
    virtual bool OnMovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const = 0;
    virtual bool OnCollisionDynamicSphere(const DynamicSphereInstance& sphere) const = 0;
    virtual void OnDestroy() = 0;
};
}
