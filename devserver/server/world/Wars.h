#pragma once
#include "server/world/WorldEntity.h"
#include <map>
#include <set>

namespace DevServer
{
class World;
struct Guild;

// Wars between guilds. Each kill scores a point. After half an hour the points decide, unless the war has ended before.
class Wars
{
public:
    enum Kind : uint8_t // numbered as in the dialog that declares a war
    {
        Open,   // wherever they meet
        Battle, // on the battlefield: fallen fighters are out, and the guild with the last ones wins
        Flags,  // on the battlefield: the guild that brings the enemy's flag to its own camp wins
    };
    static constexpr Moment Lasts = 30 * 60'000;

    // The war begins when the other guild's master accepts it. Guilds of companions accept at once, but only open wars.
    void Declare(World& world, GameConnection& master, const Guild& own, const Guild& other, Kind kind);
    void Accept(World& world, GameConnection& master, const Guild& own, const Guild& other);
    void Refuse(const World& world, const Guild& own, const Guild& other); // or withdraws the own declaration
    bool IsInWar(uint32_t guild) const;
    bool AreEnemies(const WorldEntity& a, const WorldEntity& b) const;

    void OnKill(World& world, const WorldEntity& by, const WorldEntity& victim);
    void TellPlayer(World& world,
                    GameConnection& player); // for a player who has just entered the game or joined a guild
    void Release(GameConnection& player, uint32_t guild) const; // for a player who leaves the guild
    void Step(World& world, Moment now);

    // ---- the battlefield (Battlefield.cpp)
    bool Answer(World& world, GameConnection& called, bool comes);        // false if the player wasn't called
    bool Admits(const World& world, uint32_t pid, glm::vec2 place) const; // whether the player may be there
    std::optional<glm::vec2> RisesAt(const World& world, uint32_t pid, bool isInTown) const; // none = as usual
    static void FaceField(const World& world, WorldEntity& arrived); // turns arriving fighters to the middle

private:
    struct Fighter
    {
        size_t side = 0;
        glm::vec2 from{0}; // where the fighter returns to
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
        std::array<size_t, 2> told = Untold;  // the numbers of both sides that clients know
        std::set<uint32_t> called;            // PIDs of those who haven't answered yet
        std::map<uint32_t, Fighter> fighters; // by PID
        uint32_t carriers[2] = {};            // PIDs of those who carry each guild's flag; 0 = nobody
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
    void End(World& world, War& war, std::optional<size_t> winner); // none = a draw

    static bool Admits(const War& war, uint32_t pid);
    static void Call(World& world, War& war);
    void StepBattlefield(World& world, War& war, Moment now);
    void StepFlags(World& world, War& war, Moment now);
    void Reward(const World& world, const War& war, size_t winner);
    void PayLate(GameConnection& player);
    static void SendHome(const World& world, War& war);

    std::vector<War> _wars;
    std::vector<Declared> _declared;
    std::set<uint32_t> _unpaid; // PIDs of winners who were away, on their way, or had no room
};
}
