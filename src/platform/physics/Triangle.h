#pragma once
#include <array>
#include <glm/vec3.hpp>

namespace Platform
{
using Triangle = std::array<glm::vec3, 3>; // corners
}
