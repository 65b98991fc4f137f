#pragma once
#include "core/EntityState.h"
#include "core/Enumerations.h"
#include "net/packets/GCCharacters.h"
#include "net/packets/GCCombat.h"
#include <glm/geometric.hpp>
#include <glm/vec2.hpp>
#include <map>

namespace DevServer
{
using namespace VuriZaz;
class GameConnection;
struct Npc;

using Moment = int64_t; // milliseconds of the server's clock
Moment Now();

// A temporary effect on a creature: a buff, a potion or poison.
struct StatusEffect
{
    uint32_t type = 0;                 // EnumAffect, for the player's list of affects
    EnumPointTypes point = POINT_NONE; // the point that it changes
    int32_t value = 0;                 // added to the point; poison: damage per second
    uint32_t flag = AFFECT_NUM;        // shown to everybody; AFFECT_NUM = none
    Moment end = 0;
    uint32_t from = 0, skill = 0; // VID of the poisoner; the skill that gave the effect, or 0
    Moment next = 0;              // when poison hurts next; 0 = never

    bool OutlivesDeath() const { return !skill && point != POINT_NONE && value > 0; } // potions and bought bonuses
};

struct Spawn;
struct AiState // the state of creatures that the server moves
{
    glm::vec2 home{0};
    float range = 0; // units around its home
    const Spawn* spawn = nullptr;
    EnumMobAiFlag flags{};
    EnumMobImmuneFlag immune{};
    bool isPoisonous = false;
    Moment next = 0; // time of its next decision
    uint32_t victim = 0;
    Moment reached = 0;                      // when it was last near its victim
    Moment struck = 0;                       // when an attacker beside it last hit it
    float reach = 0;                         // of the attack in progress
    Moment hits = 0;                         // when that attack hits; 0 = none
    int quarters = 4;                        // quarters of its health that are left
    bool hasRisen = false, isRising = false; // monsters revive only once, simulated players always
    std::map<uint32_t, int32_t> wounds{};    // damage done by players, by VID
};

// A player, NPC, monster or clickable thing in the world. Positions are the server's x, y; turns are steps of 5
// degrees.
struct WorldEntity
{
    EnumActorType type = TYPE_ENEMY;
    uint16_t race = 0, mask = 0; // the actual race, and the one that others see; 0 = the actual one
    std::string name;            // of players and NPCs; the client names all others by their race
    uint8_t empire = 0;
    uint32_t level = 1;
    PacketGCCharacterUpdate looks; // also its VID
    uint32_t appearance = 0;       // a counter: clients that know an older value get a new announcement, see Reappear

    GameConnection* player = nullptr;
    const Npc* npc = nullptr;
    std::unique_ptr<AiState> ai;

    int32_t health = 1, maxHealth = 1, attack = 0, defence = 0, experience = 0; // players use their points instead
    Moment gone = 0; // when the dead body disappears or revives; 0 = alive
    std::vector<StatusEffect> effects;
    bool HasFlag(uint32_t flag) const { return looks.AffectFlag[flag / 32] >> flag % 32 & 1; }
    void SetFlag(uint32_t flag, bool isOn);

    uint32_t Vid() const { return looks.VID; }
    void Reappear() { ++appearance; } // for changes that an update can't make: mounts and revival

    // ---- position. Creatures walk at constant speed.
    void Stand(glm::vec2 place)
    {
        _from = _to = place;
        _departure = _arrival = 0;
    }
    void Walk(glm::vec2 to, float pace, Moment now); // units a second
    void LookAt(glm::vec2 place);
    glm::vec2 PositionAt(Moment now) const;
    glm::vec2 Destination() const { return _to; }
    Moment Arrival() const { return _arrival; }
    bool IsWalking(Moment now) const { return now < _arrival; }
    bool isStrolling = false;           // false = it runs
    int32_t facing = -1;                // degrees, for buildings; -1 = see `turn`
    uint8_t turn = 0, func = FUNC_WAIT; // FUNC_WAIT stops at the goal, FUNC_MOVE goes on

    // ---- packets
    void Announce(GameConnection& viewer, Moment now) const;
    PacketGCMove Move(uint8_t func, uint8_t arg, Moment now) const; // to its goal

private:
    glm::vec2 _from{0}, _to{0};
    Moment _departure = 0, _arrival = 0;
};
}
