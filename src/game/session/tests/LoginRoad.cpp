#include "SessionTest.h"
#include "server/Server.h"
#include "testing/FaultyProxy.h"

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::Testing::FaultyProxy;
using DevServer::Testing::NextRequest;
using DevServer::Testing::ScriptedServer;

using LoginRoad = SessionTest;

TEST_F(LoginRoad, LoginLeadsToCharacterSelection)
{
    DevServer::Server server(DevServer::World::Load("devserver/world.json"));
    Login("corvane", "corvane", server.GamePort(), server.AccountPort());
    ASSERT_TRUE(WaitForPhase(Phase_Select));
    EXPECT_EQ(TakeEvents(), "success left handshake login characters");
    EXPECT_EQ(account.GetState(), AccountConnector::STATE_OFFLINE);
    EXPECT_FALSE(account.Channel()->IsConnect());
    EXPECT_EQ(game.GetPassword(), "");

    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(0, ACCOUNT_CHARACTER_SLOT_NAME), "Arven");
    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(0, ACCOUNT_CHARACTER_SLOT_ADDR), "127.0.0.1");
    EXPECT_EQ(game.GetAccountCharacterSlotData(0, ACCOUNT_CHARACTER_SLOT_PORT), server.GamePort());
    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(0, ACCOUNT_CHARACTER_SLOT_LEVEL), "");
    EXPECT_EQ(game.GetAccountCharacterSlotData(5, ACCOUNT_CHARACTER_SLOT_ID), 0u);

    // The clocks are synchronized, and the server's pings are answered.
    auto* player = server.Last<DevServer::GameConnection>();
    player->Leave<PacketCGPong>();
    player->Ping();
    NextRequest<PacketCGPong>(*player);
    EXPECT_NEAR(
        double(int32_t(ElapsedTimer::GetServerTime() - uint32_t(Clock::Ticks() / std::chrono::milliseconds(1)))), 0,
        100);
    EXPECT_THAT(log.Take(), testing::IsEmpty());

    player->Cut();
    EXPECT_EQ(WaitForEvent("lost"), "lost");
}

TEST_F(LoginRoad, LoginCanBeRepeatedInsideFailureEvent)
{
    DevServer::Server server(DevServer::World::Load("devserver/world.json"));
    screens.EventOnLoginFailure.Add(*this, [&](const std::string& code, bool, const std::string&, uint32_t) {
        if (code == "NOID")
            Login("corvane", "wrong", server.GamePort(), server.AccountPort()); // from inside the event
        else if (code == "WRONGPWD")
            Login("corvane", "corvane", server.GamePort(), server.AccountPort());
    });
    Login("nobody", "corvane", server.GamePort(), server.AccountPort());
    ASSERT_TRUE(WaitForPhase(Phase_Select));
    EXPECT_EQ(TakeEvents(), "NOID WRONGPWD success left handshake login characters");
}

TEST_F(LoginRoad, PasswordIsSentOnlyAsDigest)
{
    ScriptedServer accountServer, gameServer;
    Login("bob", "secret", gameServer.Port(), accountServer.Port());
    auto& asked = accountServer.Client();
    asked.ShakeHands([&] { asked.Send(PacketGCPhase{PHASE_AUTH}); });
    EXPECT_EQ(NextRequest<PacketCGClientVersion>(asked).Name, Lower(Device::PlatformName()));
    const auto first = NextRequest<PacketCGLogin3>(asked);
    EXPECT_EQ(first.Password, "5ebe2294ecd0e0f08eab7690d2a6ee69");
    EXPECT_EQ(game.GetPassword(), "");
    asked.Send(PacketGCAuthSuccess{77, 1});

    auto& entered = gameServer.Client();
    entered.Send(PacketGCPhase{PHASE_HANDSHAKE});
    entered.ShakeHands([&] { entered.Send(PacketGCPhase{PHASE_LOGIN}); });
    const auto second = NextRequest<PacketCGLogin2>(entered);
    EXPECT_EQ(second.Username, "bob");
    EXPECT_EQ(second.LoginKey, 77u);
    EXPECT_EQ(second.SecurityKey, first.SecurityKey);
    EXPECT_TRUE(asked.Unanswered.empty() && entered.Unanswered.empty());

    // The server's reason is reported, even if the connection closes right after it.
    TakeEvents();
    entered.Send(PacketGCLoginFailure{.Status = "FULL", .Reason = ""});
    entered.Cut();
    EXPECT_EQ(WaitForEvent("lost"), "FULL lost");
    EXPECT_EQ(AccountConnector::ComputeHash(""), "d41d8cd98f00b204e9800998ecf8427e");
}

TEST_F(LoginRoad, KeyIsAcceptedWithoutDataLength)
{
    ScriptedServer server;
    Login("bob", "secret", 1, server.Port());
    server.Client().Send(PacketKeyAgreement{2, 0, {9}});
    EXPECT_EQ(NextRequest<PacketCGKeyAgreement>(server.Client()).DataLength, 32);
}

TEST_F(LoginRoad, EveryFailedLoginIsReported)
{
    struct Row
    {
        const char* when;
        std::function<void(DevServer::ClientConnection&)> trouble;
        std::string heard;
    };
    const Row rows[] = {
        {"cut at once", [](auto& server) { server.Cut(); }, "exit"},
        {"cut inside a packet",
         [](auto& server) {
             server.SendBytes({Opcode::HEADER_GC_HANDSHAKE, 1, 2});
             server.Cut();
         },
         "exit"},
        {"an unexpected packet", [](auto& server) { server.Send(PacketGCEmpire{}); }, "exit"},
        {"garbage", [](auto& server) { server.SendBytes({255, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 200}); }, "exit"},
        {"nothing agreed", [](auto& server) { server.Send(PacketKeyAgreement{0, 32, {9}}); }, "exit"},
        {"a weak key", [](auto& server) { server.Send(PacketKeyAgreement{32, 32, {}}); }, "exit"},
        {"refused after the login",
         [](auto& server) {
             server.Send(PacketGCPhase{PHASE_AUTH});
             server.Send(PacketGCAuthSuccess{});
         },
         "BESAMEKEY"},
    };
    for (const Row& row : rows)
    {
        ScriptedServer server;
        Login("bob", "secret", 1, server.Port());
        row.trouble(server.Client());
        EXPECT_TRUE(FramesUntil([] { return !recordedEvents.empty(); })) << row.when;
        Frames(5, 0.001);
        EXPECT_EQ(TakeEvents(), row.heard) << row.when;
        EXPECT_EQ(account.GetState(), AccountConnector::STATE_OFFLINE) << row.when;
        EXPECT_EQ(game.GetPassword(), "") << row.when;
    }
    uint16_t closed;
    {
        ScriptedServer gone;
        closed = gone.Port();
    }
    Login("bob", "secret", 1, closed);
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_EQ(WaitForEvent("failure"), "account-failure");
    account.Connect("127.0.0.1", 1, "login.example", 1);
    account.Connect("127.0.0.1", 65536, "127.0.0.1", closed);
    EXPECT_EQ(TakeEvents(), "account-failure account-failure");
    for (const std::string& line : log.Take())
        EXPECT_THAT(line, testing::Not(testing::HasSubstr("secret")));
}

// Cuts the connection after every 29th byte of the login. With CORVANE_CUTS=1 it does so after every byte, which takes
// half a minute.
TEST_F(LoginRoad, EndsWhereverTheLineIsCut)
{
    const char* given = std::getenv("CORVANE_CUTS");
    const size_t step = given ? std::stoul(given) : 29;
    DevServer::Server server(DevServer::World::Load("devserver/world.json"));
    for (const std::string way :
         {"to the account server", "from the account server", "to the game server", "from the game server"})
    {
        const auto limit = [&](const char* here, size_t cut) { return way == here ? cut : SIZE_MAX; };
        bool isWhole = false;
        for (size_t cut = 0; !isWhole; cut += step)
        {
            const FaultyProxy toAccount(server.AccountPort(), limit("to the account server", cut),
                                        limit("from the account server", cut));
            const FaultyProxy toGame(server.GamePort(), limit("to the game server", cut),
                                     limit("from the game server", cut));
            game.Disconnect();
            TakeEvents();
            Login("corvane", "corvane", toGame.Port(), toAccount.Port());
            const bool ends = FramesUntil([&] {
                isWhole = recordedEvents.find("characters") != std::string::npos;
                return isWhole || recordedEvents.find("exit") != std::string::npos ||
                       recordedEvents.find("lost") != std::string::npos;
            });
            ASSERT_TRUE(ends) << cut << " bytes " << way << ": " << TakeEvents();
            EXPECT_EQ(game.GetPassword(), "") << cut << " bytes " << way;
        }
    }
}
