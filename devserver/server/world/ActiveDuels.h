#pragma once
#include "server/world/WorldEntity.h"
#include <set>

namespace DevServer
{
class World;

// Duels between players, challenges to them, and revenge: the victim of a murder may start a duel without consent.
// Players are identified by VIDs.
class ActiveDuels
{
public:
    bool Has(uint32_t a, uint32_t b) const { return _duels.contains(std::minmax(a, b)); }
    void Start(uint32_t a, uint32_t b) { _duels.insert(std::minmax(a, b)); }
    bool HasChallenged(uint32_t challenger, uint32_t challenged) const
    {
        return _challenges.contains({challenger, challenged});
    }
    bool Challenge(uint32_t challenger, uint32_t challenged); // false if an equal challenge is still open

    // Ends the player's duels after a death, or when the player leaves. Revenge only ends if it was for this killer.
    void EndFor(const World& world, uint32_t vid, uint32_t killer = 0);
    void EndExpired(const World& world, Milliseconds now);

    void AllowRevenge(const World& world, const WorldEntity& victim, const WorldEntity& murderer);
    void SendRevengeOf(const World& world, uint32_t vid) const; // to this player and the murderers or victims

private:
    using Pair = std::pair<uint32_t, uint32_t>;
    struct ChallengeState
    {
        Milliseconds end = 0;
        bool isRevenge = false; // lasts through changes of maps, until one of the two has killed the other
    };
    void EndChallenges(const World& world, auto test);

    std::set<Pair> _duels; // the lower VID first
    // By challenger and challenged player. For revenge the murderer counts as the challenger.
    std::map<Pair, ChallengeState> _challenges;
};
}
