#pragma once
#include "server/world/World.h"

// Temporary effects on creatures: buffs, potions, poison.
namespace DevServer::StatusEffects
{
// Replaces an effect of the same type, point and skill.
void Add(World& world, WorldEntity& bearer, const StatusEffect& effect);
void EndType(World& world, WorldEntity& bearer, uint32_t type); // EnumAffect
void EndSkill(World& world, WorldEntity& bearer, uint32_t skill);
void EndAllSkills(World& world, WorldEntity& bearer);
void EndAtDeath(World& world, WorldEntity& bearer); // all that don't outlive death
void EndAll(World& world, WorldEntity& bearer);
// Ends expired effects, and applies the damage of poison, fire and bleeding.
void Step(World& world, WorldEntity& bearer, Milliseconds now);
}
