#pragma once
#include "entities/IGameEntity.h"
#include <optional>

// Movement around walls. Walls are closed cells of the map, and the places of entities that never walk: NPCs,
// stars, gates, guild houses and the like. Positions are scene coordinates; heights don't matter.
namespace GameMain
{
bool IsClosed(float x, float z);
bool IsTaken(float x, float z);                          // by an entity that BlocksMovement()
bool BlocksMovement(const IGameEntity& other);           // smiths, traders, guards, and all that never walks
glm::vec3 FreePlaceBeside(glm::vec3 to, glm::vec3 from); // where to stop on the way from `from` if `to` is taken
float FreeLength(glm::vec3 from, glm::vec3 way);         // fraction of the way up to the first wall; 1 = no wall

// Returns the offset to the first turn on the shortest way around obstacles; none if `to` is far away or enclosed.
std::optional<glm::vec3> FindFirstWaypoint(glm::vec3 from, glm::vec3 to);

// Returns where a player steers: in `direction`, or along an obstacle, on the same side as `before`. `ahead` is the
// distance to look for walls, in units. It must be at least the movement of one frame, or the player gets stuck at the
// wall.
glm::vec3 SlideAlongWalls(glm::vec3 from, glm::vec3 direction, float ahead, glm::vec3 before = glm::vec3(0));
}
