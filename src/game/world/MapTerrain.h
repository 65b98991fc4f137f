#pragma once
#include "map/MapGrids.h"
#include "runtime/Object.h"

namespace GameMain
{
// What a sector's object in a map's scene holds. All three read one file: `<MapHeight Sector="map_a1/000000.sector"/>`.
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

// A sector of the current map, for who looks at cells from its corner. Beyond its edges it complains and knows nothing.
class MapTerrain
{
public:
    MapTerrain(std::string name, MapGrids::Sector grids) : Name(std::move(name)), Grids(std::move(grids)) {}

    std::string Name;
    MapGrids::Sector Grids;

    bool IsAttrOn(float x, float y, AttrFlags flag) const;
    uint8_t GetAttr(float x, float y) const;

    // What a step to a cell costs who keeps away from walls: 0 for a wall in the open, 1 to 20 else. Row by row.
    const std::vector<float>& BuildAStarCost();
    float GetAStarCost(float x, float y) const; // 0 until it is built

private:
    bool Holds(glm::ivec2 cell, const char* who) const;
    std::vector<float> _aStarCostMap;
};
}
