#include "map/MapGrids.h"
#include <fmt/format.h>

namespace GameMain
{
MapGrids::MapGrids(glm::ivec2 sectorCount) : _sectorCount(sectorCount)
{
    if (sectorCount.x < 0 || sectorCount.y < 0 || int64_t(sectorCount.x) * sectorCount.y > MaxSectors)
        throw std::runtime_error(fmt::format("a map of {} x {} sectors", sectorCount.x, sectorCount.y));
    _sectors.resize(size_t(sectorCount.x * sectorCount.y));
}

MapGrids::PositionInSector MapGrids::Find(float x, float z) const
{
    constexpr float Side = SectorGrids::Side;
    const bool isInside = x >= 0 && z >= 0 && x < float(_sectorCount.x) * Side && z < float(_sectorCount.y) * Side;
    if (!isInside) return {}; // also for NaN
    const glm::ivec2 sector(int(x) / SectorGrids::Side, int(z) / SectorGrids::Side);
    return {GetSector(sector).get(), x - float(sector.x) * Side, z - float(sector.y) * Side};
}

float MapGrids::HeightAt(float x, float z) const
{
    const PositionInSector position = Find(x, z);
    return position.sector ? position.sector->HeightAt(position.x, position.z) : 0;
}

std::optional<glm::vec3> MapGrids::NormalAt(float x, float z) const
{
    const PositionInSector position = Find(x, z);
    if (!position.sector) return {};
    return position.sector->NormalAt(position.x, position.z) * glm::vec3(-1, 1, 1);
}

std::optional<float> MapGrids::WaterAt(float x, float z) const
{
    const PositionInSector position = Find(x, z);
    float height = 0;
    if (!position.sector || !position.sector->WaterAt(position.x, position.z, height)) return {};
    return height;
}

std::optional<uint8_t> MapGrids::CellAt(float x, float z) const
{
    const PositionInSector position = Find(x, z);
    if (!position.sector) return {};
    return position.sector->CellAt(int(position.x), int(position.z));
}

bool MapGrids::IsAttrOn(float x, float z, AttrFlags flag) const
{
    const auto cell = CellAt(x, z);
    return !cell || HasAttr(*cell, flag);
}
}
