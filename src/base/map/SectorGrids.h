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
    static constexpr int Side = 256;      // units, and cells
    static constexpr int HeightRow = 131; // samples every 2 units, one more on each side
    static constexpr int WaterRow = 128;  // one for 2 x 2 units
    static constexpr uint8_t NoWater = 255;

    std::vector<int16_t> heights{};     // hundredths
    std::vector<uint8_t> cells{};       // AttrFlags; the upper four bits are an area's number
    std::vector<uint8_t> water{};       // index in `waterLevels`, or NoWater
    std::vector<int16_t> waterLevels{}; // hundredths

    SectorGrids() : heights(HeightRow * HeightRow), cells(Side * Side), water(WaterRow * WaterRow, NoWater) {}

    // Each square of four samples is split along the diagonal from its first corner.
    float HeightAt(float x, float y) const;
    glm::vec3 NormalAt(float x, float y) const; // in the map's axes: x, height, y
    uint8_t CellAt(int x, int y) const { return cells[size_t(y * Side + x)]; }
    bool WaterAt(float x, float y, float& height) const;
    int16_t& Sample(int i, int k) { return heights[size_t((k + 1) * HeightRow + i + 1)]; } // -1 to 129, 2 units apart
    int16_t Sample(int i, int k) const { return heights[size_t((k + 1) * HeightRow + i + 1)]; }

    std::string Write() const;
    explicit SectorGrids(std::string_view file); // throws if the file is damaged
};
}
