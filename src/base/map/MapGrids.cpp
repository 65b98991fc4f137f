#include "map/MapGrids.h"
#include <fmt/format.h>

namespace GameMain
{
MapGrids::MapGrids(glm::ivec2 sectors) : _count(sectors)
{
    if (sectors.x < 0 || sectors.y < 0 || int64_t(sectors.x) * sectors.y > MostSectors)
        throw std::runtime_error(fmt::format("a map of {} x {} sectors", sectors.x, sectors.y));
    _sectors.resize(size_t(sectors.x * sectors.y));
}

MapGrids::Spot MapGrids::At(float x, float z) const
{
    constexpr float Side = SectorGrids::Side;
    if (!(x >= 0 && z >= 0 && x < float(_count.x) * Side && z < float(_count.y) * Side)) return {}; // also for NaN
    const glm::ivec2 place(int(x) / SectorGrids::Side, int(z) / SectorGrids::Side);
    return {SectorOf(place).get(), x - float(place.x) * Side, z - float(place.y) * Side};
}

float MapGrids::HeightAt(float x, float z) const
{
    const Spot spot = At(x, z);
    return spot.sector ? spot.sector->HeightAt(spot.x, spot.z) : 0;
}

std::optional<glm::vec3> MapGrids::NormalAt(float x, float z) const
{
    const Spot spot = At(x, z);
    if (!spot.sector) return {};
    return spot.sector->NormalAt(spot.x, spot.z) * glm::vec3(-1, 1, 1);
}

std::optional<float> MapGrids::WaterAt(float x, float z) const
{
    const Spot spot = At(x, z);
    float height = 0;
    if (!spot.sector || !spot.sector->WaterAt(spot.x, spot.z, height)) return {};
    return height;
}

std::optional<uint8_t> MapGrids::CellAt(float x, float z) const
{
    const Spot spot = At(x, z);
    if (!spot.sector) return {};
    return spot.sector->CellAt(int(spot.x), int(spot.z));
}

bool MapGrids::IsAttrOn(float x, float z, AttrFlags flag) const
{
    const auto cell = CellAt(x, z);
    return !cell || HasAttr(*cell, flag);
}
}
