#include "world/PathArrows.h"
#include <algorithm>
#include <array>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
bool IsWall(glm::vec2 position, const MapGrids& grids)
{
    return grids.IsAttrOn(-position.x, position.y, AttrFlags::Block);
}

// Returns the centre of a cell from DistanceField::TracePath(), moved away from walls beside it. In the scene, x runs
// against the cells of the map.
glm::vec2 GetPathPoint(glm::vec4 cell, const MapGrids& grids)
{
    constexpr float DistanceFromWall = 0.6f; // units from the cell's centre
    const glm::vec2 center(cell.x - 0.5f, cell.z + 0.5f);
    glm::vec2 awayFromWalls(0);
    for (const glm::ivec2 direction : Movements)
        if (IsWall(center + glm::vec2(direction), grids)) awayFromWalls -= direction;
    if (awayFromWalls == glm::vec2(0)) return center;
    const glm::vec2 moved = center + glm::normalize(awayFromWalls) * DistanceFromWall;
    return IsWall(moved, grids) ? center : moved;
}

bool IsCorridorFree(glm::vec2 from, glm::vec2 to, float halfWidth, const MapGrids& grids)
{
    constexpr float Step = 0.5f; // units between two tests
    const float length = glm::distance(from, to);
    const glm::vec2 direction = (to - from) / std::max(length, 0.01f);
    const glm::vec2 side = glm::vec2(-direction.y, direction.x) * halfWidth;
    for (float distance = 0; distance <= length; distance += Step)
        for (const float sideFraction : {-1.0f, 0.0f, 1.0f})
            if (IsWall(from + direction * distance + side * sideFraction, grids)) return false;
    return true;
}

bool LeadsThroughAvoidedCells(glm::vec2 from, glm::vec2 to, const DistanceField& field)
{
    constexpr float Step = 0.5f; // units between two tests
    const int count = int(glm::distance(from, to) / Step) + 1;
    for (int i = 0; i <= count; ++i)
        if (const glm::vec2 point = glm::mix(from, to, float(i) / float(count));
            field.IsAvoided(CellAt({point.x, 0, point.y})))
            return true;
    return false;
}

// Returns the index of the farthest point before `from` that can be reached from there in a straight line.
size_t FindNextCorner(const std::vector<glm::vec2>& points, size_t from, const DistanceField& field,
                      const MapGrids& grids)
{
    constexpr size_t MaxSkipped = 150;         // points that one straight line may replace
    for (const float halfWidth : {1.0f, 0.5f}) // the narrow corridor only where the wide one allows no shortcut
    {
        size_t corner = from - 1;
        for (size_t next = from - 1; next > 0 && from - next < MaxSkipped; --next)
        {
            if (!IsCorridorFree(points[from], points[next - 1], halfWidth, grids)) break;
            if (!LeadsThroughAvoidedCells(points[from], points[next - 1], field)) corner = next - 1;
        }
        if (corner < from - 1) return corner;
    }
    return from - 1;
}

// A line from the goal to the start of a path. Distances are units from the goal.
class PathLine
{
public:
    PathLine(std::span<const glm::vec4> cells, const DistanceField& field, const MapGrids& grids)
    {
        std::vector<glm::vec2> points;
        for (const glm::vec4 cell : cells)
            points.push_back(GetPathPoint(cell, grids));
        size_t current = points.size() - 1;
        AddCorner(points[current]);
        while (current > 0)
        {
            current = FindNextCorner(points, current, field, grids);
            AddCorner(points[current]);
        }
    }
    float Length() const { return _corners.back().distance; }

    // Returns the average of some points around `distance`, which rounds the corners.
    glm::vec2 GetSmoothPoint(float distance) const
    {
        constexpr float Radius = 2.2f; // units
        constexpr float Offsets[] = {-1, -0.5f, 0, 0.5f, 1};
        glm::vec2 sum(0);
        for (const float offset : Offsets)
            sum += GetPoint(distance + offset * Radius);
        return sum / float(std::size(Offsets));
    }

private:
    struct Corner
    {
        glm::vec2 position;
        float distance;
    };
    void AddCorner(glm::vec2 position)
    {
        const float distance = _corners.empty() ? 0 : Length() + glm::distance(position, _corners.back().position);
        _corners.push_back({position, distance});
    }
    glm::vec2 GetPoint(float distance) const
    {
        const auto end = std::ranges::upper_bound(_corners, distance, {}, &Corner::distance);
        if (end == _corners.end()) return _corners.back().position;
        if (end == _corners.begin()) return end->position;
        const auto begin = end - 1;
        const float fraction = (distance - begin->distance) / (end->distance - begin->distance);
        return glm::mix(begin->position, end->position, fraction);
    }

    std::vector<Corner> _corners;
};

bool IsInWall(const PathArrow& arrow, const MapGrids& grids)
{
    constexpr float TestedFraction = 0.45f; // of its size, from the centre: an arrow may touch a wall
    const glm::vec2 center(arrow.center.x, arrow.center.z);
    const glm::vec2 ahead = arrow.direction * (PathArrow::Length * TestedFraction);
    const glm::vec2 side = glm::vec2(-arrow.direction.y, arrow.direction.x) * (PathArrow::Width * TestedFraction);
    return std::ranges::any_of(std::array{ahead, -ahead, side, -side, glm::vec2(0)},
                               [&](glm::vec2 offset) { return IsWall(center + offset, grids); });
}
}

std::vector<PathArrow> BuildPathArrows(std::span<const glm::vec4> cells, const DistanceField& field,
                                       const MapGrids& grids)
{
    constexpr float DistanceFromGoal = 1.5f, DistanceFromPlayer = 3.5f, Step = 0.25f; // units
    std::vector<PathArrow> arrows;
    if (cells.empty()) return arrows;
    const PathLine line(cells, field, grids);
    float sinceLastArrow = PathArrow::Spacing - DistanceFromGoal;
    for (float distance = 0; distance <= line.Length() - DistanceFromPlayer; distance += Step)
    {
        const glm::vec2 point = line.GetSmoothPoint(distance);
        const glm::vec2 towardsGoal = point - line.GetSmoothPoint(distance + Step);
        sinceLastArrow += glm::length(towardsGoal);
        if (sinceLastArrow < PathArrow::Spacing) continue;
        sinceLastArrow -= PathArrow::Spacing;
        const glm::vec3 center(point.x, 0, point.y);
        const PathArrow arrow{
            .center = center, .direction = glm::normalize(towardsGoal), .steps = float(field.StepsAt(CellAt(center)))};
        if (!IsInWall(arrow, grids)) arrows.push_back(arrow);
    }
    return arrows;
}
}
