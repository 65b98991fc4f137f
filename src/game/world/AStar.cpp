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
struct Node
{
    glm::ivec2 parent{0};
    float g = 0, f = 0;
    int order = 0; // of queueing
    bool isClosed = false;
};

class Search
{
public:
    Search(const MapGrids& map, glm::ivec2 start, glm::ivec2 goal)
        : _map(map), _start(start), _goal(goal), _straightness(0.5f / glm::length(glm::vec2(start) - glm::vec2(goal)))
    {
        Queue(start, {.parent = start});
    }

    enum Result { Found, NoWay, TooLate };
    Result Run()
    {
        constexpr double Longest = 5; // seconds
        const double end = Clock::RealTime() + Longest;
        while (!_open.empty())
        {
            const glm::ivec2 cell = _open.begin()->cell;
            _open.erase(_open.begin());
            _nodes[KeyOf(cell)].isClosed = true;
            if (Clock::RealTime() > end) return TooLate;
            if (cell == _goal) return Found;
            for (int x = -1; x <= 1; ++x)
                for (int y = -1; y <= 1; ++y)
                    if (x || y) Reach(cell, {x, y});
        }
        return NoWay;
    }
    glm::ivec2 ParentOf(glm::ivec2 cell) { return _nodes[KeyOf(cell)].parent; }

private:
    struct Waiting
    {
        float f;
        int order;
        glm::ivec2 cell;
        // Among equals, the latest first.
        bool operator<(const Waiting& other) const { return f != other.f ? f < other.f : order > other.order; }
    };
    static uint64_t KeyOf(glm::ivec2 cell) { return uint64_t(uint32_t(cell.x)) << 32 | uint32_t(cell.y); }

    bool IsWalkable(glm::ivec2 cell) const
    {
        for (int x = -1; x <= 1; ++x)
            for (int y = -1; y <= 1; ++y)
                if (_map.IsBlocked(cell + glm::ivec2(x, y))) return false;
        return true;
    }
    float Heuristic(glm::ivec2 cell) const
    {
        const glm::ivec2 off = glm::abs(cell - _goal);
        return float(14 * std::min(off.x, off.y) + 10 * std::abs(off.x - off.y));
    }
    void Queue(glm::ivec2 cell, Node node)
    {
        node.order = ++_count;
        _open.insert({node.f, node.order, cell});
        _nodes[KeyOf(cell)] = node;
    }
    void Reach(glm::ivec2 from, glm::ivec2 way)
    {
        const glm::ivec2 cell = from + way;
        const auto known = _nodes.find(KeyOf(cell));
        if (known == _nodes.end() ? !IsWalkable(cell) : known->second.isClosed) return;
        Node node{.parent = from, .g = _nodes[KeyOf(from)].g + (way.x && way.y ? 14 : 10)};
        // Ways near the straight line are preferred.
        const glm::vec2 line = _goal - _start, off = cell - _goal;
        node.f = node.g + Heuristic(cell) + _straightness * std::abs(line.x * off.y - line.y * off.x);
        if (known != _nodes.end())
        {
            if (known->second.g <= node.g) return;
            _open.erase({known->second.f, known->second.order, cell});
        }
        Queue(cell, node);
    }

    const MapGrids& _map;
    const glm::ivec2 _start, _goal;
    const float _straightness;
    std::set<Waiting> _open;
    std::unordered_map<uint64_t, Node> _nodes;
    int _count = 0;
};

void KeepCorners(std::vector<glm::vec3>& path)
{
    glm::vec3 next = path.back();
    for (size_t i = path.size() - 1; i-- > 1;)
    {
        const glm::vec3 point = path[i], turn = glm::normalize(path[i - 1] - point) - glm::normalize(point - next);
        if (glm::dot(turn, turn) <= std::numeric_limits<float>::epsilon()) path.erase(path.begin() + ptrdiff_t(i));
        next = point;
    }
}
}

std::optional<std::vector<glm::vec3>> AStar(const MapGrids& map, glm::vec3 start, glm::vec3 end)
{
    const glm::ivec2 from = CellAt(start), goal = CellAt(end);
    const double begin = Clock::RealTime();
    Search search(map, from, goal);
    const auto result = search.Run();
    if (result == Search::NoWay) return {};
    std::vector<glm::vec3> path;
    if (result == Search::TooLate) return path;
    Platform::Log::Write(LogLevel::Warning, fmt::format("found in {:.1f} ms", (Clock::RealTime() - begin) * 1000));
    for (glm::ivec2 cell = goal;; cell = search.ParentOf(cell))
    {
        path.emplace_back(-cell.x, 0, cell.y);
        if (cell == from) break;
    }
    KeepCorners(path);
    for (glm::vec3& point : path)
        point.y = map.HeightAt(-point.x, point.z);
    return path;
}
}
