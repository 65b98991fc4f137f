#pragma once
#include "world/DistanceField.h"

// Ways through a field that are reckoned at once, for tools: they hold up their caller. The ribbon on the ground has jobs.
namespace GameMain
{
int32_t GetExtraCostByNearWall(const MapGrids& map, glm::ivec2 cell); // walls among the 25 cells about it

// From each cell the step towards the goal that keeps away from walls, row by row; {0, 0} at the goal and where nobody
// gets. None: a cell leads nowhere.
std::optional<std::vector<glm::ivec2>> CreateFlowMap(const MapGrids& map, const DistanceField& field);

// The corners from there to the goal, on the ground. None: no way, or no time.
std::optional<std::vector<glm::vec3>> RollDownDijkstraMap(const MapGrids& map, const DistanceField& field, glm::ivec2 start, glm::ivec2 end);
}
