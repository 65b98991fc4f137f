#pragma once
#include "server/Creature.h"
#include <set>

namespace DevServer
{
class World;
struct Guild;

// Wars between guilds. Who fells somebody of the other one wins a point.
class Wars
{
public:
    static constexpr int32_t PointsToWin = 10;
    static constexpr Moment Lasts = 600'000;

    // It begins when the other guild declares it, too; one without players does so at once.
    void Declare(World& world, const Guild& own, const Guild& other, uint8_t type);
    void Refuse(const World& world, const Guild& own, const Guild& other);
    bool AreEnemies(uint32_t guild, uint32_t other) const;

    void Fall(World& world, const Creature& by, const Creature& victim);
    void TellPlayer(World& world, GameVisitor& player) const; // who has just come
    void TellMembers(World& world, uint32_t guild) const;     // how many there are, when somebody of this one comes or goes
    void Step(World& world, Moment now);

private:
    struct War
    {
        uint32_t guilds[2] = {};
        int32_t points[2] = {};
        uint8_t type = 0;
        Moment end = 0;
        bool Has(uint32_t guild) const { return guilds[0] == guild || guilds[1] == guild; }
    };
    void Begin(World& world, const Guild& own, const Guild& other, uint8_t type);
    static void End(World& world, const War& war);
    std::vector<War> _wars;
    std::set<std::pair<uint32_t, uint32_t>> _declared; // by whom, to whom
};
}
