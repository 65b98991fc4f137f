#pragma once
#include "world/DistanceField.h"

// Computes paths through a distance field synchronously, for tools; only tests use it yet. The arrows on the ground use
// jobs instead: see Pathfinding.h.
namespace GameMain
{
int32_t GetExtraCostByNearWall(const MapGrids& map, glm::ivec2 cell); // number of walls among the 25 cells around it

// Returns for each cell, row by row, the next step towards the goal; {0, 0} at the goal and in unreachable cells. Null
// if a reachable cell has no next step.
std::optional<std::vector<glm::ivec2>> CreateFlowMap(const MapGrids& map, const DistanceField& field);

// Returns the corners of the path from `start` to `end`, the field's goal, at ground height. Null = no path, or
// timeout.
std::optional<std::vector<glm::vec3>> RollDownDijkstraMap(const MapGrids& map, const DistanceField& field,
                                                          glm::ivec2 start, glm::ivec2 end);
}
