#pragma once
#include "Land.h"

// Adds the part of a bridge or pier that carries people, for the game and for drawing. Throws if nobody can walk on it.
void AddDeck(Land& land, uint32_t shape, const glm::mat4& transform);
