#pragma once
#include "server/World.h"
#include <algorithm>

// Everything that costs or gives health goes through here: blows, skills, arrows, poison.
namespace DevServer::Fights
{
struct Powers // of somebody of a level in the gear of that level, and of the monsters that are made for him
{
    static int32_t Health(uint32_t level) { return int32_t(100 + 21 * level); }
    static int32_t Attack(uint32_t level, int rank = 0); // common ones come in numbers, lords alone
    static int32_t Defence(uint32_t level) { return int32_t(2 * level); }
    static int32_t Experience(uint32_t level);
    static int32_t NextLevel(uint32_t level) { return int32_t(30 * std::min(level + 3, 10u) * level * level); } // the first ones are quickly done
};

int32_t HealthOf(const Creature& creature);
int32_t MostHealthOf(const Creature& creature);
inline bool IsDead(const Creature& creature) { return HealthOf(creature) <= 0; }
bool MayHurt(const World& world, const Creature& by, const Creature& victim); // alive, enemies, and nobody in a safe zone

void Hurt(World& world, Creature& victim, int32_t damage, uint8_t flags, Creature* by); // EnumDamageFlag
void Blow(World& world, Creature& by, Creature& victim, int32_t attack, uint8_t flags = DAMAGE_NORMAL);
bool IsBehind(const Creature& by, const Creature& victim);
struct Ailment // costs health for a while
{
    uint32_t type, flag;
};
constexpr Ailment Poisoned{NEW_AFFECT_POISON, AFFECT_POISON}, Burning{NEW_AFFECT_FIRE, AFFECT_FIRE}, Bleeding{AFFECT_BLEEDING, AFFECT_BLEEDING};
void Poison(World& world, Creature& victim, const Creature& by, Ailment what = Poisoned);
void Stun(World& world, Creature& victim);
void Slow(World& world, Creature& victim, int32_t percent = 30);
void Heal(World& world, Creature& creature, int32_t health);

// What lasts. Another one of the same type, point and skill takes its place.
void Begin(World& world, Creature& bearer, Lasting lasting);
void EndSkill(World& world, Creature& bearer, uint32_t skill);
void EndBlessings(World& world, Creature& bearer);       // of skills
void End(World& world, Creature& bearer, uint32_t type); // EnumAffect
void EndAtDeath(World& world, Creature& bearer);
void EndAll(World& world, Creature& bearer);
void Step(World& world, Creature& bearer, Moment now); // ends what is over, poison works
}
