#pragma once
#include "runtime/Task.h"
#include "world/MapManager.h"
#include <glm/vec2.hpp>

// Loads a map for a page as the game does, with the player at `place`, relative to its corner. The map runs until
// LeaveMap().
Platform::Task<> EnterMap(std::string name, glm::vec2 place);
void LeaveMap();
