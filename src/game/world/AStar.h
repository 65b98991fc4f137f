#pragma once
#include "map/MapGrids.h"

namespace GameMain
{
// The shortest way between two places of the scene for who keeps a cell away from walls, for tools: it holds up its caller,
// 5 seconds at most. The corners from the goal back to the start; empty when time has run out, none when there is no way.
std::optional<std::vector<glm::vec3>> AStar(const MapGrids& map, glm::vec3 start, glm::vec3 end);
}
