#pragma once
#include "Land.h"
#include "map/SectorGrids.h"

GameMain::SectorGrids MakeSector(const Land& land, int sectorX, int sectorY);

// Draws the map from above as a PNG, lit from the upper left, with `pixels` on its longer side.
std::string DrawPlan(const Land& land, const Season& season, int pixels);

// Returns a message for each named place that is blocked, under water or cut off from where players arrive, for each
// bank without water to fish in, and for each road that a wall shuts.
std::vector<std::string> CheckPlaces(const Land& land, const MapText& text);
