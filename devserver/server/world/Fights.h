#pragma once
#include "server/world/World.h"
#include <algorithm>

// All damage and healing goes through here: attacks, skills, arrows and poison.
namespace DevServer::Fights
{
// Typical values of a player with gear of their level, and of the monsters made for that level.
struct LevelStats
{
    static int32_t Health(uint32_t level) { return int32_t(100 + 21 * level); }
    // `rank`: EnumMobRank. Bosses are stronger: they come alone, common monsters in groups.
    static int32_t Attack(uint32_t level, int rank = 0);
    static int32_t Defence(uint32_t level) { return int32_t(2 * level); }
    static int32_t Experience(uint32_t level); // for killing a monster
    // Experience that a player needs for the next level. The first levels are quick.
    static int32_t ExperienceToNextLevel(uint32_t level)
    {
        return int32_t(30 * std::min(level + 3, 10u) * level * level);
    }
};

constexpr float MeleeRange = 7; // units, with a margin, as positions aren't exact

int32_t HealthOf(const WorldEntity& entity);
int32_t MaxHealthOf(const WorldEntity& entity);
inline bool IsDead(const WorldEntity& entity) { return HealthOf(entity) <= 0; }
// Whether both are alive, enemies, and outside of safe zones.
bool CanAttack(const World& world, const WorldEntity& attacker, const WorldEntity& victim);
bool IsBehind(const WorldEntity& attacker, const WorldEntity& victim);

// Hits the victim, which may avoid it. Its defence and the bonuses of both decide about the damage.
void Hit(World& world, WorldEntity& attacker, WorldEntity& victim, int32_t attack, uint8_t flags = DAMAGE_NORMAL);
// Takes exactly this health, and handles a death. `flags`: EnumDamageFlag. `attacker`: null if there is none.
void ApplyDamage(World& world, WorldEntity& victim, int32_t damage, uint8_t flags, WorldEntity* attacker);
void Heal(World& world, WorldEntity& entity, int32_t health);

// Harmful effects. The first three damage the victim each second.
void Poison(World& world, WorldEntity& victim);
void Burn(World& world, WorldEntity& victim);
void Bleed(World& world, WorldEntity& victim);
void Stun(World& world, WorldEntity& victim);
void Slow(World& world, WorldEntity& victim, int32_t percent = 30);
}
