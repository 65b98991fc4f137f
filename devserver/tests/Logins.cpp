#include "net/packets/GCChat.h"
#include "net/packets/GCCommunity.h"
#include "server/Console.h"
#include "server/Server.h"
#include "testing/TestClient.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

namespace
{
struct ServerLogin : testing::Test
{
    // Returns the reason for a refusal, or "".
    std::string Authenticate(const std::string& name, const std::string& password)
    {
        login.phase = PHASE_CLOSE;
        login.Connect("127.0.0.1", server.AccountPort());
        EXPECT_TRUE(login.WaitForPhase(PHASE_AUTH));
        EXPECT_TRUE(login.Channel()->CipherActive());
        login.Send(PacketCGClientVersion{"android", 1000, "device"});
        login.Send(PacketCGLogin3{name, Hex(Md5(BytesOf(password))), securityKey});
        EXPECT_TRUE(FramesUntil([&] { return !login.packets.empty(); }));
        if (login.packets.front()->OpCode == PacketGCLoginFailure::Header)
            return login.WaitFor<PacketGCLoginFailure>().Status;
        const auto success = login.WaitFor<PacketGCAuthSuccess>();
        EXPECT_TRUE(success.Result);
        loginKey = success.LoginKey;
        return "";
    }
    // Returns the list of characters. Needs the key that Authenticate() has got.
    PacketGCLoginSuccess EnterGameServer(const std::string& name)
    {
        game.Connect("127.0.0.1", server.GamePort());
        EXPECT_TRUE(game.WaitForPhase(PHASE_LOGIN));
        game.Send(PacketCGLogin2{name, loginKey, securityKey, ""});
        const auto list = game.WaitFor<PacketGCLoginSuccess>();
        EXPECT_TRUE(game.WaitForPhase(PHASE_SELECT));
        game.WaitFor<PacketGCBlank>(); // the end of the time sync
        return list;
    }
    CapturedLog log;
    Server server{World::Load("devserver/world.json")};
    TestClient login{"Login"}, game{"Game"};
    const std::array<uint32_t, 4> securityKey{1, 2, 3, 4};
    uint32_t loginKey = 0;
};
}

TEST_F(ServerLogin, LeadsFromPasswordIntoGame)
{
    ASSERT_EQ(Authenticate("corvane", "corvane"), "");
    auto list = EnterGameServer("corvane");
    const auto& first = list.SimplePlayerInformation[0];
    EXPECT_EQ(first.Name, "Arven");
    EXPECT_EQ(first.Port, server.GamePort());
    EXPECT_EQ(list.SimplePlayerInformation[2].Id, 0u);

    constexpr uint8_t NameTaken = 1, Refused = 0, EmptySlot = 2;
    const struct
    {
        uint8_t slot;
        const char* name;
        uint8_t failure;
    } failures[] = {{EmptySlot, "Arven", NameTaken},  // another character has this name
                    {EmptySlot, "Ilveth", NameTaken}, // a companion has it
                    {1, "Mira", Refused}};            // there is a character in the slot
    for (const auto& row : failures)
    {
        game.Send(PacketCGPlayerCreate{row.slot, row.name, 0, 0, 1, 1, 1, 1});
        EXPECT_EQ(game.WaitFor<PacketGCCreateFailure>().Type, row.failure) << row.name;
    }
    constexpr uint8_t Clothes = 1, Dexterity = 4;
    game.Send(PacketCGPlayerCreate{EmptySlot, "Mira", MAIN_RACE_SURA_W, Clothes, 1, 2, 3, Dexterity});
    const auto created = game.WaitFor<PacketGCPlayerCreateSuccess>();
    EXPECT_EQ(created.AccountCharacterSlot, EmptySlot);
    EXPECT_EQ(created.SimplePlayerInformation.Stat_DEX, Dexterity);
    EXPECT_EQ(created.SimplePlayerInformation.MainPartId, Clothes);
    game.Send(PacketCGDestroyCharacter{0, "wrong"});
    game.WaitFor<PacketGCPlayerDeleteWrongSocialId>();
    game.Send(PacketCGDestroyCharacter{1, server.GameWorld.deleteCode});
    EXPECT_EQ(game.WaitFor<PacketGCDestroyCharacterSuccess>().AccountIndex, 1);

    game.Send(PacketCGPlayerSelect{EmptySlot});
    const auto character = game.WaitFor<PacketGCMainCharacter4_BGM_VOL>();
    EXPECT_EQ(character.UserName, "Mira");
    EXPECT_EQ(character.BgmName, "map_a1.mp3");
    EXPECT_EQ(character.Empire, EMPIRE_A);
    EXPECT_EQ(game.phase, PHASE_LOADING);
    game.Send(PacketCGEnterGame{});
    EXPECT_TRUE(game.WaitForPhase(PHASE_GAME));
    EXPECT_THAT(game.WaitFor<PacketGCChat>().Message, testing::StartsWith("horse_state"));
    for (const char* line : {"event okey 1", "setblockmode 0", "enable_tutorial 1", "<{HINT_WAY}>"})
        EXPECT_EQ(game.WaitFor<PacketGCChat>().Message, line);
    game.Send(PacketCGChat{CHAT_TYPE_TALKING, "/in_game_mall"});
    const std::string link = fmt::format("mall http://127.0.0.1:{}/pages/Mall?pid={}&", server.Web->Port(),
                                         created.SimplePlayerInformation.Id);
    EXPECT_THAT(game.WaitFor<PacketGCChat>().Message, testing::StartsWith(link));

    WaitForPong(*server.Last<GameConnection>()); // the client answers pings in the game, too

    // Another connection with the same key finds what has changed.
    game.phase = PHASE_CLOSE;
    list = EnterGameServer("corvane");
    EXPECT_EQ(list.SimplePlayerInformation[1].Id, 0u);
    EXPECT_EQ(list.SimplePlayerInformation[2].Name, "Mira");
    EXPECT_THAT(log.Take(), testing::IsEmpty());
}

TEST_F(ServerLogin, RefusesStrangers)
{
    EXPECT_EQ(Authenticate("nobody", "corvane"), "NOID");
    EXPECT_EQ(Authenticate("corvane", "Corvane"), "WRONGPWD");
    game.Connect("127.0.0.1", server.GamePort());
    ASSERT_TRUE(game.WaitForPhase(PHASE_LOGIN));
    game.Send(PacketCGLogin2{"corvane", 12345, securityKey, ""}); // a made-up login key
    EXPECT_EQ(game.WaitFor<PacketGCLoginFailure>().Status, "WRONGPWD");
    // Requests before the login must neither be kept nor fill the log.
    for (int i = 0; i < 20'000; ++i)
        game.Send(PacketCGPlayerSelect{0});
    WaitForPong(*server.Last<GameConnection>());
    EXPECT_THAT(log.Take(), testing::ElementsAre("ClientConnection: Nobody answers HEADER_CG_PLAYER_SELECT"));
}

TEST_F(ServerLogin, AllowsOneConnectionForEachAccount)
{
    const auto play = [&](TestClient& client) {
        client.Connect("127.0.0.1", server.GamePort());
        EXPECT_TRUE(client.WaitForPhase(PHASE_LOGIN));
        client.Send(PacketCGLogin2{"corvane", loginKey, securityKey, ""});
        const auto isRefused = [&] {
            return !client.packets.empty() && client.packets.front()->OpCode == PacketGCLoginFailure::Header;
        };
        EXPECT_TRUE(FramesUntil([&] { return client.phase == PHASE_SELECT || isRefused(); }));
        if (isRefused()) return client.WaitFor<PacketGCLoginFailure>().Status;
        client.Send(PacketCGPlayerSelect{0});
        client.Send(PacketCGEnterGame{});
        client.Send(PacketCGEnterGame{}); // must not add the player a second time
        EXPECT_TRUE(client.WaitForPhase(PHASE_GAME));
        return std::string();
    };
    Authenticate("corvane", "corvane");
    EXPECT_EQ(play(game), "");
    game.Send(PacketCGLogin2{"corvane", 12345, securityKey, ""}); // ignored: this connection is in the game already
    game.Send(PacketCGPlayerSelect{1});
    const uint32_t usedKey = loginKey;
    TestClient second("Second"), third("Third");
    Authenticate("corvane", "corvane");
    EXPECT_EQ(play(second), "ALREADY");
    EXPECT_EQ(RunCommand(server, "who"), "1001 Arven\n"); // VID and name
    loginKey = usedKey; // the key of the client that is playing: it only changes its connection
    EXPECT_EQ(play(third), "");
    EXPECT_TRUE(FramesUntil([] { return recordedEvents.find("lost") != std::string::npos; }))
        << "the older connection is cut";
    EXPECT_EQ(RunCommand(server, "who"), "1001 Arven\n");
}

TEST_F(ServerLogin, ReplacesSilentConnection)
{
    struct SilentClient final : TestClient
    {
        using TestClient::TestClient;
        void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override
        {
            if (packet->OpCode != PacketGCPing::Header) TestClient::ProcessPacket(std::move(packet));
        }
    } silent("Silent");
    const auto play = [&](TestClient& client) {
        Authenticate("corvane", "corvane");
        client.Connect("127.0.0.1", server.GamePort());
        EXPECT_TRUE(client.WaitForPhase(PHASE_LOGIN));
        client.Send(PacketCGLogin2{"corvane", loginKey, securityKey, ""});
        EXPECT_TRUE(FramesUntil([&] {
            Platform::Clock::Skip(0.1); // the server gives an older connection 4 seconds to answer a ping
            return client.phase == PHASE_SELECT;
        }));
        client.Send(PacketCGPlayerSelect{0});
        client.Send(PacketCGEnterGame{});
        EXPECT_TRUE(client.WaitForPhase(PHASE_GAME));
    };
    play(silent);
    Platform::Clock::Skip(8 * 3600); // as if the machine had slept, which must not end the connection
    Frames(2);
    EXPECT_EQ(RunCommand(server, "who"), "1001 Arven\n");
    for (int pings = 0; pings < 3; ++pings)
    {
        Platform::Clock::Skip(31); // the server sends a ping every 30 seconds
        Frames(2);
    }
    EXPECT_EQ(RunCommand(server, "who"), "");

    silent.phase = PHASE_CLOSE;
    play(silent);
    play(game); // the player comes back with a new connection, without waiting for three pings
    EXPECT_EQ(RunCommand(server, "who"), "1001 Arven\n");
}

TEST_F(ServerLogin, AsksNewAccountForEmpireFirst)
{
    ASSERT_EQ(Authenticate("newcomer", "newcomer"), "");
    EnterGameServer("newcomer");
    const PacketCGPlayerCreate wren{0, "Wren", MAIN_RACE_SHAMAN_W, 0, 0, 0, 0, 0};
    game.Send(wren);
    EXPECT_EQ(game.WaitFor<PacketGCCreateFailure>().Type, 0); // refused: there is no empire yet
    game.Send(PacketCGEmpire{EMPIRE_B});
    EXPECT_EQ(game.WaitFor<PacketGCEmpire>().Empire, EMPIRE_B);
    game.Send(wren);
    EXPECT_GT(game.WaitFor<PacketGCPlayerCreateSuccess>().SimplePlayerInformation.Stat_INT, 0);
}
