#pragma once
#include <glm/gtc/quaternion.hpp>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Platform
{
// The bones of a body at rest. A bone comes after the one that it hangs from.
struct Skeleton
{
    static constexpr size_t MostBones = 128;
    struct Bone
    {
        std::string name;
        int above = -1;
        glm::vec3 position{0}; // against the one above, or the body's foot
        glm::quat rotation{1, 0, 0, 0};
        uint32_t key = 0; // KeyOf its name
    };
    std::vector<Bone> bones;

    int Find(std::string_view name) const; // in any case of letters; -1: none
    static uint32_t KeyOf(std::string_view name);
};
}
