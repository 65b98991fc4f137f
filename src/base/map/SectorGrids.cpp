#include "map/SectorGrids.h"
#include <cmath>
#include <cstring>
#include <glm/geometric.hpp>
#include <stdexcept>

namespace GameMain
{
namespace
{
constexpr std::string_view Sign = "LAND";

template<class T> void Put(std::string& file, const std::vector<T>& list)
{
    file.append(reinterpret_cast<const char*>(list.data()), list.size() * sizeof(T));
}
template<class T> void Take(std::string_view& file, std::vector<T>& list)
{
    const size_t size = list.size() * sizeof(T);
    if (file.size() < size) throw std::runtime_error("the sector is cut off");
    if (size) std::memcpy(list.data(), file.data(), size);
    file.remove_prefix(size);
}
}

std::string SectorGrids::Write() const
{
    std::string file(Sign);
    Put(file, heights);
    Put(file, cells);
    Put(file, water);
    file += char(waterLevels.size());
    Put(file, waterLevels);
    return file;
}

SectorGrids::SectorGrids(std::string_view file) : SectorGrids()
{
    if (!file.starts_with(Sign)) throw std::runtime_error("this is no sector");
    file.remove_prefix(Sign.size());
    Take(file, heights);
    Take(file, cells);
    Take(file, water);
    if (file.empty()) throw std::runtime_error("the sector is cut off");
    waterLevels.resize(uint8_t(file[0]));
    file.remove_prefix(1);
    Take(file, waterLevels);
    if (!file.empty()) throw std::runtime_error("the sector is too long");
    for (const uint8_t level : water)
        if (level != NoWater && level >= waterLevels.size())
            throw std::runtime_error("the sector has water without a level");
}

float SectorGrids::HeightAt(float x, float y) const
{
    const int x100 = int(std::floor(x * 100)), y100 = int(std::floor(y * 100)), i = x100 / 200, k = y100 / 200;
    const float fx = float(x100 % 200) / 200, fy = float(y100 % 200) / 200;
    const float h00 = Sample(i, k), h10 = Sample(i + 1, k), h01 = Sample(i, k + 1), h11 = Sample(i + 1, k + 1);
    return (fx < fy ? h00 + (h11 - h01) * fx + (h01 - h00) * fy : h00 + (h10 - h00) * fx + (h11 - h10) * fy) / 100;
}

glm::vec3 SectorGrids::NormalAt(float x, float y) const
{
    const int i = int(x) / 2, k = int(y) / 2;
    return glm::normalize(glm::vec3(Sample(i - 1, k) - Sample(i + 1, k), 400, Sample(i, k - 1) - Sample(i, k + 1)));
}

bool SectorGrids::WaterAt(float x, float y, float& height) const
{
    const uint8_t level = water[size_t(int(y) / 2 * WaterRow + int(x) / 2)];
    height = level == NoWater ? -1 : float(waterLevels[level]) / 100;
    return level != NoWater;
}
}
