#pragma once
#include <array>
#include <cstdint>
#include <glm/vec3.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace GameMain
{
// Heights, cells and water of a sector of 256 x 256 units; each sector is a file. The asset compiler, the client and
// the development server use it. Positions are in units from the sector's corner.
struct SectorGrids
{
    static constexpr int Side = 256;             // in units, and in cells
    static constexpr int HeightsPerRow = 131;    // one every 2 units, and one beyond each side for the normals there
    static constexpr int WaterCellsPerRow = 128; // one for 2 x 2 units
    static constexpr uint8_t NoWater = 255;

    // Grids, row by row:
    std::vector<int16_t> heights{};     // hundredths of a unit
    std::vector<uint8_t> cells{};       // AttrFlags; the upper four bits are the number of an area
    std::vector<uint8_t> water{};       // index in `waterLevels`, or NoWater
    std::vector<int16_t> waterLevels{}; // heights of the water's surface, hundredths of a unit

    SectorGrids()
        : heights(HeightsPerRow * HeightsPerRow), cells(Side * Side),
          water(WaterCellsPerRow * WaterCellsPerRow, NoWater)
    {
    }

    // The ground between four samples is two triangles, split along the diagonal from the first corner.
    float HeightAt(float x, float y) const;
    glm::vec3 NormalAt(float x, float y) const; // in the map's axes: x, height, y
    uint8_t CellAt(int x, int y) const { return cells[size_t(y * Side + x)]; }
    bool WaterAt(float x, float y, float& height) const; // false and -1 without water

    // Returns the height at the position 2 * column, 2 * row. Both are -1 to 129.
    int16_t& Sample(int column, int row) { return heights[size_t((row + 1) * HeightsPerRow + column + 1)]; }
    int16_t Sample(int column, int row) const { return heights[size_t((row + 1) * HeightsPerRow + column + 1)]; }

    std::string Write() const;
    explicit SectorGrids(std::string_view file); // throws if the file is damaged
};
}
