#pragma once
#include "net/packets/CGPlay.h"
#include "server/world/Fights.h"
#include "testing/TableTest.h"

namespace DevServer::Testing
{
// Three new players in the wilds: Arven on the account "a", Ilveth on "b" and Berit on "c". There are only the monsters
// that the test adds. Wolves (race 102) drop about 40 gold (vnum 1).
struct FightTest : TableTest
{
    static constexpr const char* Wilds = R"({"start": {"gold": 1000, "items": [{"Vnum": 10}]},
      "drops": [{"Race": 102, "Items": [{"Vnum": 1, "Count": 40}]}],
      "accounts": [{"name": "a", "empire": "EMPIRE_A", "characters": [{"name": "Arven", "x": 1614, "y": 1464, "level": 1, "str": 6, "vit": 4, "dex": 3, "int": 3}]},
                   {"name": "b", "empire": "EMPIRE_A", "characters": [{"name": "Ilveth", "x": 1614, "y": 1464, "level": 1}]},
                   {"name": "c", "empire": "EMPIRE_A", "characters": [{"name": "Berit", "x": 1614, "y": 1464, "level": 1}]}]})";
    static constexpr uint32_t Dog = 101, Wolf = 102, Bear = 105, Walker = 601, Star = 8001; // races; Walker: an undead
    static constexpr int32_t StartGold = 1000;

    FightTest() { server.emplace(World::Read(Wilds)); }

    // Adds a monster at the player's position.
    WorldEntity& AddMonster(uint32_t race, const TestPlayer& player)
    {
        const glm::vec2 position = player.connection->Body().PositionAt(Now());
        WorldEntity* monster = server->GameWorld.monsters.SpawnMonster(server->GameWorld, race, position, /*range=*/0);
        server->GameWorld.RefreshViews();
        return *monster;
    }
    void Damage(WorldEntity& victim, int32_t damage, const TestPlayer& attacker)
    {
        Fights::ApplyDamage(server->GameWorld, victim, damage, DAMAGE_NORMAL, &attacker.connection->Body());
    }
    // Runs the game in frames of 0.1 seconds.
    static void RunSeconds(double seconds)
    {
        constexpr double Frame = 0.1;
        for (double time = 0; time < seconds - Frame / 2; time += Frame)
        {
            Platform::Clock::Skip(Frame);
            Platform::Testing::Frames(1, Frame);
        }
    }
};
}
