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

using Milliseconds = int64_t; // a duration, or a time of the server's clock
Milliseconds Now();

// A temporary effect on a creature: a buff, a potion or poison.
struct StatusEffect
{
    uint32_t type = 0;                 // EnumAffect, for the player's list of affects
    EnumPointTypes point = POINT_NONE; // the point that it changes
    int32_t value = 0;                 // added to the point; poison: damage per second; polymorph: race of the mask
    uint32_t flag = AFFECT_NUM;        // shown to everybody; AFFECT_NUM = none
    Milliseconds end = 0;
    uint32_t skill = 0;          // that gave the effect; 0 = none
    Milliseconds nextDamage = 0; // when poison hurts next; 0 = never

    bool OutlivesDeath() const { return !skill && point != POINT_NONE && value > 0; } // potions and bought bonuses
};

struct Spawn;
struct AiState // the state of creatures that the server moves
{
    glm::vec2 home{0};
    float range = 0;              // units around `home` in which it wanders
    const Spawn* spawn = nullptr; // where it returns after its death; null = nowhere
    EnumMobAiFlag flags{};
    EnumMobImmuneFlag immune{};
    bool isPoisonous = false;
    bool isInCrowd = false; // a simulated player who fights others; companions never do
    Milliseconds nextDecision = 0;

    uint32_t victim = 0;                  // VID; 0 = none
    Milliseconds lastNearVictim = 0;      // when it was last near its victim, or hit on the way
    Milliseconds lastHitFromNearby = 0;   // when an attacker beside it last hit it
    float attackReach = 0;                // units; of the attack in progress
    Milliseconds attackHitsAt = 0;        // when the attack in progress hits; 0 = there is none
    int quartersLeft = 4;                 // of a star's health; it calls monsters when one is lost
    std::map<uint32_t, int32_t> damage{}; // taken from players, by their VIDs

    bool willRevive = false; // while it is dead
    bool hasRevived = false; // monsters revive only once, simulated players always
};

// A player, NPC, monster or clickable thing in the world. Positions are the server's x, y, in units.
struct WorldEntity
{
    EnumActorType type = TYPE_ENEMY;
    uint16_t race = 0, mask = 0; // the actual race, and the one that others see; 0 = the actual one
    std::string name;            // of players and NPCs; the client names all others by their race
    uint8_t empire = 0;
    uint32_t level = 1;
    PacketGCCharacterUpdate visibleState; // what all viewers know of it; also its VID
    uint32_t revision = 0; // clients that know an older one get a new announcement instead of an update, see Reappear()

    GameConnection* player = nullptr;
    const Npc* npc = nullptr;
    std::unique_ptr<AiState> ai;

    int32_t health = 1, maxHealth = 1, attack = 0, defence = 0, experience = 0; // players use their points instead
    Milliseconds removalTime = 0; // when a dead body disappears or revives, or a campfire goes out; 0 = alive
    std::vector<StatusEffect> effects;
    bool HasFlag(uint32_t flag) const { return visibleState.AffectFlag[flag / 32] >> flag % 32 & 1; }
    void SetFlag(uint32_t flag, bool isOn);

    uint32_t Vid() const { return visibleState.VID; }
    uint16_t VisibleRace() const { return mask ? mask : race; }
    void Reappear() { ++revision; } // for changes that an update can't make: mounts and revival

    // ---- position. Creatures walk at constant speed.
    void SetPosition(glm::vec2 position) // also ends walking
    {
        _from = _to = position;
        _departure = _arrival = 0;
    }
    void WalkTo(glm::vec2 destination, float speed, Milliseconds now); // speed: units a second
    void TurnTowards(glm::vec2 position);
    glm::vec2 PositionAt(Milliseconds now) const;
    glm::vec2 Destination() const { return _to; } // the position, unless it walks
    Milliseconds Arrival() const { return _arrival; }
    bool IsWalking(Milliseconds now) const { return now < _arrival; }
    bool isInWalkMode = false;         // false = it runs
    uint8_t direction = 0;             // in steps of 5 degrees from the y axis towards the x axis, as in packets
    glm::vec2 DirectionVector() const; // of length 1
    int32_t fixedAngle = -1;           // degrees as in the client, for buildings; -1 = `direction` is used
    uint8_t moveFunction = FUNC_WAIT;  // FUNC_WAIT stops at the destination, FUNC_MOVE goes on

    // ---- packets
    void Announce(GameConnection& viewer, Milliseconds now) const;
    PacketGCMove MovePacket(uint8_t function, uint8_t argument, Milliseconds now) const; // to its destination

private:
    glm::vec2 _from{0}, _to{0};
    Milliseconds _departure = 0, _arrival = 0;
};
}
