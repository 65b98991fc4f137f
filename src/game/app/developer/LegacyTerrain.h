#pragma once
#include "core/Namespaces.h"
#include "runtime/Object.h"
#include <functional>

namespace GameMain
{
// A map of 4 x 5 sectors as old tools wrote it. Each sector has a folder, such as "000002" for x 0 and y 2, with a file
// of heights and one of tiles. Each tile has one layer: a kind of ground, such as grass.
struct LegacyTerrain
{
    static constexpr int SectorsX = 4, SectorsY = 5;
    static constexpr int Samples = 129, Tiles = 258; // along a side of a sector; samples are heights
    static constexpr int Width = SectorsX * Samples, Height = SectorsY * Samples; // of the map, in samples
    static constexpr int TilesX = SectorsX * Tiles, TilesY = SectorsY * Tiles;    // of the map, in tiles

    std::vector<float> heights{}; // rows of Width, 0 to 1
    std::vector<uint8_t> tiles{}; // rows of TilesX, the layer of each tile
    int layers = 0;               // number of layers
    float HeightAt(int row, int column) const { return heights[size_t(row * Width + column)]; }
    // Returns each layer's share of a tile and its neighbours, 0 to 1.
    std::vector<float> WeightsAt(int x, int y) const;
    // The last row and column have no neighbours to form a square with.
    static bool IsHole(int row, int column) { return row >= Height - 1 || column >= Width - 1; }

    // `read` returns the bytes of a file; null if it is missing. Throws if a file is missing or a tile file is damaged.
    // A short height file leaves the rest of its sector at 0.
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
    void CreateMesh();

    std::string _folder = "Assets/_Art/maps/ruvek2_map_c1";
    int32_t _layers = 8;
    LegacyTerrain _terrain;
};
}
