#include "app/developer/LegacyTerrain.h"
#include "drawing/MeshView.h"
#include "machine/Files.h"
#include "runtime/Jobs.h"

namespace GameMain
{
namespace
{
constexpr int RawRow = 131; // samples; the outer ring repeats the neighbours

struct Sector
{
    int x, y;
    std::string heights, tiles;
};

void ReadHeights(const Sector& sector, std::vector<float>& heights)
{
    using T = LegacyTerrain;
    for (int row = 1; row <= T::Samples; ++row)
        for (int column = 1; column <= T::Samples; ++column)
        {
            const size_t at = size_t(row * RawRow + column) * 2;
            if (at + 1 >= sector.heights.size()) return;
            const uint16_t sample = uint16_t(uint8_t(sector.heights[at]) | uint8_t(sector.heights[at + 1]) << 8);
            const int toRow = T::Samples * (T::SectorsY - 1 - sector.y) + T::Samples - row,
                      toColumn = T::Samples * sector.x + column - 1;
            heights[size_t(toRow * T::Width + toColumn)] = float(sample) / 65535;
        }
}

void ReadTiles(const Sector& sector, int layers, std::vector<uint8_t>& tiles)
{
    using T = LegacyTerrain;
    if (sector.tiles.size() < size_t(T::Tiles * T::Tiles)) throw std::runtime_error("A tile file is too short");
    for (int row = 0; row < T::Tiles; ++row)
        for (int column = 0; column < T::Tiles; ++column)
        {
            const uint8_t tile = uint8_t(sector.tiles[size_t(row * T::Tiles + column)]);
            if (tile == 0 || tile > layers) throw std::runtime_error(fmt::format("There is no layer {}", tile));
            const int x = T::Tiles * sector.x + column,
                      y = T::Tiles * (T::SectorsY - 1 - sector.y) + T::Tiles - 1 - row;
            tiles[size_t(y * T::TilesX + x)] = uint8_t(tile - 1);
        }
}
}

LegacyTerrain LegacyTerrain::Read(int layers,
                                  const std::function<std::optional<std::string>(const std::string& name)>& read)
{
    std::vector<Sector> sectors;
    const auto file = [&](const Sector& sector, const char* kind) {
        const std::string name = fmt::format("00{}00{}/{}.raw", sector.x, sector.y, kind);
        auto bytes = read(name);
        if (!bytes) throw std::runtime_error("There is no " + name);
        return std::move(*bytes);
    };
    for (int x = 0; x < SectorsX; ++x)
        for (int y = 0; y < SectorsY; ++y)
        {
            Sector& sector = sectors.emplace_back(Sector{x, y, {}, {}});
            sector.heights = file(sector, "height");
            sector.tiles = file(sector, "tile");
        }
    LegacyTerrain terrain{std::vector<float>(size_t(Width * Height)), std::vector<uint8_t>(size_t(TilesX * TilesY)),
                          layers};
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
    for (int j = std::max(0, y - 1); j <= std::min(TilesY - 1, y + 1); ++j)
        for (int i = std::max(0, x - 1); i <= std::min(TilesX - 1, x + 1); ++i, ++count)
            ++weights[tiles[size_t(j * TilesX + i)]];
    for (float& weight : weights)
        weight /= float(count);
    return weights;
}

void MapLoaderView::Started()
{
    constexpr int Step = 4; // samples between two corners
    constexpr float Unit = 2, High = 655.35f;
    constexpr Colour Layers[] = {{96, 132, 66}, {150, 124, 84},  {132, 132, 132}, {196, 178, 128},
                                 {84, 106, 58}, {222, 226, 232}, {110, 84, 60},   {70, 90, 110}};
    _terrain =
        LegacyTerrain::Read(_layers, [this](const std::string& name) { return Files::Read(_folder + "/" + name); });
    const int columns = (LegacyTerrain::Width - 1) / Step, rows = (LegacyTerrain::Height - 1) / Step;
    std::vector<MeshVertex> corners;
    std::vector<uint32_t> indices;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column)
        {
            const int r = row * Step, c = column * Step;
            const uint8_t layer =
                _terrain.tiles[size_t(std::min(r * 2, LegacyTerrain::TilesY - 1) * LegacyTerrain::TilesX +
                                      std::min(c * 2, LegacyTerrain::TilesX - 1))];
            corners.push_back({{float(c) * Unit, _terrain.HeightAt(r, c) * High, float(r) * Unit},
                               {0, 127, 0, 0},
                               Layers[layer % std::size(Layers)]});
            if (row == rows || column == columns) continue;
            const uint32_t first = uint32_t(row * (columns + 1) + column), above = first + uint32_t(columns) + 1;
            for (const uint32_t corner : {first, above, first + 1, first + 1, above, above + 1})
                indices.push_back(corner);
        }
    const Ref<MeshView> view = Host()->Add<MeshView>();
    view->Mesh = Asset<Mesh>::Make("LegacyTerrain", std::move(corners), std::move(indices));
    view->Material = Asset<Material>::Make(Material{.name = "LegacyTerrain"});
}
}
