#pragma once
#include "entities/IGameEntity.h"
#include <optional>

// Walls are closed cells of the map, and those where people of the place, stars, gates, houses of guilds and the like stand. Places and ways
// are those of the scene; heights don't matter.
namespace GameMain
{
bool IsClosed(float x, float z);
bool IsTaken(float x, float z);                          // by one of them:
bool StandsLikeAWall(const IGameEntity& other);          // smiths, traders, guards, and all that never walks
glm::vec3 FreePlaceBeside(glm::vec3 to, glm::vec3 from); // where who comes from there ends his walk, if that place is taken
float FreeLength(glm::vec3 from, glm::vec3 way);         // up to the first wall, as a share of the way: 1 if there is none

// Round what stands between, up to where he has to turn. None: the place is far off, or shut in.
std::optional<glm::vec3> WayRound(glm::vec3 from, glm::vec3 to);

// Where somebody goes who is steered by hand: as asked, or along what stands in his way, as he did before. He looks so far ahead, in
// units: no less than he goes in a frame, or he would run into the wall and stay there.
glm::vec3 GlideAlongWalls(glm::vec3 from, glm::vec3 direction, float ahead, glm::vec3 before = glm::vec3(0));
}
