#pragma once
#include "server/world/World.h"

// How monsters, and simulated players, move and attack. `self` is the one that does so.
namespace DevServer::MonsterHunts
{
// Shows whether a monster is in a rage, as some are with little health. Then they attack faster.
void UpdateRage(World& world, WorldEntity& self);
uint32_t HealthPercent(const WorldEntity& entity);

// Returns a random free position around `centre`, or an occupied one if it is crowded there.
glm::vec2 FreePositionAround(World& world, glm::vec2 centre, float range, const WorldEntity* except = nullptr);
// Goes to the destination, or as far as the first turn on the way there.
void Go(World& world, WorldEntity& self, glm::vec2 destination, bool isRunning, Milliseconds now);
// Returns where to walk first on the way to `goal`: the goal itself, or the last position in sight. None if there is no
// way, or only a long one.
std::optional<glm::vec2> FindFirstTurn(const World& world, glm::vec2 from, glm::vec2 goal);
void Wander(World& world, WorldEntity& self, Milliseconds now);
void GoHome(World& world, WorldEntity& self, Milliseconds now); // and recovers

void Hunt(World& world, WorldEntity& self, const WorldEntity& victim, Milliseconds now); // one step: moves or attacks
void FinishAttack(World& world, WorldEntity& self, Milliseconds now);                    // hits a victim in reach
}
