#pragma once
#include "server/world/WorldEntity.h"
#include <random>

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

struct Drop
{
    uint32_t Race = 0;
    std::vector<DropItem> Items;
    int32_t Health = 0, Experience = 0; // 0 = by level and rank
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Race, counted<uint8_t>(self.Items), self.Health, self.Experience);
    }
};

// The monsters outside the villages: they wander, hunt, die and return.
class Monsters
{
public:
    std::vector<Spawn> spawns;
    std::vector<Drop> drops;

    void Settle(World& world);
    // Null if there is no such monster.
    WorldEntity* SpawnMonster(World& world, uint32_t race, glm::vec2 home, float range, const Spawn* spawn = nullptr);
    void MakeCrowd(World& world, glm::vec2 place, uint32_t count); // simulated players who fight
    void Step(World& world, Moment now);
    void Provoke(WorldEntity& self, const WorldEntity& by, Moment now);
    void Weaken(World& world, WorldEntity& self, Moment now); // reacts to lost health
    void Reward(World& world, WorldEntity& dead, WorldEntity& killer);
    void ScheduleReturn(const WorldEntity& dead, Moment now); // only for monsters that belong to a spawn
    // Whether at least so many hunt the victim.
    static bool AreAfter(const World& world, const WorldEntity& victim, int count = 1);
    uint32_t Roll(uint32_t below) { return uint32_t(_random() % below); }
    int32_t Between(int32_t least, int32_t most)
    {
        return least + int32_t(Roll(uint32_t(std::max(most - least, 0) + 1)));
    }
    bool Happens(uint32_t percent) { return Roll(100) < percent; }

private:
    std::vector<uint32_t> NeighboursOf(const WorldEntity& self) const;
    void Think(World& world, WorldEntity& self, Moment now);
    void Wander(World& world, WorldEntity& self, Moment now);
    void Hunt(World& world, WorldEntity& self, WorldEntity& victim, Moment now);
    void Flee(World& world, WorldEntity& self, const WorldEntity& victim, Moment now);
    void Approach(World& world, WorldEntity& self, const WorldEntity& victim, Moment now);
    void Attack(World& world, WorldEntity& self, const WorldEntity& victim, Moment now);
    static glm::vec2 PlaceAround(World& world, const WorldEntity& self, const WorldEntity& victim, float away,
                                 Moment now);
    void Strike(World& world, WorldEntity& self, Moment now);
    void GoHome(World& world, WorldEntity& self, Moment now);
    void Go(World& world, WorldEntity& self, glm::vec2 to, bool isRunning, Moment now);
    WorldEntity* FindVictim(World& world, const WorldEntity& self, Moment now);
    WorldEntity* FindRival(World& world, const WorldEntity& self, Moment now);
    glm::vec2 Around(glm::vec2 place, float range);
    glm::vec2 FreeAround(const World& world, glm::vec2 home, float range, const WorldEntity* self = nullptr);

    struct Return
    {
        Moment at;
        const Spawn* spawn;
    };
    std::mt19937 _random{1}; // the same world each time
    std::vector<Return> _returns;
    std::vector<uint32_t> _crowd; // VIDs
};
}
