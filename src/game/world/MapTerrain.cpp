#include "world/MapTerrain.h"
#include "core/Log.h"
#include "runtime/Numbers.h"

namespace GameMain
{
namespace
{
constexpr int Side = SectorGrids::Side;
glm::ivec2 CellOf(float x, float y) { return {Truncate<int32_t>(std::floor(x)), Truncate<int32_t>(std::floor(y))}; }
bool IsInSector(glm::ivec2 cell) { return cell.x >= 0 && cell.y >= 0 && cell.x < Side && cell.y < Side; }
size_t IndexOf(glm::ivec2 cell) { return size_t(cell.y * Side + cell.x); }

void ForEachCellAround(glm::ivec2 center, int radius, auto action) // within the sector
{
    for (int y = std::max(0, center.y - radius); y <= std::min(Side - 1, center.y + radius); ++y)
        for (int x = std::max(0, center.x - radius); x <= std::min(Side - 1, center.x + radius); ++x)
            action(glm::ivec2(x, y));
}
}

bool MapTerrain::CheckCell(glm::ivec2 cell, const char* errorText)
{
    if (IsInSector(cell)) return true;
    Log::Error("MapTerrain.{}... Input Coord - X : {}, Y : {} ( Limit X : {}, Y : {})", errorText, cell.x, cell.y, Side,
               Side);
    return false;
}

bool MapTerrain::IsAttrOn(float x, float y, AttrFlags flag) const
{
    const glm::ivec2 cell = CellOf(x, y);
    return CheckCell(cell, "IsAttrOn Coordinate Error! Return false") && HasAttr(Grids->CellAt(cell.x, cell.y), flag);
}

uint8_t MapTerrain::GetAttr(float x, float y) const
{
    const glm::ivec2 cell = CellOf(x, y);
    return CheckCell(cell, "GetAttr Coordiante Error! Return 0") ? Grids->CellAt(cell.x, cell.y) : uint8_t(0);
}

// First computes the cost of each free cell from the walls around it, then adds up those of neighbours.
const std::vector<float>& MapTerrain::BuildAStarCost()
{
    constexpr int WallRadius = 3;
    constexpr float MaxCost = 20;
    const auto isBlocked = [&](glm::ivec2 cell) { return HasAttr(Grids->CellAt(cell.x, cell.y), AttrFlags::Block); };

    std::vector<float> ownCosts(size_t(Side) * Side); // 0 for walls
    for (glm::ivec2 cell(0); cell.y < Side; ++cell.y)
        for (cell.x = 0; cell.x < Side; ++cell.x)
        {
            if (isBlocked(cell)) continue;
            float cost = 1;
            ForEachCellAround(cell, WallRadius, [&](glm::ivec2 other) {
                const glm::ivec2 distance = glm::abs(other - cell);
                if (isBlocked(other)) cost += float(WallRadius + 1 - std::max(distance.x, distance.y));
            });
            ownCosts[IndexOf(cell)] = cost;
        }

    _aStarCostMap.resize(ownCosts.size());
    for (glm::ivec2 cell(0); cell.y < Side; ++cell.y)
        for (cell.x = 0; cell.x < Side; ++cell.x)
        {
            float sum = 0;
            ForEachCellAround(cell, 1, [&](glm::ivec2 other) { sum += ownCosts[IndexOf(other)]; });
            _aStarCostMap[IndexOf(cell)] = std::min(MaxCost, sum);
        }
    return _aStarCostMap;
}

float MapTerrain::GetAStarCost(float x, float y) const
{
    const glm::ivec2 cell = CellOf(x, y);
    if (!CheckCell(cell, "GetAStarCost Coordiante Error! Return 0") || _aStarCostMap.empty()) return 0;
    return _aStarCostMap[IndexOf(cell)];
}
}
