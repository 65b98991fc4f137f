#include "SessionTest.h"
#include "server/Server.h"
#include "testing/FaultyProxy.h"

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::Testing::FaultyProxy;
using DevServer::Testing::NextRequest;
using DevServer::Testing::ScriptedServer;

using SessionLogin = SessionTest;

TEST_F(SessionLogin, LoginLeadsToCharacterSelection)
{
    DevServer::Server server(DevServer::World::Load("devserver/world.json"));
    Login("corvane", "corvane", server.GamePort(), server.AccountPort());
    ASSERT_TRUE(WaitForPhase(Phase_Select));
    // "left": before it connects, the game session closes its old connection, even if there is none.
    EXPECT_EQ(TakeEvents(), "success left handshake login characters");
    EXPECT_EQ(account.GetState(), AccountConnector::STATE_OFFLINE);
    EXPECT_FALSE(account.Channel()->IsConnect());
    EXPECT_EQ(game.GetPassword(), "");

    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(0, ACCOUNT_CHARACTER_SLOT_NAME), "Arven");
    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(0, ACCOUNT_CHARACTER_SLOT_ADDR), "127.0.0.1");
    EXPECT_EQ(game.GetAccountCharacterSlotData(0, ACCOUNT_CHARACTER_SLOT_PORT), server.GamePort());
    EXPECT_EQ(game.GetAccountCharacterSlotDataStr(0, ACCOUNT_CHARACTER_SLOT_LEVEL), ""); // a number, not a text
    EXPECT_EQ(game.GetAccountCharacterSlotData(5, ACCOUNT_CHARACTER_SLOT_ID), 0u);       // there are only five slots

    // The clocks are synchronized, and the server's pings are answered.
    auto* connection = server.Last<DevServer::GameConnection>();
    DevServer::Testing::WaitForPong(*connection);
    const auto realServerTime = uint32_t(Clock::Ticks() / std::chrono::milliseconds(1));
    EXPECT_NEAR(double(int32_t(ElapsedTimer::GetServerTime() - realServerTime)), 0, 100);
    EXPECT_THAT(log.Take(), testing::IsEmpty());

    connection->Disconnect();
    EXPECT_EQ(WaitForEvent("lost"), "lost");
}

TEST_F(SessionLogin, LoginCanBeRepeatedInsideFailureEvent)
{
    DevServer::Server server(DevServer::World::Load("devserver/world.json"));
    screens.EventOnLoginFailure.Add(*this, [&](const std::string& code, bool, const std::string&, uint32_t) {
        if (code == "NOID")
            Login("corvane", "wrong", server.GamePort(), server.AccountPort());
        else if (code == "WRONGPWD")
            Login("corvane", "corvane", server.GamePort(), server.AccountPort());
    });
    Login("nobody", "corvane", server.GamePort(), server.AccountPort());
    ASSERT_TRUE(WaitForPhase(Phase_Select));
    EXPECT_EQ(TakeEvents(), "NOID WRONGPWD success left handshake login characters");
}

TEST_F(SessionLogin, PasswordIsSentOnlyAsDigest)
{
    ScriptedServer accountServer, gameServer;
    Login("bob", "secret", gameServer.Port(), accountServer.Port());
    auto& accountConnection = accountServer.Client();
    accountConnection.ShakeHands([&] { accountConnection.Send(PacketGCPhase{PHASE_AUTH}); });
    EXPECT_EQ(NextRequest<PacketCGClientVersion>(accountConnection).Name, Lower(Device::PlatformName()));
    const auto accountLogin = NextRequest<PacketCGLogin3>(accountConnection);
    EXPECT_EQ(accountLogin.Password, "5ebe2294ecd0e0f08eab7690d2a6ee69"); // MD5 of "secret"
    EXPECT_EQ(game.GetPassword(), "");
    constexpr uint32_t LoginKey = 77;
    accountConnection.Send(PacketGCAuthSuccess{.LoginKey = LoginKey, .Result = 1});

    auto& gameConnection = gameServer.Client();
    gameConnection.Send(PacketGCPhase{PHASE_HANDSHAKE});
    gameConnection.ShakeHands([&] { gameConnection.Send(PacketGCPhase{PHASE_LOGIN}); });
    const auto gameLogin = NextRequest<PacketCGLogin2>(gameConnection);
    EXPECT_EQ(gameLogin.Username, "bob");
    EXPECT_EQ(gameLogin.LoginKey, LoginKey);
    EXPECT_EQ(gameLogin.SecurityKey, accountLogin.SecurityKey);
    EXPECT_TRUE(accountConnection.Unanswered.empty());
    EXPECT_TRUE(gameConnection.Unanswered.empty());

    // The server's reason is reported, even if the connection closes right after it.
    TakeEvents();
    gameConnection.Send(PacketGCLoginFailure{.Status = "FULL", .Reason = ""});
    gameConnection.Disconnect();
    EXPECT_EQ(WaitForEvent("lost"), "FULL lost");
    EXPECT_EQ(AccountConnector::ComputeHash(""), "d41d8cd98f00b204e9800998ecf8427e");
}

TEST_F(SessionLogin, KeyIsAcceptedWithoutDataLength)
{
    ScriptedServer server;
    Login("bob", "secret", 1, server.Port()); // 1: the login ends before it needs the game server
    // AgreedLength: any number but 0, which would refuse the connection.
    server.Client().Send(PacketKeyAgreement{.AgreedLength = 2, .DataLength = 0, .Data = {9}});
    EXPECT_EQ(NextRequest<PacketCGKeyAgreement>(server.Client()).DataLength, 32);
}

TEST_F(SessionLogin, EveryFailedLoginIsReported)
{
    const struct
    {
        const char* name;
        std::function<void(DevServer::ClientConnection&)> fail;
        std::string event;
    } rows[] = {
        {"connection cut at once", [](auto& server) { server.Disconnect(); }, "exit"},
        {"connection cut within a packet",
         [](auto& server) {
             server.SendBytes({Opcode::HEADER_GC_HANDSHAKE, 1, 2});
             server.Disconnect();
         },
         "exit"},
        {"unexpected packet", [](auto& server) { server.Send(PacketGCEmpire{}); }, "exit"},
        {"garbage", [](auto& server) { server.SendBytes({255, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 200}); }, "exit"},
        {"key agreement refused",
         [](auto& server) { server.Send(PacketKeyAgreement{.AgreedLength = 0, .DataLength = 32, .Data = {9}}); },
         "exit"},
        // All bytes of this key are 0.
        {"weak key", [](auto& server) { server.Send(PacketKeyAgreement{.AgreedLength = 32, .DataLength = 32}); },
         "exit"},
        {"login refused",
         [](auto& server) {
             server.Send(PacketGCPhase{PHASE_AUTH});
             server.Send(PacketGCAuthSuccess{});
         },
         "BESAMEKEY"}, // a refusal without a reason
    };
    for (const auto& row : rows)
    {
        SCOPED_TRACE(row.name);
        ScriptedServer server;
        Login("bob", "secret", 1, server.Port());
        row.fail(server.Client());
        EXPECT_TRUE(FramesUntil([] { return !recordedEvents.empty(); }));
        Frames(5, 0.001);
        EXPECT_EQ(TakeEvents(), row.event);
        EXPECT_EQ(account.GetState(), AccountConnector::STATE_OFFLINE);
        EXPECT_EQ(game.GetPassword(), "");
    }

    const uint16_t closedPort = ScriptedServer().Port(); // the server ends at once
    Login("bob", "secret", 1, closedPort);
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_EQ(WaitForEvent("failure"), "account-failure");
    account.Connect("127.0.0.1", 1, "login.example", 1);          // not a numeric address
    account.Connect("127.0.0.1", 65536, "127.0.0.1", closedPort); // no such port
    EXPECT_EQ(TakeEvents(), "account-failure account-failure");
    for (const std::string& line : log.Take())
        EXPECT_THAT(line, testing::Not(testing::HasSubstr("secret")));
}

// Cuts the connection after every 29th byte of the login. With CORVANE_CUTS=1 it does so after every byte, which takes
// half a minute.
TEST_F(SessionLogin, LoginEndsWhereverConnectionIsCut)
{
    const char* givenStep = std::getenv("CORVANE_CUTS");
    const size_t step = givenStep ? std::stoul(givenStep) : 29;
    DevServer::Server server(DevServer::World::Load("devserver/world.json"));
    const auto hasHappened = [](const char* event) { return recordedEvents.find(event) != std::string::npos; };
    for (const std::string_view cutDirection :
         {"to the account server", "from the account server", "to the game server", "from the game server"})
    {
        bool isComplete = false; // the login succeeds before the connection is cut
        for (size_t bytes = 0; !isComplete; bytes += step)
        {
            SCOPED_TRACE(fmt::format("cut after {} bytes {}", bytes, cutDirection));
            const auto limit = [&](std::string_view direction) { return direction == cutDirection ? bytes : SIZE_MAX; };
            const FaultyProxy accountProxy(server.AccountPort(), limit("to the account server"),
                                           limit("from the account server"));
            const FaultyProxy gameProxy(server.GamePort(), limit("to the game server"), limit("from the game server"));
            game.Disconnect();
            TakeEvents();
            Login("corvane", "corvane", gameProxy.Port(), accountProxy.Port());
            const bool hasEnded = FramesUntil([&] {
                isComplete = hasHappened("characters");
                return isComplete || hasHappened("exit") || hasHappened("lost");
            });
            ASSERT_TRUE(hasEnded) << TakeEvents();
            EXPECT_EQ(game.GetPassword(), "");
        }
    }
}
