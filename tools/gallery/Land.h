#pragma once
#include "runtime/Task.h"
#include "world/MapManager.h"
#include <glm/vec2.hpp>

// Brings the page onto a map as the game does, at a place from its corner. Until it is left the map goes on.
Platform::Task<> EnterMap(std::string name, glm::vec2 place);
void LeaveMap();
