#pragma once
#include "actors/PointInstance.h"
#include "physics/Collider.h"

// Obstacles for a sphere that moves from its last position to its position. Each is made from a collider for a single
// test.
namespace GameMain
{
// The default answers of a shape: the sphere already touches it.
struct TouchedCollisionInstance
{
    // To add to the movement.
    static glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance&) { return {0, 0, 0}; }
    // Whether it runs into the shape.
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
    glm::mat4 _toBox;
    glm::vec3 _low, _high, _scale;
};

// A flat box. It draws the sphere towards it.
struct PlaneCollisionInstance : TouchedCollisionInstance
{
    static constexpr float MostHeight = 0.11f; // units; higher boxes use OBBCollisionInstance
    explicit PlaneCollisionInstance(const BoxCollider& collider);
    glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const;
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const;

private:
    float DistanceOf(glm::vec3 point) const { return glm::dot(_normal, point - _quad0); }
    glm::vec3 _quad0, _quad3, _normal;
    glm::vec3 _insideVector[4]; // from each edge inwards
};

// A box along the axes. A sphere that touches it runs into it.
struct AABBCollisionInstance : TouchedCollisionInstance
{
    explicit AABBCollisionInstance(const BoxCollider&) {}
};

// Base class for shapes whose kind is only known at run time. The types above are values for a single test.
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
    void Destroy() {}

protected:
    virtual glm::vec3 OnGetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const = 0;
    virtual bool OnMovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const = 0;
    virtual bool OnCollisionDynamicSphere(const DynamicSphereInstance& sphere) const = 0;
    virtual void OnDestroy() = 0;
};
}
