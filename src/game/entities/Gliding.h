#pragma once
#include <glm/vec3.hpp>

// Walls are closed cells of the map. Places and ways are those of the scene; heights don't matter.
namespace GameMain
{
float FreeLength(glm::vec3 from, glm::vec3 way); // up to the first wall, as a share of the way: 1 if there is none

// Where somebody goes who is steered by hand: as asked, or along what stands in his way.
glm::vec3 GlideAlongWalls(glm::vec3 from, glm::vec3 direction);
}
