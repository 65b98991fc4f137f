#pragma once
#include "drawing/Weather.h"
#include "runtime/Routine.h"
#include "world/MapTerrain.h"

namespace GameMain
{
// The one component that each map's scene has: `<MapConfig Name="map_a1" Size="4,4"/>`. The children of its object are the
// sectors, named by x and y in three digits each; the scene's Weather is its light, its air and its sky.
class MapConfig final : public Component
{
public:
    std::string Name;
    glm::vec2 Size{0}; // in sectors

    void Started() override;
    const std::shared_ptr<const MapGrids>& Grids() const { return _grids; }
    MapTerrain* GetTerrain(glm::ivec2 sector) const { return _terrains.at(size_t(sector.x + sector.y * _grids->Sectors().x)).get(); } // may be none
    Ref<Object> GetLightTransform() const { return _light ? _light->Host() : Ref<Object>(); } // looks as the light falls

    bool ToggleDayMode(bool isNightMode); // whether it is night now: some maps never see one
    void ToggleSnowMode(bool isSnow);     // some maps have it always, others never

    static void Fields(auto& self, auto&& field)
    {
        field("Name", self.Name);
        field("Size", self.Size);
    }

private:
    void Initialize();
    void FindLight();
    void Show(const Daylight& light);
    Routine ChangeSkyBoxColor();

    std::shared_ptr<const MapGrids> _grids = std::make_shared<const MapGrids>();
    std::vector<std::unique_ptr<MapTerrain>> _terrains;
    Ref<Weather> _light;
    Daylight _day; // as the scene has it
};
}
