#include "world/DistanceField.h"
#include "runtime/Numbers.h"
#include <cstring>
#include <deque>
#include <glm/geometric.hpp>

namespace GameMain
{
glm::ivec2 CellAt(glm::vec3 scenePosition)
{
    return {Truncate<int32_t>(std::floor(std::abs(scenePosition.x))), Truncate<int32_t>(std::floor(scenePosition.z))};
}

glm::ivec2 FindNearestNonBlockCell(const MapGrids& map, glm::ivec2 cell, glm::ivec2 from)
{
    // The directions that point towards `from` come first. With equal priorities, they keep the order of Movements.
    struct Step
    {
        float priority; // lowest first
        int direction;
        auto operator<=>(const Step&) const = default;
    };
    std::array<Step, std::size(Movements) - 1> steps;
    const glm::vec2 towards = from == cell ? glm::vec2(0) : glm::normalize(glm::vec2(from) - glm::vec2(cell));
    for (int i = 0; i < int(steps.size()); ++i)
        steps[size_t(i)] = {-glm::dot(glm::vec2(Movements[i + 1]), towards), i + 1};
    std::ranges::sort(steps);

    // A breadth-first search.
    const glm::ivec2 size = map.Size();
    std::vector<uint8_t> visited(size_t(size.x) * size_t(size.y));
    std::deque<glm::ivec2> queue{cell};
    for (; !queue.empty(); queue.pop_front())
    {
        const glm::ivec2 current = queue.front();
        if (!map.IsBlocked(current)) return current;
        for (const Step& step : steps)
        {
            const glm::ivec2 next = current + Movements[step.direction];
            if (!map.Has(float(next.x), float(next.y))) continue;
            uint8_t& isVisited = visited[size_t(next.y) * size_t(size.x) + size_t(next.x)];
            if (!isVisited) queue.push_back(next);
            isVisited = 1;
        }
    }
    return cell;
}

namespace
{
// Returns one byte per cell in the field's layout: 1 = free.
std::vector<uint8_t> FindFreeCells(const MapGrids& map, const DistanceField& field)
{
    constexpr int Side = SectorGrids::Side;
    std::vector<uint8_t> isFree(field.steps.size());
    for (int sectorY = 0; sectorY < map.Sectors().y; ++sectorY)
        for (int sectorX = 0; sectorX < map.Sectors().x; ++sectorX)
        {
            const auto& sector = map.GetSector({sectorX, sectorY});
            if (!sector) continue;
            for (int y = 0; y < Side; ++y)
            {
                const uint8_t* source = &sector->cells[size_t(y * Side)];
                uint8_t* target = &isFree[field.IndexOf({sectorX * Side, sectorY * Side + y})];
                for (int x = 0; x < Side; ++x)
                    target[x] = !HasAttr(source[x], AttrFlags::Block);
            }
        }
    return isFree;
}

// Marks these cells as not free. Returns the indices of those that were free.
std::vector<size_t> TakeFreeCells(const DistanceField& field, std::span<const glm::ivec2> cells,
                                  std::vector<uint8_t>& isFree)
{
    std::vector<size_t> taken;
    for (const glm::ivec2 cell : cells)
        if (field.Has(cell) && cell != field.goal && std::exchange(isFree[field.IndexOf(cell)], uint8_t(0)))
            taken.push_back(field.IndexOf(cell));
    return taken;
}

bool IsAnyOfThreeSet(const uint8_t* cells) // reads two of them at once, for speed
{
    uint16_t two;
    std::memcpy(&two, cells, sizeof two);
    return two | cells[2];
}
}

DistanceField DijkstraMap(const MapGrids& map, glm::vec3 start, glm::vec3 end, const CancelToken& token,
                          std::span<const glm::ivec2> avoided)
{
    DistanceField field{.goal = CellAt(end), .size = map.Size()};
    if (map.Has(float(field.goal.x), float(field.goal.y)) && map.IsBlocked(field.goal))
        field.goal = FindNearestNonBlockCell(map, field.goal, CellAt(start));
    field.steps.assign(field.Row() * (size_t(field.size.y) + 2), DistanceField::NotReached);
    field.flow.resize(field.steps.size());
    if (!field.Has(field.goal)) return field;

    // A breadth-first search from the goal. Cells that have been reached no longer count as free.
    const size_t row = field.Row();
    std::vector<uint8_t> isFree = FindFreeCells(map, field);
    std::vector<uint32_t> current, next; // indices of the cells to go on from in this step, and in the next one
    int32_t steps = 0;
    const auto reach = [&](size_t index) {
        if (!std::exchange(isFree[index], uint8_t(0))) return;
        field.steps[index] = steps;
        next.push_back(uint32_t(index));
    };
    const auto reachAll = [&] {
        for (++steps; !next.empty(); ++steps)
        {
            token.Check();
            current.swap(next);
            next.clear();
            for (const size_t index : current)
                for (const size_t left : {index - row - 1, index - 1, index + row - 1}) // three rows of three cells
                    if (IsAnyOfThreeSet(&isFree[left]))
                        for (size_t neighbour = left; neighbour < left + 3; ++neighbour)
                            reach(neighbour);
        }
    };
    const std::vector<size_t> avoidedCells = TakeFreeCells(field, avoided, isFree);
    reach(field.IndexOf(field.goal));
    reachAll();
    field.avoidedSteps = steps;

    // Then the avoided cells, and what can only be reached through them. They count as farther away than all others, so
    // that no path enters them.
    for (const size_t index : avoidedCells)
    {
        isFree[index] = 1;
        for (const size_t left : {index - row - 1, index - 1, index + row - 1})
            for (size_t neighbour = left; neighbour < left + 3; ++neighbour)
                if (field.steps[neighbour] != DistanceField::NotReached) next.push_back(uint32_t(neighbour));
    }
    reachAll();
    return field;
}

void DistanceField::MakeFlow(int firstRow, int endRow)
{
    const auto distanceToGoal = [&](glm::ivec2 cell) { // without walls; a step costs 10, or 14 diagonally
        const glm::ivec2 offset = glm::abs(cell - goal);
        return 14 * std::min(offset.x, offset.y) + 10 * std::abs(offset.x - offset.y);
    };
    std::array<ptrdiff_t, size_t(Direction::Max)> indexOffsets; // of the neighbours in `steps`
    for (size_t i = 0; i < indexOffsets.size(); ++i)
        indexOffsets[i] = Movements[i].y * ptrdiff_t(Row()) + Movements[i].x;
    for (glm::ivec2 cell(0, firstRow); cell.y < endRow; ++cell.y)
        for (cell.x = 0; cell.x < size.x; ++cell.x)
        {
            const int32_t* own = &steps[IndexOf(cell)];
            size_t best = 0; // Direction::None
            // A neighbour is at most one step nearer to the goal, so all nearer ones are equally good. The distance
            // without walls decides between them.
            const bool hasNextStep = *own != 0 && *own != NotReached;
            for (size_t i = 1; hasNextStep && i < indexOffsets.size(); ++i)
            {
                if (own[indexOffsets[i]] >= *own) continue;
                if (best == 0 || distanceToGoal(cell + Movements[i]) < distanceToGoal(cell + Movements[best])) best = i;
            }
            flow[IndexOf(cell)] = Direction(best);
        }
}

static glm::vec2 CentreOf(glm::ivec2 cell) { return glm::vec2(cell) + 0.5f; }

static bool IsLineFree(const DistanceField& field, glm::vec2 from, glm::vec2 to) // both in cells
{
    constexpr float Interval = 0.1f; // cells
    const int count = int(glm::distance(from, to) / Interval) + 1;
    for (int i = 0; i <= count; ++i)
        if (const glm::vec2 position = glm::mix(from, to, float(i) / float(count));
            field.StepsAt(glm::ivec2(glm::floor(position))) == DistanceField::NotReached)
            return false;
    return true;
}

// The position is in sight: a character who ran straight to a later one would get stuck at a corner.
std::optional<glm::vec3> DistanceField::StepFrom(glm::vec3 scenePosition) const
{
    constexpr int StepCount = 3;
    const glm::ivec2 start = CellAt(scenePosition), firstStep = Movements[size_t(FlowAt(start))];
    if (firstStep == glm::ivec2(0)) return {};
    // If even the first cell is behind a corner, the way there leads through one of the two cells beside it.
    glm::ivec2 result = start + glm::ivec2(firstStep.x, 0);
    if (StepsAt(result) == NotReached || firstStep.x == 0) result = start + glm::ivec2(0, firstStep.y);
    glm::ivec2 cell = start;
    for (int i = 0; i < StepCount; ++i)
    {
        cell += Movements[size_t(FlowAt(cell))];
        if (IsLineFree(*this, {std::abs(scenePosition.x), scenePosition.z}, CentreOf(cell))) result = cell;
    }
    return glm::vec3(-CentreOf(result).x, 0, CentreOf(result).y);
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
