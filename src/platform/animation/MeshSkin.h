#pragma once
#include "animation/Skeleton.h"

namespace Platform
{
// The bones that a mesh hangs on: its corners count them as they stand here.
struct MeshSkin
{
    static constexpr size_t MostJoints = 64;
    struct Joint
    {
        std::string bone;
        glm::mat4 toBone{1}; // from the mesh to the bone, when both are at rest
    };
    std::vector<Joint> joints;
    float reach = 0; // how far a corner is from its bones at most
};
}
