#include "map/SectorGrids.h"
#include <cmath>
#include <cstring>
#include <glm/geometric.hpp>
#include <stdexcept>

namespace GameMain
{
namespace
{
constexpr std::string_view Signature = "LAND";

template<class T> void Append(std::string& file, const std::vector<T>& list)
{
    file.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(T));
}

// Fills the list, whose size is set already, from the start of the file, and removes what it has read.
template<class T> void Read(std::string_view& file, std::vector<T>& list)
{
    const size_t size = list.size() * sizeof(T);
    if (file.size() < size) throw std::runtime_error("the sector is cut off");
    if (size) std::memcpy(list.data(), file.data(), size);
    file.remove_prefix(size);
}
}

std::string SectorGrids::Write() const
{
    std::string file(Signature);
    Append(file, heights);
    Append(file, cells);
    Append(file, water);
    file += char(waterLevels.size());
    Append(file, waterLevels);
    return file;
}

SectorGrids::SectorGrids(std::string_view file) : SectorGrids()
{
    if (!file.starts_with(Signature)) throw std::runtime_error("this is no sector");
    file.remove_prefix(Signature.size());
    Read(file, heights);
    Read(file, cells);
    Read(file, water);
    if (file.empty()) throw std::runtime_error("the sector is cut off");
    waterLevels.resize(uint8_t(file[0]));
    file.remove_prefix(1);
    Read(file, waterLevels);
    if (!file.empty()) throw std::runtime_error("the sector is too long");
    for (const uint8_t level : water)
        if (level != NoWater && level >= waterLevels.size())
            throw std::runtime_error("the sector has water without a level");
}

float SectorGrids::HeightAt(float x, float y) const
{
    constexpr int SampleDistance = 200; // in hundredths of a unit, as all lengths here
    const int left = int(std::floor(x * 100)), top = int(std::floor(y * 100));
    const int column = left / SampleDistance, row = top / SampleDistance;
    const float fx = float(left % SampleDistance) / SampleDistance, fy = float(top % SampleDistance) / SampleDistance;
    const float h00 = Sample(column, row), h10 = Sample(column + 1, row);
    const float h01 = Sample(column, row + 1), h11 = Sample(column + 1, row + 1);
    const bool isFirstTriangle = fx < fy;
    const float height =
        isFirstTriangle ? h00 + (h11 - h01) * fx + (h01 - h00) * fy : h00 + (h10 - h00) * fx + (h11 - h10) * fy;
    return height / 100;
}

glm::vec3 SectorGrids::NormalAt(float x, float y) const
{
    const int column = int(x) / 2, row = int(y) / 2;
    constexpr float Distance = 400; // between the two samples on both sides, in hundredths of a unit like their heights
    return glm::normalize(glm::vec3(Sample(column - 1, row) - Sample(column + 1, row), Distance,
                                    Sample(column, row - 1) - Sample(column, row + 1)));
}

bool SectorGrids::WaterAt(float x, float y, float& height) const
{
    const uint8_t level = water[size_t(int(y) / 2 * WaterCellsPerRow + int(x) / 2)];
    height = level == NoWater ? -1 : float(waterLevels[level]) / 100;
    return level != NoWater;
}
}
