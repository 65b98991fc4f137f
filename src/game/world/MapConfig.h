#pragma once
#include "drawing/Weather.h"
#include "runtime/Routine.h"
#include "world/MapTerrain.h"

namespace GameMain
{
// The configuration that each map's scene has: `<MapConfig Name="map_a1" Size="4,4"/>`. The children of its object are
// the sectors, named by x and y with three digits each. The scene's Weather sets light, fog and sky.
class MapConfig final : public Component
{
public:
    std::string Name;
    glm::vec2 Size{0}; // in sectors

    void Started() override;
    const std::shared_ptr<const MapGrids>& Grids() const { return _grids; }
    // Null if the scene doesn't have this sector.
    MapTerrain* GetTerrain(glm::ivec2 sector) const
    {
        return _terrains.at(size_t(sector.x + sector.y * _grids->Sectors().x)).get();
    }
    // An object that faces in the direction of the light; null without light.
    Ref<Object> GetLightTransform() const { return _light ? _light->Host() : Ref<Object>(); }

    // Sets day or night; the same call again changes nothing. Returns whether it is night now: some maps have no night.
    bool ToggleDayMode(bool isNightMode);
    void ToggleSnowMode(bool isSnow); // sets it, too; some maps always have snow, others never

    static void Fields(auto& self, auto&& field)
    {
        field("Name", self.Name);
        field("Size", self.Size);
    }

private:
    void Initialize(); // creates the sectors
    void FindLight();
    void SetLight(const Daylight& light);
    Routine ChangeSkyBoxColor(); // also applies night and snow, and puts the characters on the new ground

    std::shared_ptr<const MapGrids> _grids = std::make_shared<const MapGrids>();
    std::vector<std::unique_ptr<MapTerrain>> _terrains; // row by row; null for missing sectors
    Ref<Weather> _light;
    Daylight _day; // the light of the scene by day
};
}
