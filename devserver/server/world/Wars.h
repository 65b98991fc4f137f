#pragma once
#include "server/world/WorldEntity.h"
#include <map>
#include <optional>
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
        Flags,  // on the battlefield: the guild that brings the enemy's flag to its own flag wins
    };
    static constexpr Milliseconds Duration = 30 * 60'000;

    // The war begins when the other guild's master accepts it. Guilds of companions accept at once, but only open wars.
    void Declare(World& world, GameConnection& master, const Guild& own, const Guild& other, Kind kind);
    bool IsDeclared(const Guild& from, const Guild& to) const; // and not yet accepted
    void Accept(World& world, GameConnection& master, const Guild& own, const Guild& other);
    void Refuse(World& world, const Guild& own, const Guild& other); // or withdraws the own declaration
    bool IsInWar(uint32_t guild) const;
    bool AreEnemies(const WorldEntity& a, const WorldEntity& b) const;

    void OnKill(World& world, const WorldEntity& attacker, const WorldEntity& victim);
    // For a player who has entered the game or joined a guild. Also gives a prize that is still due.
    void SendWarsTo(World& world, GameConnection& player);
    void SendEndTo(GameConnection& player, uint32_t guild) const; // who leaves the guild
    void Step(World& world, Milliseconds now);

    // ---- the battlefield (Battlefield.cpp)
    bool AnswerCall(World& world, GameConnection& player, bool accepts); // false if the player wasn't called
    // Whether the player may be at this position: only fighters may be on the battlefield.
    bool MayBeAt(const World& world, uint32_t pid, glm::vec2 position) const;
    // Returns where a fallen fighter revives; none = as usual.
    std::optional<glm::vec2> RevivalPosition(const World& world, uint32_t pid, bool isInTown) const;
    static void TurnToBattlefield(const World& world, WorldEntity& fighter); // after the arrival in a camp

private:
    struct Fighter
    {
        size_t side = 0;
        glm::vec2 returnPosition{0}; // where the fighter came from
        bool isOut = false;
    };
    static constexpr std::array<size_t, 2> NotSent{SIZE_MAX, SIZE_MAX};
    struct War // arrays have an element for each side
    {
        std::array<uint32_t, 2> guilds{};
        Kind kind = Open;
        enum : uint8_t { Gathering, Running, Over } state = Running;
        Milliseconds stateEnd = 0;
        std::array<int32_t, 2> points{};
        std::array<size_t, 2> sentCounts = NotSent; // the numbers of fighters that clients show
        std::set<uint32_t> called;                  // PIDs of players who haven't answered yet
        std::map<uint32_t, Fighter> fighters;       // by PID
        std::array<uint32_t, 2> flagCarriers{};     // PIDs of the enemies who carry the side's flag; 0 = none
        bool Includes(uint32_t guild) const { return guilds[0] == guild || guilds[1] == guild; }
        size_t SideOf(uint32_t guild) const { return guilds[1] == guild ? 1 : 0; }
    };
    struct Declaration
    {
        uint32_t from = 0, to = 0; // guilds
        Kind kind = Open;
        Milliseconds end = 0;
        bool IsBetween(uint32_t declarer, uint32_t other) const { return from == declarer && to == other; }
    };
    War* Find(uint32_t guild, uint32_t other);
    std::optional<Declaration> TakeDeclaration(uint32_t from, uint32_t to); // removes it; none if there is none
    void EndDeclarations(World& world, Milliseconds now);
    void Prepare(World& world, const Guild& own, const Guild& other, Kind kind);
    void Start(World& world, War& war);
    static void SendCounts(World& world, War& war);
    void End(World& world, War& war, std::optional<size_t> winner); // a side; none = a draw

    static bool IsFighter(const War& war, uint32_t pid); // false if the fighter is out
    static void CallMembers(World& world, War& war);
    void StepBattlefield(World& world, War& war, Milliseconds now);
    static bool HaveAllArrived(const World& world, const War& war);
    static bool IsEliminated(World& world, const War& war, uint32_t pid, const Fighter& fighter);
    void StepFlags(World& world, War& war, Milliseconds now);
    static void ReturnFlag(World& world, War& war, size_t side);
    static void LetEnemiesTakeFlag(World& world, War& war, size_t side, Milliseconds now);
    void Reward(const World& world, const War& war, size_t winner);
    void PayLate(GameConnection& player);
    static void SendHome(const World& world, War& war);

    std::vector<War> _wars;
    std::vector<Declaration> _declarations;
    std::set<uint32_t> _unpaid; // PIDs of winners who were away, on their way, or had no room
};
}
