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

// Leads a running character around obstacles, in two ways that work independently.
class StuckRecovery
{
public:
    // ---- Detours for auto-hunt. A character that is stuck follows a path. Beside an obstacle that path maps don't
    // have, such as a barrel or a column, it runs aside for a moment, then to the other side and farther.

    // Returns the rotation in which to run instead, in degrees; none = straight on. If detours don't help, all goals
    // within `ignoreRadius` of this one are ignored for a while. 0 = never ignore it.
    std::optional<float> FindDetour(const IGameEntity& entity, glm::vec3 goal, float ignoreRadius);
    bool IsIgnored(glm::vec3 goal) const;

    // ---- A path around houses and water, for a character that doesn't get nearer to its goal.

    // Called each frame while the character runs to `goal`. Returns false if it should give up: it has been stuck for
    // too long, or the path is too long.
    bool UpdateProgress(glm::vec3 position, glm::vec3 goal);
    std::optional<glm::vec3> NextWaypoint(glm::vec3 position) const; // none = straight on

private:
    struct PathSearch;
    static std::shared_ptr<PathSearch> StartPathSearch(glm::vec3 position, glm::vec3 goal); // null without a map
    std::optional<float> FollowDetourPath(glm::vec3 position, glm::vec3 goal);
    struct IgnoredGoal
    {
        glm::vec3 position;
        float radius;
        double endTime;
    };

    // All times are game time.
    glm::vec3 _lastPosition{std::numeric_limits<float>::infinity()}; // when the character last moved on
    double _lastMoveTime = 0;
    double _detourEndTime = 0, _detourDuration = 0;
    float _detourRotation = 0;
    float _detourSide = 1;                   // 1 or -1
    std::shared_ptr<PathSearch> _detourPath; // null = none is followed
    std::vector<IgnoredGoal> _ignoredGoals;

    glm::vec3 _start{0}, _goal{0};
    float _minDistance = 0; // to the goal so far; along the path once it is known
    double _minDistanceTime = 0, _lastUpdateTime = 0;
    std::shared_ptr<PathSearch> _search; // null = not started
};
}
