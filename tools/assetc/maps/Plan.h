#pragma once
#include "Land.h"
#include "map/SectorGrids.h"

GameMain::SectorGrids SectorOf(const Land& land, int sectorX, int sectorY);

// Draws the map from above as a PNG, lit from the upper left, with `pixels` on its longer side.
std::string DrawPlan(const Land& land, const Season& season, int pixels);

// Returns the named places that are blocked, under water or cut off from the first.
std::vector<std::string> CheckPlaces(const Land& land, const MapText& text);
