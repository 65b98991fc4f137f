#pragma once
#include <cstdint>
#include <glm/vec3.hpp>
#include <limits>
#include <memory>
#include <optional>
#include <vector>

namespace GameMain
{
class IGameEntity;

// Leads a character around obstacles that path maps don't have, such as barrels and columns. A character that is stuck
// goes aside for a moment, then to the other side and farther. If that doesn't help, the goal and everything near it
// are ignored for a while.
class StuckRecovery
{
public:
    // Direction to run instead, in degrees; none = straight on.
    std::optional<float> DirectionAround(const IGameEntity& entity, glm::vec3 goal, float near);
    bool HasGivenUp(glm::vec3 goal) const; // goals with `near` = 0 are never given up

    // Leads a player who makes no progress around houses and water, if the map has a way that isn't too long.
    bool ShouldGiveUp(glm::vec3 here, glm::vec3 goal);         // called each frame on the way; true = give up
    std::optional<glm::vec3> StepAround(glm::vec3 here) const; // next point of the way around; none = straight on

private:
    struct PathSearch;
    struct IgnoredGoal
    {
        glm::vec3 place;
        float near;
        double until;
    };

    glm::vec3 _place{std::numeric_limits<float>::infinity()};
    double _since = 0, _end = 0, _lasts = 0;
    float _way = 0, _turn = 1;
    glm::vec3 _wanted{0};
    float _nearest = 0;
    double _nearestSince = 0, _triedLast = 0;
    std::shared_ptr<PathSearch> _search;
    std::vector<IgnoredGoal> _ignoredGoals;
};
}
