#include "model/HuntingDetour.h"
#include "entities/IGameEntity.h"
#include "runtime/Clock.h"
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
        _place = here, _since = now;
    }
    if (now - std::max(_since, _end) < Patience) return {};
    if (near && _lasts >= Longest)
    {
        std::erase_if(_refuges, [&](const Refuge& one) { return one.until < now; });
        _refuges.push_back({goal, near, now + Forgotten});
        _lasts = 0, _since = now;
        return {};
    }
    _lasts = std::min(_lasts + Patience, Longest), _end = now + _lasts, _turn = -_turn;
    return _way = glm::degrees(std::atan2(here.x - goal.x, here.z - goal.z)) + Aside * _turn;
}

bool HuntingDetour::IsInVain(glm::vec3 here, glm::vec3 goal)
{
    constexpr double Longest = 12, Pause = 0.5; // all ways around something short take so long
    constexpr float Nearer = 1, Flees = 3;
    const double now = Clock::Time();
    const float left = glm::distance(here, goal);
    if (now - std::exchange(_triedLast, now) > Pause || left < _nearest - Nearer || glm::distance(goal, _wanted) > Flees)
        _wanted = goal, _nearest = left, _nearestSince = now;
    return now - _nearestSince > Longest;
}

bool HuntingDetour::HasGivenUp(glm::vec3 goal) const
{
    return std::ranges::any_of(_refuges, [&](const Refuge& one) { return Clock::Time() < one.until && glm::distance(one.place, goal) < one.near; });
}
}
