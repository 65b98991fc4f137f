#include "world/PathArrows.h"
#include <algorithm>
#include <array>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
bool IsWall(glm::vec2 at, const MapGrids& grids) { return grids.IsAttrOn(-at.x, at.y, AttrFlags::Block); }

// Returns the middle of a cell, moved away from walls beside it.
glm::vec2 PlaceOf(glm::vec4 cell, const MapGrids& grids)
{
    constexpr float Off = 0.6f;
    const glm::vec2 middle(cell.x - 0.5f, cell.z + 0.5f);
    glm::vec2 away(0);
    for (const glm::ivec2 way : Movements)
        if (IsWall(middle + glm::vec2(way), grids)) away -= way;
    const glm::vec2 place = away == glm::vec2(0) ? middle : middle + glm::normalize(away) * Off;
    return IsWall(place, grids) ? middle : place;
}

bool IsFree(glm::vec2 from, glm::vec2 to, float room, const MapGrids& grids)
{
    constexpr float Each = 0.5f;
    const float length = glm::distance(from, to);
    const glm::vec2 way = (to - from) / std::max(length, 0.01f), side = glm::vec2(-way.y, way.x) * room;
    for (float along = 0; along <= length; along += Each)
        for (const float aside : {-1.0f, 0.0f, 1.0f})
            if (IsWall(from + way * along + side * aside, grids)) return false;
    return true;
}

// A polyline that begins at the goal.
class Line
{
public:
    Line(std::span<const glm::vec4> cells, const MapGrids& grids)
    {
        constexpr size_t Farthest = 150; // cells that one straight piece may replace
        std::vector<glm::vec2> places;
        for (const glm::vec4 cell : cells)
            places.push_back(PlaceOf(cell, grids));
        for (size_t at = places.size() - 1, next = at;; at = next)
        {
            Add(places[at]);
            if (!at) break;
            next = at - 1;
            for (const float room :
                 {1.0f, 0.5f}) // free space on both sides; the smaller one only where the larger allows no shortcut
            {
                while (next > 0 && at - next < Farthest && IsFree(places[at], places[next - 1], room, grids))
                    --next;
                if (next + 1 < at) break;
            }
        }
    }
    float Length() const { return _corners.back().second; }
    glm::vec2 At(float along) const // with rounded corners
    {
        constexpr float Round = 2.2f;
        glm::vec2 sum(0);
        for (const float off : {-1.0f, -0.5f, 0.0f, 0.5f, 1.0f})
            sum += Sharp(along + off * Round);
        return sum / 5.0f;
    }

private:
    void Add(glm::vec2 corner)
    {
        _corners.emplace_back(corner, _corners.empty() ? 0 : Length() + glm::distance(corner, _corners.back().first));
    }
    glm::vec2 Sharp(float along) const
    {
        const auto end = std::ranges::upper_bound(_corners, along, {}, &std::pair<glm::vec2, float>::second);
        if (end == _corners.begin() || end == _corners.end())
            return end == _corners.end() ? _corners.back().first : end->first;
        const auto begin = end - 1;
        return glm::mix(begin->first, end->first, (along - begin->second) / (end->second - begin->second));
    }

    std::vector<std::pair<glm::vec2, float>> _corners; // with their distance from the goal
};

bool IsInWall(const PathArrow& arrow, const MapGrids& grids)
{
    constexpr float Most = 0.45f; // share of its size that is tested: it may touch a wall
    const glm::vec2 middle(arrow.middle.x, arrow.middle.z),
        ahead = arrow.direction * (PathArrow::Long * Most),
        side = glm::vec2(-arrow.direction.y, arrow.direction.x) * (PathArrow::Wide * Most);
    return std::ranges::any_of(std::array{ahead, -ahead, side, -side, glm::vec2(0)},
                               [&](glm::vec2 off) { return IsWall(middle + off, grids); });
}
}

std::vector<PathArrow> BuildPathArrows(std::span<const glm::vec4> cells, const DistanceField& field,
                                       const MapGrids& grids)
{
    constexpr float BeforeGoal = 1.5f, BeforeFeet = 3.5f, Step = 0.25f;
    std::vector<PathArrow> arrows;
    if (cells.empty()) return arrows;
    const Line line(cells, grids);
    float since = PathArrow::Apart - BeforeGoal; // distance since the last arrow
    for (float along = 0; along <= line.Length() - BeforeFeet; along += Step)
    {
        const glm::vec2 at = line.At(along), way = at - line.At(along + Step);
        since += glm::length(way);
        if (since < PathArrow::Apart) continue;
        since -= PathArrow::Apart;
        const glm::vec3 middle(at.x, 0, at.y);
        const PathArrow arrow{middle, glm::normalize(way), float(field.StepsAt(CellAt(middle)))};
        if (!IsInWall(arrow, grids)) arrows.push_back(arrow);
    }
    return arrows;
}
}
