#pragma once
#include "animation/Skeleton.h"

namespace Platform
{
// The bones that move a mesh. Its vertices refer to them by their index here.
struct MeshSkin
{
    static constexpr size_t MostJoints = 64;
    struct Joint
    {
        std::string bone;
        glm::mat4 toBone{1}; // from the mesh to the bone, when both are at rest
    };
    std::vector<Joint> joints;
    float reach = 0; // largest distance of a vertex from its bones
};
}
