#pragma once
#include "server/Creature.h"
#include <map>
#include <set>

namespace DevServer
{
class World;
struct Guild;

// Wars between guilds. Who fells somebody of the other one wins a point; after half an hour the points decide, if nothing else has before.
class Wars
{
public:
    enum Kind : uint8_t // as the dialog that declares one numbers them
    {
        Open,   // wherever they meet
        Battle, // on the battlefield: who falls is out, and the guild that has somebody left wins
        Flags,  // there, too: who brings the other one's flag to his camp wins
    };
    static constexpr Moment Lasts = 30 * 60'000;

    // It begins when the other guild's master accepts it. One of companions does so at once, but it leaves its land for no battle.
    void Declare(World& world, GameVisitor& master, const Guild& own, const Guild& other, Kind kind);
    void Accept(World& world, GameVisitor& master, const Guild& own, const Guild& other);
    void Refuse(const World& world, const Guild& own, const Guild& other); // or take back what one has declared
    bool IsInWar(uint32_t guild) const;
    bool AreEnemies(const Creature& a, const Creature& b) const;

    void Fall(World& world, const Creature& by, const Creature& victim);
    void TellPlayer(World& world, GameVisitor& player);      // who has just come, or joined
    void Release(GameVisitor& player, uint32_t guild) const; // who leaves it
    void Step(World& world, Moment now);

    // ---- the battlefield (Battlefield.cpp)
    bool Answer(World& world, GameVisitor& called, bool comes);                              // false: nobody has called him
    bool Admits(const World& world, uint32_t pid, glm::vec2 place) const;                    // he may be there
    std::optional<glm::vec2> RisesAt(const World& world, uint32_t pid, bool isInTown) const; // none: as everywhere
    static void FaceField(const World& world, Creature& arrived);                            // from either camp

private:
    struct Fighter
    {
        size_t side = 0;
        glm::vec2 from{0}; // where he goes back to
        bool isOut = false;
    };
    static constexpr std::array<size_t, 2> Untold{SIZE_MAX, SIZE_MAX};
    struct War
    {
        uint32_t guilds[2] = {};
        Kind kind = Open;
        enum : uint8_t { Gathers, Rages, IsOver } state = Rages;
        Moment until = 0;
        int32_t points[2] = {};
        std::array<size_t, 2> told = Untold;  // how many of each there are
        std::set<uint32_t> called;            // PIDs of those who haven't answered yet
        std::map<uint32_t, Fighter> fighters; // by PID
        uint32_t carriers[2] = {};            // PIDs: who has the flag of each
        bool Has(uint32_t guild) const { return guilds[0] == guild || guilds[1] == guild; }
    };
    struct Declared
    {
        uint32_t by = 0, to = 0;
        Kind kind = Open;
        Moment until = 0;
    };
    War* Find(uint32_t guild, uint32_t other);
    std::optional<Declared> Take(uint32_t by, uint32_t to);
    void Agree(World& world, const Guild& own, const Guild& other, Kind kind);
    void Begin(World& world, War& war);
    static void TellCounts(World& world, War& war);
    void End(World& world, War& war, std::optional<size_t> winner); // none: nobody wins

    static bool Admits(const War& war, uint32_t pid);
    static void Call(World& world, War& war);
    void StepBattlefield(World& world, War& war, Moment now);
    void StepFlags(World& world, War& war, Moment now);
    void Reward(const World& world, const War& war, size_t winner);
    void PayLate(GameVisitor& player);
    static void SendHome(const World& world, War& war);

    std::vector<War> _wars;
    std::vector<Declared> _declared;
    std::set<uint32_t> _unpaid; // PIDs of winners who were away, on their way, or had no room
};
}
