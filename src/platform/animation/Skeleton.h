#pragma once
#include <glm/gtc/quaternion.hpp>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Platform
{
// The bones of a body at rest. A bone comes after its parent.
struct Skeleton
{
    static constexpr size_t MaxBones = 128;
    struct Bone
    {
        std::string name;
        int parent = -1;       // index in `bones`; -1 = none
        glm::vec3 position{0}; // relative to the parent; without one, to the body's origin between its feet
        glm::quat rotation{1, 0, 0, 0};
        uint32_t key = 0; // KeyOf(name)
    };
    std::vector<Bone> bones;

    int Find(std::string_view name) const; // ignores case; -1 = none
    // Returns the hash by which clips and skeletons find each other's bones. Ignores case.
    static uint32_t KeyOf(std::string_view name);
};
}
