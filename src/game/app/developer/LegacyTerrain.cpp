#include "app/developer/LegacyTerrain.h"
#include "drawing/MeshView.h"
#include "machine/Files.h"
#include "runtime/Jobs.h"

namespace GameMain
{
namespace
{
using Terrain = LegacyTerrain;

struct Sector
{
    int x, y;
    std::string heights, tiles; // the bytes of its files
};

// Copies the heights of a sector into the map. In the files, rows begin at the opposite side.
void ReadHeights(const Sector& sector, std::vector<float>& heights)
{
    constexpr int SamplesInFileRow = Terrain::Samples + 2; // a ring of samples around the sector repeats its neighbours
    for (int row = 1; row <= Terrain::Samples; ++row)
        for (int column = 1; column <= Terrain::Samples; ++column)
        {
            const size_t offset = size_t(row * SamplesInFileRow + column) * sizeof(uint16_t);
            if (offset + 1 >= sector.heights.size()) return;
            const uint8_t low = uint8_t(sector.heights[offset]), high = uint8_t(sector.heights[offset + 1]);
            const int mapRow = Terrain::Samples * (Terrain::SectorsY - 1 - sector.y) + Terrain::Samples - row;
            const int mapColumn = Terrain::Samples * sector.x + column - 1;
            heights[size_t(mapRow * Terrain::Width + mapColumn)] = float(low | high << 8) / 65535;
        }
}

void ReadTiles(const Sector& sector, int layers, std::vector<uint8_t>& tiles)
{
    if (sector.tiles.size() < size_t(Terrain::Tiles * Terrain::Tiles))
        throw std::runtime_error("A tile file is too short");
    for (int row = 0; row < Terrain::Tiles; ++row)
        for (int column = 0; column < Terrain::Tiles; ++column)
        {
            const uint8_t layer = uint8_t(sector.tiles[size_t(row * Terrain::Tiles + column)]); // counted from 1
            if (layer == 0 || layer > layers) throw std::runtime_error(fmt::format("There is no layer {}", layer));
            const int mapRow = Terrain::Tiles * (Terrain::SectorsY - 1 - sector.y) + Terrain::Tiles - 1 - row;
            const int mapColumn = Terrain::Tiles * sector.x + column;
            tiles[size_t(mapRow * Terrain::TilesX + mapColumn)] = uint8_t(layer - 1);
        }
}
}

LegacyTerrain LegacyTerrain::Read(int layers,
                                  const std::function<std::optional<std::string>(const std::string& name)>& read)
{
    const auto readFile = [&](int x, int y, const char* kind) {
        const std::string name = fmt::format("00{}00{}/{}.raw", x, y, kind);
        auto bytes = read(name);
        if (!bytes) throw std::runtime_error("There is no " + name);
        return std::move(*bytes);
    };
    std::vector<Sector> sectors;
    for (int x = 0; x < SectorsX; ++x)
        for (int y = 0; y < SectorsY; ++y)
            sectors.push_back({.x = x, .y = y, .heights = readFile(x, y, "height"), .tiles = readFile(x, y, "tile")});

    LegacyTerrain terrain{.heights = std::vector<float>(size_t(Width * Height)),
                          .tiles = std::vector<uint8_t>(size_t(TilesX * TilesY)),
                          .layers = layers};
    Jobs::Complete(Jobs::For(sectors.size(), 1, [&](size_t begin, size_t end) {
        for (size_t i = begin; i < end; ++i)
            ReadHeights(sectors[i], terrain.heights);
    }));
    for (const Sector& sector : sectors)
        ReadTiles(sector, layers, terrain.tiles);
    return terrain;
}

std::vector<float> LegacyTerrain::WeightsAt(int x, int y) const
{
    std::vector<float> weights(size_t(layers), 0.0f);
    int count = 0;
    for (int row = std::max(0, y - 1); row <= std::min(TilesY - 1, y + 1); ++row)
        for (int column = std::max(0, x - 1); column <= std::min(TilesX - 1, x + 1); ++column)
        {
            ++weights[tiles[size_t(row * TilesX + column)]];
            ++count;
        }
    for (float& weight : weights)
        weight /= float(count);
    return weights;
}

void MapLoaderView::Started()
{
    _terrain =
        LegacyTerrain::Read(_layers, [this](const std::string& name) { return Files::Read(_folder + "/" + name); });
    CreateMesh();
}

void MapLoaderView::CreateMesh()
{
    constexpr int Step = 4;                                     // samples between two vertices
    constexpr float SampleDistance = 2, HighestPoint = 655.35f; // units
    constexpr int TilesPerSample = 2;
    constexpr Colour LayerColours[] = {{96, 132, 66}, {150, 124, 84},  {132, 132, 132}, {196, 178, 128},
                                       {84, 106, 58}, {222, 226, 232}, {110, 84, 60},   {70, 90, 110}};
    const int columns = (LegacyTerrain::Width - 1) / Step, rows = (LegacyTerrain::Height - 1) / Step;
    std::vector<MeshVertex> vertices;
    std::vector<uint32_t> indices;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column)
        {
            const int y = row * Step, x = column * Step; // the sample
            const int tileY = std::min(y * TilesPerSample, LegacyTerrain::TilesY - 1);
            const int tileX = std::min(x * TilesPerSample, LegacyTerrain::TilesX - 1);
            const uint8_t layer = _terrain.tiles[size_t(tileY * LegacyTerrain::TilesX + tileX)];
            vertices.push_back(
                {{float(x) * SampleDistance, _terrain.HeightAt(y, x) * HighestPoint, float(y) * SampleDistance},
                 {0, 127, 0, 0}, // the normal: up
                 LayerColours[layer % std::size(LayerColours)]});
            if (row == rows || column == columns) continue;
            const uint32_t first = uint32_t(row * (columns + 1) + column);
            const uint32_t firstOfNextRow = first + uint32_t(columns) + 1;
            for (const uint32_t vertex :
                 {first, firstOfNextRow, first + 1, first + 1, firstOfNextRow, firstOfNextRow + 1})
                indices.push_back(vertex);
        }
    const Ref<MeshView> view = Host()->Add<MeshView>();
    view->Mesh = Asset<Mesh>::Make("LegacyTerrain", std::move(vertices), std::move(indices));
    view->Material = Asset<Material>::Make(Material{.name = "LegacyTerrain"});
}
}
