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
class GameVisitor;
struct Npc;

using Moment = int64_t; // milliseconds of the server's clock
Moment Now();

// A buff, a potion, poison: what somebody carries for a while.
struct Lasting
{
    uint32_t type = 0;                 // EnumAffect, as its bearer's list has it
    EnumPointTypes point = POINT_NONE; // is higher meanwhile
    int32_t value = 0;                 // by so much; poison costs it every second
    uint32_t flag = AFFECT_NUM;        // that everybody sees; AFFECT_NUM: none
    Moment end = 0;
    uint32_t from = 0, skill = 0; // whose poison it is; what gave it
    Moment next = 0;              // when the poison works again

    bool OutlivesDeath() const { return !skill && point != POINT_NONE && value > 0; } // what has been drunk or bought
};

struct Spawn;
struct Mind // of those whom the server moves
{
    glm::vec2 home{0};
    float range = 0; // around its home
    const Spawn* spawn = nullptr;
    EnumMobAiFlag flags{};
    EnumMobImmuneFlag immune{};
    bool isPoisonous = false;
    Moment next = 0; // when it decides anew
    uint32_t victim = 0;
    Moment reached = 0;                      // when it was last near its victim
    Moment struck = 0;                       // when somebody beside it last hit it
    float reach = 0;                         // of the blow that is under way
    Moment hits = 0;                         // when that one hits; 0: there is none
    int quarters = 4;                        // of its health that are left
    bool hasRisen = false, isRising = false; // from death, once
    std::map<uint32_t, int32_t> wounds{};    // what players have taken of its health, by their VIDs
};

// Who stands in the world: a player, one of the server's people, a monster, or a thing that can be clicked. Places are the
// server's x, y; turns its steps of 5 degrees.
struct Creature
{
    EnumActorType type = TYPE_ENEMY;
    uint16_t race = 0, mask = 0; // what it is, and as what it is seen; 0: as itself
    std::string name;            // of players and people; the client knows all others by their race
    uint8_t empire = 0;
    uint32_t level = 1;
    PacketGCCharacterUpdate looks; // also its VID
    uint32_t appearance = 0;       // who has seen another one gets a new announcement, see Reappear

    GameVisitor* player = nullptr;
    const Npc* person = nullptr;
    std::unique_ptr<Mind> mind;

    int32_t health = 1, mostHealth = 1, attack = 0, defence = 0, experience = 0; // players have theirs in their points
    Moment gone = 0;                                                             // when a dead body goes
    std::vector<Lasting> lasting;
    bool HasFlag(uint32_t flag) const { return looks.AffectFlag[flag / 32] >> flag % 32 & 1; }
    void SetFlag(uint32_t flag, bool isOn);

    uint32_t Vid() const { return looks.VID; }
    void Reappear() { ++appearance; } // an update changes neither a mount nor death

    // ---- where it is. A walk goes evenly from one place to the next.
    void Stand(glm::vec2 place) { _from = _to = place, _departure = _arrival = 0; }
    void Walk(glm::vec2 to, float pace, Moment now); // units a second
    void LookAt(glm::vec2 place);
    glm::vec2 PlaceAt(Moment now) const;
    glm::vec2 Goal() const { return _to; }
    Moment Arrival() const { return _arrival; }
    bool IsWalking(Moment now) const { return now < _arrival; }
    bool isStrolling = false;           // who isn't runs
    int32_t facing = -1;                // degrees: what is built stands in any direction
    uint8_t turn = 0, func = FUNC_WAIT; // what it does on its way: players who go on don't stop at its end

    // ---- what clients are told
    void Announce(GameVisitor& viewer, Moment now) const;
    PacketGCMove Move(uint8_t func, uint8_t arg, Moment now) const; // to its goal

private:
    glm::vec2 _from{0}, _to{0};
    Moment _departure = 0, _arrival = 0;
};
}
