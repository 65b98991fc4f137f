#include "runtime/Clock.h"
#include "testing/TestClient.h"
#include <random>

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

// Real connections on this machine, the test plays the server.
namespace
{
struct Connections : testing::Test
{
    ~Connections() override { TakeEvents(); }
    ScriptedConnection& Connect() // returns the server's side, once both have agreed on keys
    {
        server.clients.clear();
        client.phase = PHASE_CLOSE;
        client.packets.clear();
        client.Connect("127.0.0.1", server.Port());
        ScriptedConnection& connection = server.Client();
        connection.ShakeHands([&] { connection.Send(PacketGCPhase{PHASE_LOGIN}); });
        EXPECT_TRUE(client.WaitForPhase(PHASE_LOGIN));
        return connection;
    }
    CapturedLog log;
    ScriptedServer server;
    TestClient client{"Game"};
};
}

TEST_F(Connections, TenThousandRequestsArriveInOrder)
{
    ScriptedConnection& connection = Connect();
    for (uint32_t i = 0; i < 10'000; ++i)
    {
        client.Send(PacketCGTimeSync{i, 0, 0});
        if (i == 5'000) client.Channel()->InjectMessage({}); // has no packet
    }
    for (uint32_t i = 0; i < 10'000; ++i)
        ASSERT_EQ(NextRequest<PacketCGTimeSync>(connection).Handshake, i);
    EXPECT_EQ(log.Take().size(), 1u) << "the empty message should be logged";
}

TEST_F(Connections, ReadsReplyByteByByteAndNoticesDisconnect)
{
    ScriptedConnection& connection = Connect();
    const auto bytes =
        Pack(PacketGCLoginFailure{.Status = "NOID", .IsBlocked = true, .Reason = "a long one", .Time = 7});
    connection.SendByteByByte(bytes);
    EXPECT_EQ(client.WaitFor<PacketGCLoginFailure>().Time, 7u);
    connection.Disconnect();
    EXPECT_TRUE(FramesUntil([] { return recordedEvents == "lost"; }));
    EXPECT_THAT(log.Take(), testing::IsEmpty());
}

TEST_F(Connections, FailureToConnectIsReportedOnce)
{
    const uint16_t port = ScriptedServer().Port(); // nobody listens there any more
    EXPECT_TRUE(client.Connect("127.0.0.1", port));
    EXPECT_EQ(TakeEvents(), "failure");
    Frames(3);
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_TRUE(client.Connect("localhost", port)); // a name instead of an address
    EXPECT_EQ(TakeEvents(), "failure");
}

// For the sanitizers: either end closes while the other one receives, sends, agrees on keys or reads garbage.
TEST_F(Connections, CanCloseAtAnyMoment)
{
    std::mt19937 random(3);
    for (int i = 0; i < 200; ++i)
    {
        client.phase = PHASE_CLOSE;
        client.Connect("127.0.0.1", server.Port());
        ScriptedConnection& connection = server.Client();
        connection.ShakeHands([&] {
            for (int k = 0; k < 50; ++k)
                connection.Ping();
            if (random() % 2) connection.SendBytes(std::vector<uint8_t>(100'000, uint8_t(random())));
        });
        const double end = Clock::RealTime() + double(random() % 3000) * 1e-6;
        while (Clock::RealTime() < end)
            Frames(1, 0.001);
        if (random() % 3 == 0)
            server.clients.clear();
        else
            client.Disconnect();
        server.clients.clear();
    }
    client.packets.clear();
    Connect(); // still works
}
