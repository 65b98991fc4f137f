#pragma once
#include "actors/PointInstance.h"
#include "physics/Collider.h"

// What stands in the way of a sphere that goes from its last position to its position. Made from a collider for one test.
namespace GameMain
{
// What a shape answers unless it knows better: the sphere touches it already.
struct TouchedCollisionInstance
{
    static glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance&) { return {0, 0, 0}; } // to add to the movement
    static bool MovementCollisionDynamicSphere(const DynamicSphereInstance&) { return true; }       // it runs into the shape
    static bool CollisionDynamicSphere(const DynamicSphereInstance&) { return true; }
};

// Anything round: the sphere slides past it, on the side on which it is.
struct SphereCollisionInstance : TouchedCollisionInstance
{
    explicit SphereCollisionInstance(glm::vec3 centre) : Centre(centre) {}
    glm::vec3 Centre;
    glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const;
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const; // true: it comes closer
};

// A box as it stands, turned or not.
struct OBBCollisionInstance : TouchedCollisionInstance
{
    explicit OBBCollisionInstance(const BoxCollider& collider);
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const;

private:
    glm::mat4 _toBox;
    glm::vec3 _low, _high, _scale;
};

// A flat box: the sphere is drawn towards it.
struct PlaneCollisionInstance : TouchedCollisionInstance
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

// A box that lies along the axes: whoever touches it runs into it.
struct AABBCollisionInstance : TouchedCollisionInstance
{
    explicit AABBCollisionInstance(const BoxCollider&) {}
};

// For shapes of a kind that is only known when the program runs. Those above are values, made for one test.
class BaseCollisionInstance
{
public:
    virtual ~BaseCollisionInstance() = default;
    glm::vec3 GetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const { return OnGetCollisionMovementAdjust(sphere); }
    bool MovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const { return OnMovementCollisionDynamicSphere(sphere); }
    bool CollisionDynamicSphere(const DynamicSphereInstance& sphere) const { return OnCollisionDynamicSphere(sphere); }
    void Destroy() {}

protected:
    virtual glm::vec3 OnGetCollisionMovementAdjust(const DynamicSphereInstance& sphere) const = 0;
    virtual bool OnMovementCollisionDynamicSphere(const DynamicSphereInstance& sphere) const = 0;
    virtual bool OnCollisionDynamicSphere(const DynamicSphereInstance& sphere) const = 0;
    virtual void OnDestroy() = 0;
};
}
