#pragma once
#include "world/MapTerrain.h"

namespace GameMain
{
// The one component that each map's scene has: `<MapConfig Name="map_a1" Size="4,4"/>`. The children of its object are the
// sectors, named by x and y in three digits each.
class MapConfig final : public Component
{
public:
    std::string Name;
    glm::vec2 Size{0}; // in sectors

    void Started() override;
    const std::shared_ptr<const MapGrids>& Grids() const { return _grids; }
    MapTerrain* GetTerrain(glm::ivec2 sector) const { return _terrains.at(size_t(sector.x + sector.y * _grids->Sectors().x)).get(); } // may be none

    static void Fields(auto& self, auto&& field)
    {
        field("Name", self.Name);
        field("Size", self.Size);
    }

private:
    void Initialize();

    std::shared_ptr<const MapGrids> _grids = std::make_shared<const MapGrids>();
    std::vector<std::unique_ptr<MapTerrain>> _terrains;
};
}
