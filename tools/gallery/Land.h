#pragma once
#include "runtime/Task.h"
#include "world/MapManager.h"
#include <glm/vec2.hpp>

// Loads a map for a page as the game does, with the player at a position in units from the map's corner. The map stays
// until LeaveMap().
Platform::Task<> EnterMap(std::string name, glm::vec2 position);
void LeaveMap();
