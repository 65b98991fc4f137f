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

// Barrels and columns are smaller than what the ways on a map know. Who runs against one goes aside for a moment; if that doesn't
// help, to the other side and farther. What lies behind something longer is left alone for a while, with what is near it.
class HuntingDetour
{
public:
    std::optional<float> Around(const IGameEntity& hunter, glm::vec3 goal, float near); // where to run instead; none: straight on
    bool HasGivenUp(glm::vec3 goal) const;                                              // never those with nothing near

    // Who was sent somewhere and comes no nearer is led around houses and water, if the map has a way that isn't too long.
    bool IsInVain(glm::vec3 here, glm::vec3 goal);             // asked in each frame in which he wants to get there
    std::optional<glm::vec3> StepAround(glm::vec3 here) const; // none: straight on

private:
    struct LongWay;
    struct Refuge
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
    std::shared_ptr<LongWay> _longWay;
    std::vector<Refuge> _refuges;
};
}
