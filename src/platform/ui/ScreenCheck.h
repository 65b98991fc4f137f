#pragma once
#include <glm/vec2.hpp>
#include <glm/vec4.hpp>
#include <string>
#include <vector>

namespace Platform
{
// A screen on which everything has to fit.
struct TestScreen
{
    glm::ivec2 size;      // pixels
    glm::vec4 margins{0}; // see Device::Margins
    void Use() const;     // changes the size of the surface
};
inline constexpr TestScreen Phone{{2400, 1080}, {100, 0, 50, 20}};
// The usual screen, a larger one, a long phone with a camera hole, and a tablet.
inline constexpr TestScreen TestScreens[] = {{{1280, 720}}, {{1920, 1080}}, Phone, {{2048, 1536}}};

// Returns a line for everything on the current screens that a person couldn't read or press: texts that are cut off,
// empty or missing, things that leave the screen or their window, and things that overlap. Skips what is still
// invisible, so let animations end first.
std::vector<std::string> FindScreenFaults();
}
