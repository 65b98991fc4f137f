#include "model/HuntingDetour.h"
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
std::optional<float> HuntingDetour::Around(const IGameEntity& hunter, glm::vec3 goal, float near)
{
    constexpr double Patience = 0.7, Longest = 4, Forgotten = 60;
    constexpr float Least = 0.5f, Aside = 100;
    const double now = Clock::Time();
    const glm::vec3 here = hunter.GetPixelPosition();
    if (now < _end) return _way;
    if (!hunter.IsMoving() || glm::distance(here, _place) > Least)
    {
        if (now > _end + Longest) _lasts = 0;
        _place = here;
        _since = now;
    }
    if (now - std::max(_since, _end) < Patience) return {};
    if (near && _lasts >= Longest)
    {
        std::erase_if(_refuges, [&](const Refuge& one) { return one.until < now; });
        _refuges.push_back({goal, near, now + Forgotten});
        _lasts = 0;
        _since = now;
        return {};
    }
    _lasts = std::min(_lasts + Patience, Longest);
    _end = now + _lasts;
    _turn = -_turn;
    return _way = glm::degrees(std::atan2(here.x - goal.x, here.z - goal.z)) + Aside * _turn;
}

struct HuntingDetour::LongWay
{
    Task<std::shared_ptr<DistanceField>> search;
    std::shared_ptr<DistanceField> found;
};

bool HuntingDetour::IsInVain(glm::vec3 here, glm::vec3 goal)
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
        _longWay.reset();
    }
    if (_longWay && !_longWay->found && _longWay->search.Status() == TaskStatus::Done)
    {
        _longWay->found = _longWay->search.Result();
        _nearest = Never;
        if (float(_longWay->found->StepsAt(CellAt(here))) > away + Detour) return true;
    }
    const bool isLed = _longWay && _longWay->found;
    const float left = isLed ? float(_longWay->found->StepsAt(CellAt(here))) : away;
    if (left < _nearest - Nearer)
    {
        _nearest = left;
        _nearestSince = now;
    }
    const double waits = now - _nearestSince;
    const GameMap* map =
        waits > Doubt && !_longWay && MapManager::Instantiated() ? MapManager::Instance().GetMap() : nullptr;
    if (map)
        _longWay = std::make_shared<LongWay>(Pool::Run([grids = map->Grids(), here, goal] {
            auto field = std::make_shared<DistanceField>(DijkstraMap(*grids, here, goal, {}));
            field->MakeFlow(0, field->size.y);
            return field;
        }));
    return waits > (isLed ? Patience : Longest);
}

std::optional<glm::vec3> HuntingDetour::StepAround(glm::vec3 here) const
{
    return _longWay && _longWay->found ? _longWay->found->StepFrom(here) : std::nullopt;
}

bool HuntingDetour::HasGivenUp(glm::vec3 goal) const
{
    return std::ranges::any_of(_refuges, [&](const Refuge& one) {
        return Clock::Time() < one.until && glm::distance(one.place, goal) < one.near;
    });
}
}
