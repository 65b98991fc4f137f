#pragma once
#include "BuildingBuilder.h"

// Adds a ruined wall along x, whose upper stones have fallen.
void AddBrokenWall(BuildingBuilder& builder, float length, float height, bool hasSnow);
