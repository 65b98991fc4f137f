#pragma once
#include "core/Names.h"
#include <glm/vec3.hpp>
#include <vector>

namespace GameMain
{
// The push that slides a character aside. As it stands here nobody is pushed.
class PhysicsObject
{
public:
    void Update(float /*elapsed*/) {}
    bool IsBlending() const { return false; }
    glm::vec3 GetMovement() const { return glm::vec3(0); } // of the last update
};

// A sphere of a body in the world, and where it was before.
struct DynamicSphereInstance
{
    glm::vec3 Position{0}, LastPosition{0};
    glm::vec3 BasePosition{0}; // seen from its bone or the actor
    float Radius = 0;
};
struct PointInstance
{
    std::vector<DynamicSphereInstance> SphereInstances;
};
}
