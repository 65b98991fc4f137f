#pragma once
#include "map/MapGrids.h"
#include "runtime/Object.h"

namespace GameMain
{
// The components of a sector's object in a map's scene. All three read one file: `<MapHeight
// Sector="map_a1/000000.sector"/>`. The map uses only MapHeight, and MapAttributeDrawer uses MapAttribute.
class SectorPart : public Component
{
public:
    Asset<SectorGrids> Sector;
    static void Fields(auto& self, auto&& field) { field("Sector", self.Sector); }
};
class MapHeight final : public SectorPart
{
};
class MapAttribute final : public SectorPart
{
};
class MapWater final : public SectorPart
{
};

// A sector of the current map: its grids, and what is computed from them. Positions are relative to the sector's
// corner. Outside the sector, functions log an error and return 0 or false.
class MapTerrain
{
public:
    MapTerrain(std::string name, MapGrids::Sector grids) : Name(std::move(name)), Grids(std::move(grids)) {}

    std::string Name;
    MapGrids::Sector Grids;

    bool IsAttrOn(float x, float y, AttrFlags flag) const;
    uint8_t GetAttr(float x, float y) const;

    // Computes for each cell, row by row, what a step to it costs a path that keeps away from walls: 9 in the open, up
    // to 20 near walls, and less at the sector's edges. Cells deep inside walls have 0; paths can't use them.
    const std::vector<float>& BuildAStarCost();
    float GetAStarCost(float x, float y) const; // 0 until it is built

private:
    static bool CheckCell(glm::ivec2 cell, const char* errorText); // false outside
    std::vector<float> _aStarCostMap;                              // empty until it is built
};
}
