#include "entities/ObstacleAvoidance.h"
#include "actors/PointInstance.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"
#include <array>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <optional>

namespace GameMain
{
// ---- entities as obstacles

static bool IsImmovable(const IGameEntity& other)
{
    const EnumActorType type = other.GetActorType();
    return type == TYPE_STONE || type == TYPE_DOOR || type == TYPE_BUILDING || type == TYPE_OBJECT ||
           other.IsResource();
}

bool BlocksMovement(const IGameEntity& other)
{
    if (other.IsDead()) return false;
    const bool isStandingNpc =
        other.IsNPC() && other.IsClickable() && !other.IsMoving() && other.GetRace() != GameEntity::StandOnRace;
    return isStandingNpc || IsImmovable(other);
}

namespace
{
// A circle on the ground that blocks all cells whose centre is inside.
struct Obstacle
{
    glm::vec2 center;
    float radius;
    bool Blocks(float x, float z) const
    {
        const glm::vec2 cellCenter = glm::floor(glm::vec2(x, z)) + 0.5f;
        return glm::distance(center, cellCenter) < radius;
    }
};

void AddObstaclesOf(const GameEntity& entity, std::vector<Obstacle>& obstacles)
{
    constexpr float MinRadius = 0.95f; // blocks one to four cells
    constexpr float Margin = 0.4f;     // units between a character and a building
    constexpr float Headroom = 1.6f;   // units; characters walk below higher parts
    const glm::vec3 position = entity.GetPixelPosition();
    if (!IsImmovable(entity))
    {
        obstacles.push_back({{position.x, position.z}, MinRadius});
        return;
    }
    for (const DynamicSphereInstance& sphere : entity.GetActor()->GetBodyPointInstance().GetSpheres())
        if (sphere.Position.y - sphere.Radius < position.y + Headroom)
            obstacles.push_back({{sphere.Position.x, sphere.Position.z}, std::max(sphere.Radius + Margin, MinRadius)});
}

bool IsInAny(std::span<const Obstacle> obstacles, float x, float z)
{
    return std::ranges::any_of(obstacles, [&](const Obstacle& obstacle) { return obstacle.Blocks(x, z); });
}

void FindObstacles(std::vector<Obstacle>& all)
{
    all.clear();
    if (!CharacterManager::Instantiated()) return;
    const Ref<IGameEntity> player = CharacterManager::Instance().GetMainEntity();
    for (const auto& entity : CharacterManager::Instance().GetAliveEntities())
    {
        if (!BlocksMovement(*entity)) continue;
        const size_t first = all.size();
        AddObstaclesOf(*entity, all);
        if (!player || !IsImmovable(*entity)) continue;
        // A guild house may be built around the player, who must be able to leave it.
        const glm::vec3 position = player->GetPixelPosition();
        if (IsInAny(std::span(all).subspan(first), position.x, position.z)) all.resize(first);
    }
}

std::span<const Obstacle> ObstaclesInThisFrame()
{
    static std::vector<Obstacle> obstacles;
    static std::optional<uint32_t> updatedInFrame;
    if (updatedInFrame != Clock::Frame())
    {
        updatedInFrame = Clock::Frame();
        FindObstacles(obstacles);
    }
    return obstacles;
}
}

bool IsOccupied(float x, float z) { return IsInAny(ObstaclesInThisFrame(), x, z); }

bool IsBlocked(float x, float z) { return MapManager::Instance().IsAttrOn(x, z, AttrFlags::Block) || IsOccupied(x, z); }

// ---- straight lines

float FreeFraction(glm::vec3 from, glm::vec3 offset)
{
    constexpr float BehindEdge = 1e-3f; // units beyond the edge of a cell, surely in the next one
    const glm::vec2 start(from.x, from.z), line(offset.x, offset.z);
    const float length = glm::length(line);
    if (length == 0) return 1;
    const float behindEdge = BehindEdge / length;
    // Goes from cell to cell. `free` is the fraction of the line that is known to be free.
    for (float free = 0; free < 1;)
    {
        const glm::vec2 position = start + line * free;
        float next = 1; // where the line enters the next cell
        for (int axis = 0; axis < 2; ++axis)
        {
            if (line[axis] == 0) continue;
            const float edge = line[axis] > 0 ? std::ceil(position[axis]) : std::floor(position[axis]);
            next = std::min(next, (edge - start[axis]) / line[axis] + behindEdge);
        }
        next = std::max(next, free + behindEdge);
        const glm::vec2 cell = start + line * std::min(next, 1.0f);
        if (IsBlocked(cell.x, cell.y)) return std::max(next - behindEdge, 0.0f);
        free = next;
    }
    return 1;
}

glm::vec3 FindFreeDestination(glm::vec3 destination, glm::vec3 from)
{
    constexpr int SearchRadius = 6;      // cells
    constexpr float EdgeDistance = 0.1f; // units that the result keeps from the edge of its cell
    constexpr float DetourWeight = 0.5f; // of the distance to `from`, compared with that to the destination
    if (!IsOccupied(destination.x, destination.z)) return destination;
    glm::vec3 best = destination;
    float lowestCost = std::numeric_limits<float>::max();
    for (int x = -SearchRadius; x <= SearchRadius; ++x)
        for (int z = -SearchRadius; z <= SearchRadius; ++z)
        {
            const glm::vec3 cell(std::floor(destination.x) + float(x), destination.y,
                                 std::floor(destination.z) + float(z));
            const glm::vec3 nearestInCell = glm::clamp(destination, cell + glm::vec3(EdgeDistance, 0, EdgeDistance),
                                                       cell + glm::vec3(1 - EdgeDistance, 0, 1 - EdgeDistance));
            const float detour = glm::distance(glm::vec2(nearestInCell.x, nearestInCell.z), glm::vec2(from.x, from.z));
            const float cost = glm::distance(nearestInCell, destination) + DetourWeight * detour;
            if (cost >= lowestCost || IsBlocked(nearestInCell.x, nearestInCell.z)) continue;
            best = nearestInCell;
            lowestCost = cost;
        }
    return best;
}

// ---- paths over a few cells

namespace
{
// The free cells within `MaxSteps` steps of a position, found by a breadth-first search.
template<int MaxSteps> class ReachableCells
{
public:
    // The map mirrors x, so the edge between two columns belongs to the one with the lower x.
    explicit ReachableCells(glm::vec3 from)
        : _from(from), _corner(std::ceil(from.x) - 1 - MaxSteps, std::floor(from.z) - MaxSteps)
    {
        _steps.fill(Unreachable);
        _previous.fill(0);
        std::array<int, Size * Size> queue{Start};
        _steps[Start] = 0;
        for (int next = 0, end = 1; next < end; ++next)
            for (const int direction : {1, -1, Size, -Size})
            {
                const int cell = queue[size_t(next)], neighbour = cell + direction;
                if (_steps[size_t(cell)] == MaxSteps || IsReachable(neighbour) || !IsFree(neighbour)) continue;
                _steps[size_t(neighbour)] = _steps[size_t(cell)] + 1;
                _previous[size_t(neighbour)] = cell;
                queue[size_t(end++)] = neighbour;
            }
    }

    // Returns the direction towards the cell that brings the most progress for its steps. It leads past a slanting
    // wall; there is none at a straight one.
    std::optional<glm::vec3> FindWayForward(glm::vec3 direction) const
    {
        constexpr float CostOfStep = 0.1f, MinProgress = 0.1f, MaxRetreat = 1; // units
        const float halfCell = (std::abs(direction.x) + std::abs(direction.z)) * 0.5f;
        // Measured to the far edge of a cell.
        const auto progress = [&](int cell) { return glm::dot(OffsetTo(cell), direction) + halfCell; };
        int goal = Start;
        float best = MinProgress;
        for (int cell = 0; cell < Size * Size; ++cell)
        {
            const float value = progress(cell) - CostOfStep * float(_steps[size_t(cell)]);
            if (!IsReachable(cell) || value <= best) continue;
            goal = cell;
            best = value;
        }
        if (goal == Start) return {};
        for (int cell = goal; cell != Start; cell = _previous[size_t(cell)])
            if (progress(cell) < -MaxRetreat) return {};
        return glm::normalize(OffsetToFirstTurn(goal));
    }

    // Returns the offset to the first turn on the shortest path; none if `position` can't be reached.
    std::optional<glm::vec3> FindFirstTurn(glm::vec3 position) const
    {
        const glm::ivec2 cell = glm::ivec2(std::ceil(position.x) - 1, std::floor(position.z)) - _corner;
        if (glm::clamp(cell, 0, Size - 1) != cell) return {};
        const int goal = cell.y * Size + cell.x;
        if (goal == Start || !IsReachable(goal)) return {};
        return OffsetToFirstTurn(goal);
    }

private:
    static constexpr int Size = 2 * MaxSteps + 1; // of the searched square
    static constexpr int Start = MaxSteps * Size + MaxSteps;
    static constexpr int Unreachable = MaxSteps + 1;

    bool IsReachable(int cell) const { return _steps[size_t(cell)] != Unreachable; }

    // Goes back along the path until a cell is reached in a straight line from the start.
    glm::vec3 OffsetToFirstTurn(int goal) const
    {
        int turn = goal;
        for (int cell = goal; cell != Start && FreeFraction(_from, OffsetTo(turn)) < 1; cell = _previous[size_t(cell)])
            turn = cell;
        return OffsetTo(turn);
    }
    glm::vec3 OffsetTo(int cell) const
    {
        return {float(_corner.x + cell % Size) + 0.5f - _from.x, 0, float(_corner.y + cell / Size) + 0.5f - _from.z};
    }
    bool IsFree(int cell) const
    {
        const glm::vec3 position = _from + OffsetTo(cell);
        return !IsBlocked(position.x, position.z);
    }

    glm::vec3 _from;
    glm::ivec2 _corner;                             // the cell with index 0
    std::array<int, Size * Size> _steps, _previous; // by cell index: steps from the start, and the cell before
};

glm::vec3 RotateOnGround(glm::vec3 direction, float degrees)
{
    return glm::angleAxis(glm::radians(degrees), glm::vec3(0, 1, 0)) * direction;
}

// Turns `direction` to one side, as little as needed for `length` free units; none if that takes `maxDegrees` or more.
std::optional<glm::vec3> FindFreeTurn(glm::vec3 from, glm::vec3 direction, float side, float length, float maxDegrees)
{
    constexpr float Step = 5; // degrees
    for (float degrees = Step; degrees < maxDegrees; degrees += Step)
        if (const glm::vec3 turned = RotateOnGround(direction, degrees * side);
            FreeFraction(from, turned * length) == 1)
            return turned;
    return {};
}
}

std::optional<glm::vec3> FindFirstWaypoint(glm::vec3 from, glm::vec3 to)
{
    constexpr int MaxSteps = 32; // enough for the path around a guild house
    if (std::abs(to.x - from.x) + std::abs(to.z - from.z) > MaxSteps) return {};
    return ReachableCells<MaxSteps>(from).FindFirstTurn(to);
}

// Slanting walls are stairs of cells. Therefore this looks several cells ahead; otherwise the character would turn at
// each stair.
glm::vec3 SlideAlongWalls(glm::vec3 from, glm::vec3 direction, float lookAhead, glm::vec3 lastDirection)
{
    constexpr float FarLookAhead = 5, LookAside = 2.5f; // units
    constexpr int MaxSteps = 6;
    if (!MapManager::Instantiated()) return direction;
    constexpr glm::vec3 NotZero(0, 0, 1e-9f); // a vector of length 0 can't be normalized
    const glm::vec3 desired = glm::normalize(glm::vec3(direction.x, 0, direction.z) + NotZero);

    const float angleToWall = glm::cross(lastDirection, desired).y > 0 ? 90.0f : -90.0f;
    const bool isSliding = glm::dot(lastDirection, desired) > 0 &&
                           FreeFraction(from, RotateOnGround(lastDirection, angleToWall) * LookAside) < 1;
    if (FreeFraction(from, desired * (isSliding ? FarLookAhead : lookAhead)) == 1) return direction;

    const std::optional<glm::vec3> way = ReachableCells<MaxSteps>(from).FindWayForward(desired);
    if (!way) return direction;
    if (isSliding && FreeFraction(from, lastDirection * lookAhead) == 1) return lastDirection;

    constexpr float Tolerance = 20, RightAngle = 90; // degrees
    const float side = glm::cross(desired, *way).y > 0 ? 1.0f : -1.0f;
    const float angleToWay = glm::degrees(std::acos(std::min(glm::dot(desired, *way), 1.0f)));
    if (const auto turned = FindFreeTurn(from, desired, side, FarLookAhead, angleToWay + Tolerance)) return *turned;
    if (const auto turned = FindFreeTurn(from, desired, side, lookAhead, RightAngle)) return *turned;
    return *way;
}
}
