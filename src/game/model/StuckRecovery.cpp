#include "model/StuckRecovery.h"
#include "entities/IGameEntity.h"
#include "entities/ObstacleAvoidance.h"
#include "entities/Rotation.h"
#include "runtime/Clock.h"
#include "runtime/Pool.h"
#include "world/DistanceField.h"
#include "world/MapManager.h"
#include <algorithm>
#include <glm/geometric.hpp>

namespace GameMain
{
struct StuckRecovery::PathSearch
{
    glm::vec3 goal;
    Task<std::shared_ptr<DistanceField>> task;
    std::shared_ptr<DistanceField> found{}; // while the task runs: the path to an earlier goal, or null
    bool isRunning = true;

    bool HasEnded() // returns true once
    {
        if (!isRunning || task.Status() != TaskStatus::Done) return false;
        isRunning = false;
        found = task.Result();
        return true;
    }
};

std::shared_ptr<StuckRecovery::PathSearch> StuckRecovery::StartPathSearch(glm::vec3 position, glm::vec3 goal)
{
    const GameMap* map = MapManager::Instantiated() ? MapManager::Instance().GetMap() : nullptr;
    if (!map || !map->IsValidPositionOnMap(-position.x, position.z)) return nullptr;
    const auto findPath = [grids = map->Grids(), position, goal] {
        auto field = std::make_shared<DistanceField>(DijkstraMap(*grids, position, goal, {}));
        field->MakeFlow(0, field->size.y);
        return field;
    };
    return std::make_shared<PathSearch>(goal, Pool::Run(findPath));
}

static bool IsWayFree(glm::vec3 from, glm::vec3 to) // of obstacles that the map has
{
    return !MapManager::Instantiated() || FreeFraction(from, to - from) == 1;
}

// ---- detours

std::optional<float> StuckRecovery::FindDetour(const IGameEntity& entity, glm::vec3 goal, float ignoreRadius)
{
    constexpr double StuckDelay = 0.7;                                       // seconds without movement
    constexpr double DetourGrowth = 0.7, MaxDetour = 4, IgnoreDuration = 60; // seconds
    constexpr float MinMovement = 0.5f;                                      // units
    constexpr float DetourAngle = 100;                                       // degrees away from the goal
    const double now = Clock::Time();
    const glm::vec3 position = entity.GetPixelPosition();
    if (now < _detourEndTime) return _detourRotation;

    const bool hasMoved = glm::distance(position, _lastPosition) > MinMovement;
    if (hasMoved || !entity.IsMoving()) // a character that stands still has arrived, or fights
    {
        if (now > _detourEndTime + MaxDetour) _detourDuration = 0; // the next one is short again
        _lastPosition = position;
        _lastMoveTime = now;
    }
    if (now - std::max(_lastMoveTime, _detourEndTime) < StuckDelay) return FollowDetourPath(position, goal);

    const bool isAtEndOfPath = _detourPath && _detourPath->found && !_detourPath->found->StepFrom(position);
    const bool isStuckOnPath = std::exchange(_detourPath, nullptr) != nullptr;
    if (!isStuckOnPath && !IsWayFree(position, goal)) _detourPath = StartPathSearch(position, goal);
    if (_detourPath)
    {
        _lastMoveTime = now;
        return {};
    }
    if (ignoreRadius != 0 && (isAtEndOfPath || _detourDuration >= MaxDetour))
    {
        std::erase_if(_ignoredGoals, [&](const IgnoredGoal& ignored) { return ignored.endTime < now; });
        _ignoredGoals.push_back({goal, ignoreRadius, now + IgnoreDuration});
        _detourDuration = 0;
        _lastMoveTime = now;
        return {};
    }
    _detourDuration = std::min(_detourDuration + DetourGrowth, MaxDetour);
    _detourEndTime = now + _detourDuration;
    _detourSide = -_detourSide;
    _detourRotation = RotationTowards(position, goal) + DetourAngle * _detourSide;
    return _detourRotation;
}

// Returns the direction along the path until the way to the goal is free. The goal may be another one by then. Keeps
// the path at its end: a character that gets stuck there can't reach the goal.
std::optional<float> StuckRecovery::FollowDetourPath(glm::vec3 position, glm::vec3 goal)
{
    constexpr float MaxGoalMovement = 1; // units
    if (_detourPath) _detourPath->HasEnded();
    if (!_detourPath || !_detourPath->found) return {};
    const bool isFree = IsWayFree(position, goal);
    const auto waypoint = _detourPath->found->StepFrom(position);
    if (!isFree && waypoint) return RotationTowards(position, *waypoint);
    if (isFree || glm::distance(_detourPath->goal, goal) > MaxGoalMovement) _detourPath.reset();
    return {};
}

bool StuckRecovery::IsIgnored(glm::vec3 goal) const
{
    return std::ranges::any_of(_ignoredGoals, [&](const IgnoredGoal& ignored) {
        return Clock::Time() < ignored.endTime && glm::distance(ignored.position, goal) < ignored.radius;
    });
}

// ---- the path for a reserved action

bool StuckRecovery::UpdateProgress(glm::vec3 position, glm::vec3 goal)
{
    constexpr double SearchDelay = 1.5;                          // seconds without progress until the search starts
    constexpr double TimeoutOnPath = 4, TimeoutWithoutPath = 12; // seconds without progress
    constexpr double MaxUpdateGap = 0.5;                         // seconds; after a longer one, this is a new run
    constexpr float MinProgress = 1, MaxGoalMovement = 3;        // units
    constexpr float MaxDetour = 100; // units by which the path may be longer than the straight line; a step is one unit
    constexpr float Unknown = std::numeric_limits<float>::max();
    const double now = Clock::Time();
    const float straightDistance = glm::distance(position, goal);

    const bool isNewRun = now - _lastUpdateTime > MaxUpdateGap;
    _lastUpdateTime = now;
    if (isNewRun || glm::distance(goal, _goal) > MaxGoalMovement)
    {
        _start = position;
        _goal = goal;
        _minDistance = Unknown;
        // While the search for a moved goal runs, the old path leads on. Otherwise the character would turn back to the
        // obstacle.
        const auto oldSearch = std::exchange(_search, nullptr);
        if (oldSearch && !isNewRun) _search = StartPathSearch(position, goal);
        if (_search) _search->found = oldSearch->found;
    }
    if (_search && _search->HasEnded())
    {
        _minDistance = Unknown;
        const auto detourFrom = [&](glm::vec3 from) {
            return float(_search->found->StepsAt(CellAt(from))) - glm::distance(from, goal);
        };
        // Meanwhile, the character may have run away from the path, up to the obstacle. No path leads from a start
        // inside a wall.
        if (std::min(detourFrom(_start), detourFrom(position)) > MaxDetour) return false;
    }

    const bool hasPath = _search && _search->found;
    const float distance = hasPath ? float(_search->found->StepsAt(CellAt(position))) : straightDistance;
    if (distance < _minDistance - MinProgress)
    {
        _minDistance = distance;
        _minDistanceTime = now;
    }
    const double stuckTime = now - _minDistanceTime;
    if (stuckTime > SearchDelay && !_search) _search = StartPathSearch(position, goal);
    return stuckTime <= (hasPath ? TimeoutOnPath : TimeoutWithoutPath);
}

std::optional<glm::vec3> StuckRecovery::NextWaypoint(glm::vec3 position) const
{
    return _search && _search->found ? _search->found->StepFrom(position) : std::nullopt;
}
}
