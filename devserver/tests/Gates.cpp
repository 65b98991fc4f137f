#include "core/GameTypes.h"
#include "net/packets/CGPlay.h"
#include "net/packets/GCWorld.h"
#include "testing/TableTest.h"

using namespace DevServer;
using namespace DevServer::Testing;

// Journeys in the world of the game.
namespace
{
struct Gates : TableTest
{
    Gates() { server.emplace(World::Load("devserver/world.json")); }
    const World& GetWorld() const { return server->GameWorld; }
    Atlas::Place PlaceOf(const std::string& name) const { return GetWorld().atlas.Find(name).value(); }
};
}

TEST_F(Gates, PlayerCanRunOnAfterArrival)
{
    constexpr float RunningDistance = 50; // units
    for (const Gate& gate : GetWorld().gates)
    {
        {
            const TestPlayer traveller(*server, "corvane");
            traveller.connection->Body().SetPosition(PlaceOf(gate.Place).position);
            traveller.connection->Update(Now()); // enters the gate
        }
        const TestPlayer arven(*server, "corvane");
        const WorldEntity& body = arven.connection->Body();
        const glm::vec2 arrival = body.Destination();
        EXPECT_LT(glm::distance(arrival, PlaceOf(gate.To).position), 3) << gate.Place;
        for (float distance = 0; distance < RunningDistance; ++distance)
            for (const Gate& other : GetWorld().gates)
            {
                const Atlas::Place entrance = PlaceOf(other.Place);
                const glm::vec2 position = arrival + distance * body.DirectionVector();
                EXPECT_GT(glm::distance(position, entrance.position), entrance.radius)
                    << "players who arrive from " << gate.Place << " shouldn't run into " << other.Place;
            }
    }
}

TEST_F(Gates, PlayerArrivesOutsideNewGuildHall)
{
    constexpr uint32_t GuildHall = 14013;
    constexpr float HallRadius = 10; // units
    const glm::vec2 hall = PlaceOf("map_a1/guild-1").position;
    TestPlayer(*server, "corvane").connection->Body().SetPosition(hall);
    server->GameWorld.Add(TYPE_BUILDING, GuildHall, hall, server->GameWorld.NewVid());
    const TestPlayer arven(*server, "corvane");
    EXPECT_GE(glm::distance(arven.connection->Body().Destination(), hall), HallRadius);
}

TEST_F(Gates, ClickOnGateLeadsThroughIt)
{
    constexpr float ClickDistance = 2.9f; // units, at which the client stops before it sends the click
    TestPlayer arven(*server, "corvane");
    const glm::vec2 gate = PlaceOf("map_c1/gate-green").position;
    arven.connection->Body().SetPosition(gate + glm::vec2(0, ClickDistance));
    for (const auto& [vid, entity] : GetWorld().entities)
        if (entity->Destination() == gate) arven.Send(PacketCGOnClick{vid});
    arven.WaitFor<PacketGCWarp>();
}

TEST_F(Gates, ReturnScrollLeadsToStoredPosition)
{
    constexpr uint32_t ReturnScroll = 22010;
    const ItemPos cell(60);
    const glm::uvec2 square(PlaceOf("map_b1/square").position);
    for (const uint32_t factor : {100, 1}) // older versions stored whole units
    {
        TestPlayer arven(*server, "corvane");
        arven.connection->inventory.Put(
            cell, {.Vnum = ReturnScroll, .Count = 1, .Sockets = {square.x * factor, square.y * factor}});
        arven.Send(PacketCGItemUse{cell});
        EXPECT_EQ(arven.WaitFor<PacketGCWarp>().X, int32_t(square.x) * 100) << factor;
    }
}

// Players who return from a field to an NPC mustn't run into a gate.
TEST_F(Gates, NoGateIsBetweenFieldsAndNpcs)
{
    const Atlas& atlas = GetWorld().atlas;
    const auto check = [&](const Gate& gate, const std::string& fieldName, const std::string& npcPlace) {
        const Atlas::Place entrance = PlaceOf(gate.Place);
        const glm::vec2 field = PlaceOf(fieldName).position, path = PlaceOf(npcPlace).position - field;
        const std::string area = atlas.AreaAt(entrance.position);
        if (atlas.AreaAt(field) != area || atlas.AreaAt(field + path) != area || glm::length(path) < 1) return;
        // The point of the path that is nearest to the gate.
        const float share = std::clamp(glm::dot(entrance.position - field, path) / glm::dot(path, path), 0.0f, 1.0f);
        EXPECT_GT(glm::distance(entrance.position, field + path * share), entrance.radius)
            << gate.Place << " is between " << fieldName << " and " << npcPlace;
    };
    for (const Gate& gate : GetWorld().gates)
        for (const Spawn& spawn : GetWorld().monsters.spawns)
            for (const Npc& npc : GetWorld().npcs)
                for (const std::string& npcPlace : npc.Places)
                    check(gate, spawn.Place, npcPlace);
}
