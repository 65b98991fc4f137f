#include "net/packets/GCWorld.h"
#include "testing/TestPlayer.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

namespace
{
constexpr const char* TwoPlayers = R"({"npcs": [{"Race": 9001, "Places": ["map_a1/trader-1"]}], "accounts": [
    {"name": "a", "empire": "EMPIRE_A", "characters": [{"name": "Arven"}]},
    {"name": "b", "empire": "EMPIRE_A", "characters": [{"name": "Brakka", "job": "MAIN_RACE_SURA_W"}]}]})";

struct Views : testing::Test
{
    CapturedLog log;
    Server server{World::Read(TwoPlayers)};
};

auto IsAbout(uint32_t vid) // for WaitFor()
{
    return [=](const auto& packet) { return packet.VID == vid; };
}
}

TEST_F(Views, PlayersSeeEachOtherArriveWalkAndLeave)
{
    TestPlayer arven(server, "a");
    EXPECT_EQ(arven.WaitFor<PacketGCCharacterAdd>().VID, arven.Vid())
        << "the own character comes first: the client measures from there";
    EXPECT_EQ(arven.WaitFor<PacketGCCharacterAdditionalInfo>().Name, "Arven");
    const auto npcs = arven.WaitFor<PacketGCNPCPosition>().NpcPositions;
    ASSERT_EQ(npcs.size(), 1u);
    EXPECT_EQ(npcs[0].NpcId, 9001u);

    TestPlayer brakka(server, "b");
    const auto seen = arven.WaitFor<PacketGCCharacterAdd>(IsAbout(brakka.Vid()));
    EXPECT_EQ(seen.Race, MAIN_RACE_SURA_W);
    EXPECT_EQ(seen.Type, TYPE_PC);
    EXPECT_EQ(arven.packets.empty() ? 0 : arven.packets.front()->OpCode, PacketGCCharacterAdditionalInfo::Header)
        << "it has to follow directly";
    brakka.WaitFor<PacketGCCharacterAdd>(IsAbout(arven.Vid()));
    EXPECT_GT(glm::distance(arven.connection->Body().Destination(), brakka.connection->Body().Destination()), 1)
        << "they mustn't stand inside each other";

    const glm::ivec2 position = brakka.connection->Body().Destination();
    // 18: the rotation, in steps of 5 degrees; 4711: any time.
    brakka.Send(PacketCGMove{FUNC_MOVE, 0, 18, position.x + 10, position.y, 4711, 0});
    const auto move = arven.WaitFor<PacketGCMove>();
    EXPECT_EQ(move.VID, brakka.Vid());
    EXPECT_EQ(move.Rot, 18);
    EXPECT_EQ(move.Time, 4711u);
    EXPECT_NEAR(move.Duration, 2100, 10) << "to the middle of the unit, 10.5 away, at 5 a second";
    // Players see each other up to 170 units.
    brakka.connection->Body().SetPosition(position + glm::ivec2(169, 0));
    server.GameWorld.RefreshViews();
    EXPECT_TRUE(arven.connection->view.Sees(brakka.connection->Body()));
    brakka.connection->Body().SetPosition(position + glm::ivec2(171, 0));
    EXPECT_EQ(arven.WaitFor<PacketGCCharacterDelete>().VID, brakka.Vid());
    EXPECT_THAT(log.Take(), testing::IsEmpty());
}

// Clients trust lines of the kinds that only the server sends.
TEST_F(Views, PlayersCantSendLinesOfTheServer)
{
    TestPlayer arven(server, "a"), brakka(server, "b");
    brakka.Say("/nothing");
    brakka.WaitForLine("SAY_UNKNOWN_COMMAND"); // after all lines that come at the login
    for (const EnumChatType type :
         {CHAT_TYPE_COMMAND, CHAT_TYPE_BIG_NOTICE, CHAT_TYPE_QMLOCALIZATON, CHAT_TYPE_TALKING})
        arven.Send(PacketCGChat{type, "observer_exit"});
    EXPECT_EQ(brakka.WaitFor<PacketGCChat>().Type, CHAT_TYPE_TALKING);
}
