#pragma once
#include "server/world/WorldEntity.h"

namespace DevServer
{
class World;

struct Spawn // monsters that live around a place, and return some seconds after their death
{
    std::string Place; // "map_a1/field-1"
    uint32_t Race = 0, Count = 1, Seconds = 40;
    static void Fields(auto& self, auto&& wire)
    {
        wire(countedText<uint8_t>(self.Place), self.Race, self.Count, self.Seconds);
    }
};

struct DropItem // for gold, Count is the amount
{
    uint32_t Vnum = 0, Count = 1, Percent = 100;
    static void Fields(auto& self, auto&& wire) { wire(self.Vnum, self.Count, self.Percent); }
};

struct Drop // what a dead monster leaves
{
    uint32_t Race = 0;
    std::vector<DropItem> Items;
    int32_t Health = 0, Experience = 0; // of the monster; 0 = by level and rank
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Race, counted<uint8_t>(self.Items), self.Health, self.Experience);
    }
};

// The monsters outside the villages: they wander, hunt, die and return. MonsterHunts.h has how they move and attack.
class Monsters
{
public:
    std::vector<Spawn> spawns;
    std::vector<Drop> drops;

    void Populate(World& world);
    // Null if there is no such monster. It wanders up to `range` units away from `home`.
    WorldEntity* SpawnMonster(World& world, uint32_t race, glm::vec2 home, float range, const Spawn* spawn = nullptr);
    void SpawnCrowd(World& world, glm::vec2 centre, uint32_t count); // simulated players who fight
    void Step(World& world, Milliseconds now);
    static void Provoke(WorldEntity& self, const WorldEntity& attacker, Milliseconds now);
    void OnHealthLost(World& world, WorldEntity& self, Milliseconds now);
    void Reward(World& world, const WorldEntity& dead, const WorldEntity& killer); // experience and dropped items
    static bool IsHunted(const World& world, const WorldEntity& victim, int minHunters = 1);

private:
    std::vector<uint32_t> NeighboursOf(const WorldEntity& self) const;
    void Decide(World& world, WorldEntity& self, Milliseconds now);
    WorldEntity* FindVictim(World& world, const WorldEntity& self, Milliseconds now);
    WorldEntity* FindCrowdVictim(World& world, const WorldEntity& self, Milliseconds now);
    void RemoveDead(World& world, const std::vector<uint32_t>& vids, Milliseconds now);
    void SpawnReturning(World& world, Milliseconds now);
    void DropItems(World& world, const WorldEntity& dead, GameConnection& winner) const;

    struct Return
    {
        Milliseconds time;
        const Spawn* spawn;
    };
    std::vector<Return> _returns;
    std::vector<uint32_t> _crowd; // VIDs
};
}
