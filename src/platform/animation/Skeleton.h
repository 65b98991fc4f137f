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
    static constexpr size_t MostBones = 128;
    struct Bone
    {
        std::string name;
        int above = -1;
        glm::vec3 position{0}; // relative to the parent, or to the body's foot
        glm::quat rotation{1, 0, 0, 0};
        uint32_t key = 0; // KeyOf its name
    };
    std::vector<Bone> bones;

    int Find(std::string_view name) const; // ignores case; -1 = none
    static uint32_t KeyOf(std::string_view name);
};
}
