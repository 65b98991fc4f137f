#include "model/StuckRecovery.h"
#include "entities/IGameEntity.h"
#include "runtime/Clock.h"
#include "runtime/Pool.h"
#include "world/DistanceField.h"
#include "world/MapManager.h"
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

namespace GameMain
{
std::optional<float> StuckRecovery::DirectionAround(const IGameEntity& entity, glm::vec3 goal, float near)
{
    constexpr double Patience = 0.7, Longest = 4, Forgotten = 60;
    constexpr float Least = 0.5f, Aside = 100;
    const double now = Clock::Time();
    const glm::vec3 here = entity.GetPixelPosition();
    if (now < _end) return _way;
    if (!entity.IsMoving() || glm::distance(here, _place) > Least)
    {
        if (now > _end + Longest) _lasts = 0;
        _place = here;
        _since = now;
    }
    if (now - std::max(_since, _end) < Patience) return {};
    if (near && _lasts >= Longest)
    {
        std::erase_if(_ignoredGoals, [&](const IgnoredGoal& one) { return one.until < now; });
        _ignoredGoals.push_back({goal, near, now + Forgotten});
        _lasts = 0;
        _since = now;
        return {};
    }
    _lasts = std::min(_lasts + Patience, Longest);
    _end = now + _lasts;
    _turn = -_turn;
    return _way = glm::degrees(std::atan2(here.x - goal.x, here.z - goal.z)) + Aside * _turn;
}

struct StuckRecovery::PathSearch
{
    Task<std::shared_ptr<DistanceField>> task;
    std::shared_ptr<DistanceField> found;
};

bool StuckRecovery::ShouldGiveUp(glm::vec3 here, glm::vec3 goal)
{
    // Seconds; Longest applies until a way around is known.
    constexpr double Doubt = 1.5, Patience = 4, Longest = 12, Pause = 0.5;
    constexpr float Nearer = 1, Flees = 3, Detour = 100, Never = std::numeric_limits<float>::max();
    const double now = Clock::Time();
    const float away = glm::distance(here, goal);
    if (now - std::exchange(_triedLast, now) > Pause || glm::distance(goal, _wanted) > Flees)
    {
        _wanted = goal;
        _nearest = Never;
        _search.reset();
    }
    if (_search && !_search->found && _search->task.Status() == TaskStatus::Done)
    {
        _search->found = _search->task.Result();
        _nearest = Never;
        if (float(_search->found->StepsAt(CellAt(here))) > away + Detour) return true;
    }
    const bool hasPath = _search && _search->found;
    const float left = hasPath ? float(_search->found->StepsAt(CellAt(here))) : away;
    if (left < _nearest - Nearer)
    {
        _nearest = left;
        _nearestSince = now;
    }
    const double waits = now - _nearestSince;
    const GameMap* map =
        waits > Doubt && !_search && MapManager::Instantiated() ? MapManager::Instance().GetMap() : nullptr;
    if (map)
        _search = std::make_shared<PathSearch>(Pool::Run([grids = map->Grids(), here, goal] {
            auto field = std::make_shared<DistanceField>(DijkstraMap(*grids, here, goal, {}));
            field->MakeFlow(0, field->size.y);
            return field;
        }));
    return waits > (hasPath ? Patience : Longest);
}

std::optional<glm::vec3> StuckRecovery::StepAround(glm::vec3 here) const
{
    return _search && _search->found ? _search->found->StepFrom(here) : std::nullopt;
}

bool StuckRecovery::HasGivenUp(glm::vec3 goal) const
{
    return std::ranges::any_of(_ignoredGoals, [&](const IgnoredGoal& one) {
        return Clock::Time() < one.until && glm::distance(one.place, goal) < one.near;
    });
}
}
