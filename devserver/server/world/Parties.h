#pragma once
#include "server/world/People.h"

namespace DevServer
{
class World;
struct WorldEntity;

class Parties
{
public:
    Party* Of(uint32_t pid); // null if the character has no party
    // Returns whether both are players of the same party, wherever they are.
    bool AreTogether(const World& world, const WorldEntity& a, const WorldEntity& b) const;
    void Remove(World& world, uint32_t pid);     // a member who leaves, or is removed
    static void SendChanges(const World& world); // to all players, about their own party
    static PartyBonuses BonusesOf(const World& world, const Party& party, uint32_t pid);

    std::vector<Party> all;
};
}
