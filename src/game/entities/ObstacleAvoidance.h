#pragma once
#include "entities/IGameEntity.h"
#include <optional>

// Movement around obstacles. These are blocked cells of the map, and entities that never walk: standing NPCs, stars,
// doors, guild houses and the like. A cell is 1 x 1 unit. Positions are scene coordinates; heights don't matter.
namespace GameMain
{
bool BlocksMovement(const IGameEntity& other);
bool IsOccupied(float x, float z); // by an entity that BlocksMovement()
bool IsBlocked(float x, float z);  // by the map or an entity

// Returns the part of `offset` that is free of obstacles: 0 to 1. Corners that it barely touches don't count.
float FreeFraction(glm::vec3 from, glm::vec3 offset);

// Returns `destination`, or a free position beside it if it is occupied, preferably on the side of `from`.
glm::vec3 FindFreeDestination(glm::vec3 destination, glm::vec3 from);

// Returns the offset to the first turn on the shortest path around obstacles; none if `to` is far away or enclosed.
std::optional<glm::vec3> FindFirstWaypoint(glm::vec3 from, glm::vec3 to);

// Returns the direction in which to walk: `direction`, or one along an obstacle that is less than `lookAhead` units
// away. `lookAhead` must be at least the movement of one frame, or the character gets stuck at the obstacle. With
// `lastDirection`, the result of the frame before, the character stays on the same side of the obstacle.
glm::vec3 SlideAlongWalls(glm::vec3 from, glm::vec3 direction, float lookAhead, glm::vec3 lastDirection = glm::vec3(0));
}
