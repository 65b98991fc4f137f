#pragma once
#include "map/MapGrids.h"

namespace GameMain
{
// Finds the shortest path between two scene positions that keeps one cell away from walls. For tools only: it blocks
// the caller for up to 5 seconds. Returns the corners from the goal back to the start; empty = timeout, null = no path.
std::optional<std::vector<glm::vec3>> AStar(const MapGrids& map, glm::vec3 start, glm::vec3 end);
}
