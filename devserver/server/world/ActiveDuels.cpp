#include "server/world/ActiveDuels.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
static bool Includes(const std::pair<uint32_t, uint32_t>& pair, uint32_t vid)
{
    return pair.first == vid || pair.second == vid;
}

bool ActiveDuels::Challenge(uint32_t challenger, uint32_t challenged)
{
    constexpr Milliseconds TimeToAccept = 30'000;
    return _challenges.try_emplace({challenger, challenged}, ChallengeState{.end = Now() + TimeToAccept}).second;
}

// Removes challenges, so that new ones are possible. Duels that have begun go on.
void ActiveDuels::EndChallenges(const World& world, auto test)
{
    std::erase_if(_challenges, [&](const auto& entry) {
        const auto& [players, challenge] = entry;
        if (!test(players, challenge)) return false;
        const auto& [challenger, challenged] = players;
        if (!Has(challenger, challenged)) world.SendToAll(PacketGCPVP{challenger, challenged, PVP_MODE_NONE});
        return true;
    });
}

void ActiveDuels::EndExpired(const World& world, Milliseconds now)
{
    EndChallenges(world, [now](const Pair&, const ChallengeState& challenge) { return now >= challenge.end; });
}

void ActiveDuels::EndFor(const World& world, uint32_t vid, uint32_t killer)
{
    EndChallenges(world, [&](const Pair& players, const ChallengeState& challenge) {
        return Includes(players, vid) && (!challenge.isRevenge || Includes(players, killer));
    });
    std::erase_if(_duels, [&](const Pair& players) {
        if (!Includes(players, vid)) return false;
        world.SendToAll(PacketGCPVP{players.first, players.second, PVP_MODE_NONE});
        return true;
    });
    SendRevengeOf(world, vid); // clients forget revenge when a duel ends
}

// Adds a challenge by the murderer, so that the victim can accept it.
void ActiveDuels::AllowRevenge(const World& world, const WorldEntity& victim, const WorldEntity& murderer)
{
    constexpr Milliseconds Duration = 600'000;
    _challenges[{murderer.Vid(), victim.Vid()}] = {.end = Now() + Duration, .isRevenge = true};
    SendRevengeOf(world, victim.Vid());
}

// Players who are changing maps get the message that there is none, as it may be over when they arrive.
void ActiveDuels::SendRevengeOf(const World& world, uint32_t vid) const
{
    for (const auto& [players, challenge] : _challenges)
    {
        if (!challenge.isRevenge || !Includes(players, vid)) continue;
        for (const uint32_t receiver : {players.first, players.second})
            if (GameConnection* player = world.FindByVid(receiver).player)
            {
                const EnumPVPMode mode = player->travel.IsLeaving() ? PVP_MODE_NONE : PVP_MODE_REVENGE;
                player->Send(PacketGCPVP{players.first, players.second, mode});
            }
    }
}
}
