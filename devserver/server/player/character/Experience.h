#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// Experience from enemies, and new levels.
class Experience final : public Feature
{
public:
    using Feature::Feature;
    uint32_t LastVictim() const { return _lastVictim; } // race of the last killed enemy that isn't a star
    void Share(const WorldEntity& enemy);               // among the party members who see the dead enemy
    void Gain(int32_t experience);                      // may raise the level several times

private:
    std::vector<GameConnection*> PlayersWhoShare(const WorldEntity& enemy, const Party* party) const;
    void AddLevelPoints();
    void RaiseLevel(int32_t level);

    uint32_t _lastVictim = 101; // stray dogs at first, so that a polymorph marble always has a race
};
}
