#pragma once
#include "server/world/World.h"
#include <algorithm>

// All damage and healing goes through here: attacks, skills, arrows and poison.
namespace DevServer::Fights
{
struct LevelStats // typical values of a player with gear of their level, and of the monsters made for that level
{
    static int32_t Health(uint32_t level) { return int32_t(100 + 21 * level); }
    // Bosses are stronger: they come alone, common monsters in groups.
    static int32_t Attack(uint32_t level, int rank = 0);
    static int32_t Defence(uint32_t level) { return int32_t(2 * level); }
    static int32_t Experience(uint32_t level);
    // The first levels are quick.
    static int32_t NextLevel(uint32_t level) { return int32_t(30 * std::min(level + 3, 10u) * level * level); }
};

int32_t HealthOf(const WorldEntity& entity);
int32_t MostHealthOf(const WorldEntity& entity);
inline bool IsDead(const WorldEntity& entity) { return HealthOf(entity) <= 0; }
// Both are alive, enemies, and outside of safe zones.
bool MayHurt(const World& world, const WorldEntity& by, const WorldEntity& victim);

void Hurt(World& world, WorldEntity& victim, int32_t damage, uint8_t flags, WorldEntity* by); // EnumDamageFlag
void Hit(World& world, WorldEntity& by, WorldEntity& victim, int32_t attack, uint8_t flags = DAMAGE_NORMAL);
bool IsBehind(const WorldEntity& by, const WorldEntity& victim);
struct Ailment // damage over time
{
    uint32_t type, flag;
};
constexpr Ailment Poisoned{NEW_AFFECT_POISON, AFFECT_POISON}, Burning{NEW_AFFECT_FIRE, AFFECT_FIRE},
    Bleeding{AFFECT_BLEEDING, AFFECT_BLEEDING};
void Poison(World& world, WorldEntity& victim, const WorldEntity& by, Ailment what = Poisoned);
void Stun(World& world, WorldEntity& victim);
void Slow(World& world, WorldEntity& victim, int32_t percent = 30);
void Heal(World& world, WorldEntity& entity, int32_t health);

// ---- temporary effects. A new one replaces one of the same type, point and skill.
void Begin(World& world, WorldEntity& bearer, StatusEffect effect);
void EndSkill(World& world, WorldEntity& bearer, uint32_t skill);
void EndBlessings(World& world, WorldEntity& bearer);       // all effects of skills
void End(World& world, WorldEntity& bearer, uint32_t type); // EnumAffect
void EndAtDeath(World& world, WorldEntity& bearer);
void EndAll(World& world, WorldEntity& bearer);
void Step(World& world, WorldEntity& bearer, Moment now); // ends expired effects, and applies poison
}
