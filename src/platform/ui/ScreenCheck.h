#pragma once
#include <glm/vec2.hpp>
#include <glm/vec4.hpp>
#include <string>
#include <vector>

namespace Platform
{
// Screens on which everything has to fit: the usual one, the same larger, a long phone with a camera hole, a tablet.
struct TriedScreen
{
    glm::ivec2 size;
    glm::vec4 margins{0}; // see Device
    void Use() const;
};
inline constexpr TriedScreen Phone{{2400, 1080}, {100, 0, 50, 20}};
inline constexpr TriedScreen TriedScreens[] = {{{1280, 720}}, {{1920, 1080}}, Phone, {{2048, 1536}}};

// What a person can't read or press in what is shown now, a line each: texts that are cut off, empty or missing, things that leave the
// screen or their window, and things that lie over each other. What is still invisible isn't looked at: let it come to rest first.
std::vector<std::string> FindScreenFaults();
}
