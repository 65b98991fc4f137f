#include "world/MapTerrain.h"
#include "core/Log.h"
#include "runtime/Numbers.h"

namespace GameMain
{
namespace
{
constexpr int Side = SectorGrids::Side;
glm::ivec2 CellOf(float x, float y) { return {Truncate<int32_t>(std::floor(x)), Truncate<int32_t>(std::floor(y))}; }
bool Inside(glm::ivec2 cell) { return cell.x >= 0 && cell.y >= 0 && cell.x < Side && cell.y < Side; }

// Returns the sum of `value` over the cells within `reach` that lie in the sector.
float SumAround(glm::ivec2 cell, int reach, auto value)
{
    float sum = 0;
    for (int y = std::max(0, cell.y - reach); y <= std::min(Side - 1, cell.y + reach); ++y)
        for (int x = std::max(0, cell.x - reach); x <= std::min(Side - 1, cell.x + reach); ++x)
            sum += value(glm::ivec2(x, y));
    return sum;
}
}

bool MapTerrain::Holds(glm::ivec2 cell, const char* who) const
{
    if (Inside(cell)) return true;
    Log::Error("MapTerrain.{}... Input Coord - X : {}, Y : {} ( Limit X : {}, Y : {})", who, cell.x, cell.y, Side,
               Side);
    return false;
}

bool MapTerrain::IsAttrOn(float x, float y, AttrFlags flag) const
{
    const glm::ivec2 cell = CellOf(x, y);
    return Holds(cell, "IsAttrOn Coordinate Error! Return false") && HasAttr(Grids->CellAt(cell.x, cell.y), flag);
}

uint8_t MapTerrain::GetAttr(float x, float y) const
{
    const glm::ivec2 cell = CellOf(x, y);
    return Holds(cell, "GetAttr Coordiante Error! Return 0") ? Grids->CellAt(cell.x, cell.y) : uint8_t(0);
}

const std::vector<float>& MapTerrain::BuildAStarCost()
{
    const auto isBlocked = [&](glm::ivec2 cell) { return HasAttr(Grids->CellAt(cell.x, cell.y), AttrFlags::Block); };
    std::vector<float> sharp(size_t(Side) * Side);
    _aStarCostMap.resize(sharp.size());
    const auto each = [](auto visit) {
        for (int y = 0; y < Side; ++y)
            for (int x = 0; x < Side; ++x)
                visit(glm::ivec2(x, y), size_t(y * Side + x));
    };
    each([&](glm::ivec2 cell, size_t i) {
        constexpr int Reach = 3;
        const auto nearness = [&](glm::ivec2 wall) {
            return isBlocked(wall) ? float(Reach + 1 - std::max(std::abs(wall.x - cell.x), std::abs(wall.y - cell.y)))
                                   : 0;
        };
        sharp[i] = isBlocked(cell) ? 0 : 1 + SumAround(cell, Reach, nearness);
    });
    each([&](glm::ivec2 cell, size_t i) {
        constexpr float Most = 20;
        _aStarCostMap[i] = std::min(
            Most, SumAround(cell, 1, [&](glm::ivec2 other) { return sharp[size_t(other.y * Side + other.x)]; }));
    });
    return _aStarCostMap;
}

float MapTerrain::GetAStarCost(float x, float y) const
{
    const glm::ivec2 cell = CellOf(x, y);
    if (!Holds(cell, "GetAStarCost Coordiante Error! Return 0") || _aStarCostMap.empty()) return 0;
    return _aStarCostMap[size_t(cell.y * Side + cell.x)];
}
}
