#pragma once
#include <glm/vec3.hpp>

// Find suitable terrain on the current map. They fail the test if there is none near the given position.
namespace GameMain::Testing
{
glm::vec3 FindStone(glm::vec3 near); // a position with a stone 5 units ahead (+z) and free ground around it
glm::vec3 FindShore(glm::vec3 near); // a position with water ahead (+z)
glm::vec3 FindSlope(glm::vec3 near); // a position on a slope that rises along +z

// Two positions 10 units apart, with an obstacle between them. The path around it has `minSteps` to `maxSteps`.
struct Detour
{
    glm::vec3 start, end;
};
Detour FindDetour(glm::vec3 near, int minSteps, int maxSteps);
}
