#include "world/DistanceField.h"
#include "runtime/Numbers.h"
#include <cstring>
#include <deque>
#include <glm/geometric.hpp>

namespace GameMain
{
glm::ivec2 CellAt(glm::vec3 scene)
{
    return {Truncate<int32_t>(std::floor(std::abs(scene.x))), Truncate<int32_t>(std::floor(scene.z))};
}

glm::ivec2 FindNearestNonBlockCell(const MapGrids& map, glm::ivec2 cell, glm::ivec2 from)
{
    // Search the directions that point towards `from` first; ties keep the order of Movements.
    std::array<std::pair<float, int>, 8> directions;
    const glm::vec2 towards = from == cell ? glm::vec2(0) : glm::normalize(glm::vec2(from) - glm::vec2(cell));
    for (int i = 0; i < 8; ++i)
        directions[size_t(i)] = {-glm::dot(glm::vec2(Movements[i + 1]), towards), i + 1};
    std::ranges::sort(directions);
    const glm::ivec2 size = map.Size();
    std::vector<uint8_t> visited(size_t(size.x) * size_t(size.y));
    std::deque<glm::ivec2> open{cell};
    for (; !open.empty(); open.pop_front())
    {
        const glm::ivec2 at = open.front();
        if (!map.IsBlocked(at)) return at;
        for (const auto& [order, direction] : directions)
        {
            const glm::ivec2 next = at + Movements[direction];
            if (!map.Has(float(next.x), float(next.y))) continue;
            if (!std::exchange(visited[size_t(next.y) * size_t(size.x) + size_t(next.x)], uint8_t(1)))
                open.push_back(next);
        }
    }
    return cell;
}

namespace
{
// Returns one byte per cell in the field's layout: 1 = free.
std::vector<uint8_t> OpenCells(const MapGrids& map, const DistanceField& field)
{
    constexpr int Side = SectorGrids::Side;
    std::vector<uint8_t> open(field.steps.size());
    for (int sectorY = 0; sectorY < map.Sectors().y; ++sectorY)
        for (int sectorX = 0; sectorX < map.Sectors().x; ++sectorX)
            if (const auto& sector = map.SectorOf({sectorX, sectorY}))
                for (int y = 0; y < Side; ++y)
                {
                    uint8_t* to = &open[field.IndexOf({sectorX * Side, sectorY * Side + y})];
                    const uint8_t* from = &sector->cells[size_t(y * Side)];
                    for (int x = 0; x < Side; ++x)
                        to[x] = !HasAttr(from[x], AttrFlags::Block);
                }
    return open;
}

bool AnyOfThree(const uint8_t* cells)
{
    uint16_t two;
    std::memcpy(&two, cells, sizeof two);
    return two | cells[2];
}
}

DistanceField DijkstraMap(const MapGrids& map, glm::vec3 start, glm::vec3 end, const CancelToken& token)
{
    DistanceField field{.goal = CellAt(end), .size = map.Size()};
    if (map.Has(float(field.goal.x), float(field.goal.y)) && map.IsBlocked(field.goal))
        field.goal = FindNearestNonBlockCell(map, field.goal, CellAt(start));
    field.steps.assign(field.Row() * (size_t(field.size.y) + 2), DistanceField::NotReached);
    field.flow.resize(field.steps.size());
    if (!field.Has(field.goal)) return field;

    const size_t row = field.Row();
    std::vector<uint8_t> open = OpenCells(map, field);
    std::vector<uint32_t> now, next;
    const auto reach = [&](size_t i, int32_t steps) {
        if (!std::exchange(open[i], uint8_t(0))) return;
        field.steps[i] = steps;
        next.push_back(uint32_t(i));
    };
    reach(field.IndexOf(field.goal), 0);
    for (int32_t steps = 1; !next.empty(); ++steps)
    {
        token.Check();
        now.swap(next);
        next.clear();
        for (const size_t i : now)
            for (const size_t first : {i - row - 1, i - 1, i + row - 1})
                if (AnyOfThree(&open[first]))
                    for (size_t k = first; k < first + 3; ++k)
                        reach(k, steps);
    }
    return field;
}

void DistanceField::MakeFlow(int firstRow, int endRow)
{
    const auto away = [&](glm::ivec2 cell) {
        const glm::ivec2 off = glm::abs(cell - goal);
        return 14 * std::min(off.x, off.y) + 10 * std::abs(off.x - off.y);
    };
    std::array<ptrdiff_t, size_t(Direction::Max)> offsets;
    for (size_t way = 0; way < offsets.size(); ++way)
        offsets[way] = Movements[way].y * ptrdiff_t(Row()) + Movements[way].x;
    for (glm::ivec2 cell(0, firstRow); cell.y < endRow; ++cell.y)
        for (cell.x = 0; cell.x < size.x; ++cell.x)
        {
            const int32_t* own = &steps[IndexOf(cell)];
            size_t best = 0;
            // A neighbour is at most one step nearer to the goal, so all nearer ones tie. The straight distance breaks
            // the tie.
            if (*own != 0 && *own != NotReached)
                for (size_t way = 1; way < offsets.size(); ++way)
                    if (own[offsets[way]] < *own &&
                        (!best || away(cell + Movements[way]) < away(cell + Movements[best])))
                        best = way;
            flow[IndexOf(cell)] = Direction(best);
        }
}

std::optional<glm::vec3> DistanceField::StepFrom(glm::vec3 place) const
{
    constexpr int Ahead = 3;
    glm::ivec2 cell = CellAt(place);
    for (int i = 0; i < Ahead; ++i)
        cell += Movements[size_t(FlowAt(cell))];
    if (cell == CellAt(place)) return {};
    return glm::vec3(-(float(cell.x) + 0.5f), 0, float(cell.y) + 0.5f);
}

bool DistanceField::TracePath(glm::ivec2 from, std::vector<glm::vec4>& path) const
{
    path.clear();
    for (glm::ivec2 cell = from; path.size() <= flow.size(); cell += Movements[size_t(FlowAt(cell))])
    {
        path.emplace_back(-cell.x, 0, cell.y, StepsAt(cell));
        if (cell == goal || FlowAt(cell) == Direction::None) return true;
    }
    return false;
}
}
