#pragma once
#include "map/MapGrids.h"
#include "runtime/Pool.h"
#include <glm/vec4.hpp>
#include <span>

// Finds paths to a goal, also directly along walls. A cell is 1 x 1 unit.
namespace GameMain
{
glm::ivec2 CellAt(glm::vec3 scenePosition); // the sign of x doesn't matter: |x| is the distance from the map's corner

// Returns the nearest cell that isn't a wall. Among equally near ones, it prefers those towards `from`.
glm::ivec2 FindNearestNonBlockCell(const MapGrids& map, glm::ivec2 cell, glm::ivec2 from);

// A step to a neighbour. The order decides between equally good steps.
enum class Direction : uint8_t { None, Left, Right, Bottom, Top, BottomLeft, BottomRight, TopLeft, TopRight, Max };
// The change of the cell, by Direction.
inline constexpr glm::ivec2 Movements[] = {{0, 0},   {-1, 0}, {1, 0},  {0, -1}, {0, 1},
                                           {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

// The number of steps from each cell of a map to the goal, in eight directions; after MakeFlow(), also the next step
// from each cell.
struct DistanceField
{
    static constexpr int32_t NotReached = INT32_MAX; // the goal can't be reached from a cell

    glm::ivec2 goal{0};
    glm::ivec2 size{0};            // of the map, in cells
    std::vector<int32_t> steps{};  // row by row, with a border of unreachable cells
    std::vector<Direction> flow{}; // next steps to the goal, in the same layout
    // Avoided cells, and those that can only be reached through them, have at least so many steps.
    int32_t avoidedSteps = NotReached;

    bool Has(glm::ivec2 cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < size.x && cell.y < size.y; }
    size_t Row() const { return size_t(size.x) + 2; }
    size_t IndexOf(glm::ivec2 cell) const { return (size_t(cell.y) + 1) * Row() + size_t(cell.x) + 1; }
    int32_t StepsAt(glm::ivec2 cell) const { return Has(cell) ? steps[IndexOf(cell)] : NotReached; }
    Direction FlowAt(glm::ivec2 cell) const { return Has(cell) ? flow[IndexOf(cell)] : Direction::None; }
    bool IsAvoided(glm::ivec2 cell) const { return StepsAt(cell) >= avoidedSteps; } // true for walls, too

    void MakeFlow(int firstRow, int endRow); // fills `flow` for these rows; several jobs may do so at once

    // Returns the scene position a few steps nearer to the goal; null at the goal, or if no step leads on.
    std::optional<glm::vec3> StepFrom(glm::vec3 scenePosition) const;

    // Collects the cells from `from` to the goal as (-x, 0, y, steps). The path ends early where no step leads on.
    // Returns false if it runs in circles.
    bool TracePath(glm::ivec2 from, std::vector<glm::vec4>& path) const;
};

// Runs on any thread. `start` and `end` are scene positions. A goal in a wall moves out of it, towards `start`. Paths
// lead around the cells `avoided`, unless there is no other way. Throws if it is cancelled.
DistanceField DijkstraMap(const MapGrids& map, glm::vec3 start, glm::vec3 end, const CancelToken& token,
                          std::span<const glm::ivec2> avoided = {});
}
