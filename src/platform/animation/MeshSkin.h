#pragma once
#include "animation/Skeleton.h"

namespace Platform
{
// The bones that deform a mesh. Its vertices refer to them by their index in `joints`.
struct MeshSkin
{
    static constexpr size_t MaxJoints = 64;
    struct Joint
    {
        std::string bone;    // name in the skeleton
        glm::mat4 toBone{1}; // from the mesh's space to the bone's, when both are at rest (the inverse bind matrix)
    };
    std::vector<Joint> joints;
    float reach = 0; // metres, largest distance of a vertex from its bones
};
}
