#include "world/AStar.h"
#include "core/Log.h"
#include "runtime/Clock.h"
#include "world/DistanceField.h"
#include <glm/geometric.hpp>
#include <set>

namespace GameMain
{
namespace
{
constexpr float StraightCost = 10, DiagonalCost = 14; // of a step to a neighbour

struct Node
{
    glm::ivec2 parent{0}; // the cell before
    float g = 0;          // cost from the start
    float f = 0;          // estimated cost from the start to the goal through this cell
    int order = 0;        // number in the order of queueing
    bool isClosed = false;
};

class Search
{
public:
    Search(const MapGrids& map, glm::ivec2 start, glm::ivec2 goal)
        : _map(map), _start(start), _goal(goal), _straightness(0.5f / glm::length(glm::vec2(start) - glm::vec2(goal)))
    {
        Push(start, {.parent = start});
    }

    enum Result { Found, NoPath, Timeout };
    Result Run()
    {
        constexpr double MaxDuration = 5; // seconds
        const double end = Clock::RealTime() + MaxDuration;
        while (!_open.empty())
        {
            const glm::ivec2 cell = _open.begin()->cell;
            _open.erase(_open.begin());
            _nodes[KeyOf(cell)].isClosed = true;
            if (Clock::RealTime() > end) return Timeout;
            if (cell == _goal) return Found;
            for (int x = -1; x <= 1; ++x)
                for (int y = -1; y <= 1; ++y)
                    if (x != 0 || y != 0) VisitNeighbour(cell, {x, y});
        }
        return NoPath;
    }
    glm::ivec2 ParentOf(glm::ivec2 cell) { return _nodes[KeyOf(cell)].parent; }

private:
    struct OpenCell
    {
        float f;
        int order;
        glm::ivec2 cell;
        // Lowest cost first; with equal costs, the latest first.
        bool operator<(const OpenCell& other) const { return f != other.f ? f < other.f : order > other.order; }
    };
    static uint64_t KeyOf(glm::ivec2 cell) { return uint64_t(uint32_t(cell.x)) << 32 | uint32_t(cell.y); }

    bool IsWalkable(glm::ivec2 cell) const // the cell and its neighbours are free
    {
        for (int x = -1; x <= 1; ++x)
            for (int y = -1; y <= 1; ++y)
                if (_map.IsBlocked(cell + glm::ivec2(x, y))) return false;
        return true;
    }
    float Heuristic(glm::ivec2 cell) const
    {
        const glm::ivec2 distance = glm::abs(cell - _goal);
        const int diagonalSteps = std::min(distance.x, distance.y), straightSteps = std::abs(distance.x - distance.y);
        return DiagonalCost * float(diagonalSteps) + StraightCost * float(straightSteps);
    }
    void Push(glm::ivec2 cell, Node node)
    {
        node.order = ++_count;
        _open.insert({node.f, node.order, cell});
        _nodes[KeyOf(cell)] = node;
    }
    void VisitNeighbour(glm::ivec2 from, glm::ivec2 direction)
    {
        const glm::ivec2 cell = from + direction;
        const auto known = _nodes.find(KeyOf(cell));
        const bool isNew = known == _nodes.end();
        if (isNew ? !IsWalkable(cell) : known->second.isClosed) return;

        const bool isDiagonal = direction.x != 0 && direction.y != 0;
        Node node{.parent = from, .g = _nodes[KeyOf(from)].g + (isDiagonal ? DiagonalCost : StraightCost)};
        // Among equally short paths, prefers those near the straight line.
        const glm::vec2 line = _goal - _start, offset = cell - _goal;
        const float deviation = std::abs(line.x * offset.y - line.y * offset.x);
        node.f = node.g + Heuristic(cell) + _straightness * deviation;
        if (!isNew)
        {
            if (known->second.g <= node.g) return;
            _open.erase({known->second.f, known->second.order, cell});
        }
        Push(cell, node);
    }

    const MapGrids& _map;
    const glm::ivec2 _start, _goal;
    const float _straightness; // makes 0.5 per unit beside the straight line; infinite but unused if start = goal
    std::set<OpenCell> _open;
    std::unordered_map<uint64_t, Node> _nodes;
    int _count = 0;
};

// Removes all points but the ends and the corners.
void KeepCorners(std::vector<glm::vec3>& path)
{
    glm::vec3 next = path.back();
    for (size_t i = path.size() - 1; i-- > 1;)
    {
        const glm::vec3 point = path[i];
        const glm::vec3 turn = glm::normalize(path[i - 1] - point) - glm::normalize(point - next);
        const bool isStraight = glm::dot(turn, turn) <= std::numeric_limits<float>::epsilon();
        if (isStraight) path.erase(path.begin() + ptrdiff_t(i));
        next = point;
    }
}
}

std::optional<std::vector<glm::vec3>> AStar(const MapGrids& map, glm::vec3 start, glm::vec3 end)
{
    const glm::ivec2 startCell = CellAt(start), goal = CellAt(end);
    const double begin = Clock::RealTime();
    Search search(map, startCell, goal);
    const auto result = search.Run();
    if (result == Search::NoPath) return {};
    std::vector<glm::vec3> path;
    if (result == Search::Timeout) return path;
    // Logged as a warning, but only information.
    Platform::Log::Write(LogLevel::Warning, fmt::format("found in {:.1f} ms", (Clock::RealTime() - begin) * 1000));
    for (glm::ivec2 cell = goal; cell != startCell; cell = search.ParentOf(cell))
        path.emplace_back(-cell.x, 0, cell.y);
    path.emplace_back(-startCell.x, 0, startCell.y);
    KeepCorners(path);
    for (glm::vec3& point : path)
        point.y = map.HeightAt(-point.x, point.z);
    return path;
}
}
