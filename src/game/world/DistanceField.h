#pragma once
#include "map/MapGrids.h"
#include "runtime/Pool.h"
#include <glm/vec4.hpp>

// The way to a goal for who may stand anywhere. Cells are whole places on a map, one a unit.
namespace GameMain
{
glm::ivec2 CellAt(glm::vec3 scene); // whatever the scene's x is, its cell lies at that distance from the corner

// The nearest cell that isn't a wall; those towards `from` come first.
glm::ivec2 FindNearestNonBlockCell(const MapGrids& map, glm::ivec2 cell, glm::ivec2 from);

// From each cell one step to the goal. The order decides between equals.
enum class Direction : uint8_t { None, Left, Right, Bottom, Top, BottomLeft, BottomRight, TopLeft, TopRight, Max };
inline constexpr glm::ivec2 Movements[] = {{0, 0}, {-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

// How many steps each cell of a map is from its goal, along all eight directions; and later, where to go from there.
struct DistanceField
{
    static constexpr int32_t NotReached = INT32_MAX;

    glm::ivec2 goal{0}, size{0};
    std::vector<int32_t> steps{};  // row by row, with one cell more on each side that nobody reaches
    std::vector<Direction> flow{}; // the same

    bool Has(glm::ivec2 cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < size.x && cell.y < size.y; }
    size_t Row() const { return size_t(size.x) + 2; }
    size_t IndexOf(glm::ivec2 cell) const { return (size_t(cell.y) + 1) * Row() + size_t(cell.x) + 1; }
    int32_t StepsAt(glm::ivec2 cell) const { return Has(cell) ? steps[IndexOf(cell)] : NotReached; }
    Direction FlowAt(glm::ivec2 cell) const { return Has(cell) ? flow[IndexOf(cell)] : Direction::None; }

    void MakeFlow(int firstRow, int endRow); // of these rows; for jobs

    std::optional<glm::vec3> StepFrom(glm::vec3 place) const; // a few units on along the way; none at its end

    // The cells from there to the goal as (-x, 0, y, steps). It ends early where nothing leads on. False: it goes in circles.
    bool RollDown(glm::ivec2 from, std::vector<glm::vec4>& path) const;
};

// Any thread. A goal in a wall moves out of it, towards `start`; both are places of the scene. Throws when it is cancelled.
DistanceField DijkstraMap(const MapGrids& map, glm::vec3 start, glm::vec3 end, const CancelToken& token);
}
