#pragma once
#include "core/Namespaces.h"
#include "runtime/Object.h"
#include <functional>

namespace GameMain
{
// A map of 4 x 5 sectors as old tools wrote it: in each sector's folder, such as "000002", its heights and its tiles.
struct LegacyTerrain
{
    static constexpr int SectorsX = 4, SectorsY = 5, Samples = 129, Tiles = 258; // of a sector, along a side
    static constexpr int Width = SectorsX * Samples, Height = SectorsY * Samples;
    static constexpr int TilesX = SectorsX * Tiles, TilesY = SectorsY * Tiles;

    std::vector<float> heights{}; // rows of Width, 0 to 1
    std::vector<uint8_t> tiles{}; // rows of TilesX, the layer of each tile
    int layers = 0;               // number of layers
    float HeightAt(int row, int column) const { return heights[size_t(row * Width + column)]; }
    std::vector<float> WeightsAt(int x, int y) const; // of each layer, from the tiles around; they sum up to 1
    static bool IsHole(int row, int column) { return row >= Height - 1 || column >= Width - 1; }

    // Throws at the first file that is missing or damaged; a height file may be short.
    static LegacyTerrain Read(int layers,
                              const std::function<std::optional<std::string>(const std::string& name)>& read);
};

// Imports such a map when it starts, and shows it, coloured by its layers.
class MapLoaderView final : public Component
{
public:
    void Started() override;
    const LegacyTerrain& Terrain() const { return _terrain; }
    static void Fields(auto& self, auto&& field)
    {
        field("Folder", self._folder);
        field("Layers", self._layers);
    }

private:
    std::string _folder = "Assets/_Art/maps/ruvek2_map_c1";
    int32_t _layers = 8;
    LegacyTerrain _terrain;
};
}
