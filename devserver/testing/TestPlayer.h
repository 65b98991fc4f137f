#pragma once
#include "net/packets/CGPlay.h"
#include "net/packets/GCCharacters.h"
#include "net/packets/GCChat.h"
#include "server/Server.h"
#include "testing/TestClient.h"

namespace DevServer::Testing
{
// A client that has logged in, and sees the characters of its account.
struct TestAccount : TestClient
{
    TestAccount(Server& server, const std::string& account) : TestClient(account)
    {
        const LoginKeys::SecurityKey securityKey{1, 2, 3, 4};
        const uint32_t loginKey = server.GameWorld.loginKeys.Create(account, securityKey);
        Connect("127.0.0.1", server.GamePort());
        EXPECT_TRUE(WaitForPhase(PHASE_LOGIN));
        Send(PacketCGLogin2{account, loginKey, securityKey, ""});
        EXPECT_TRUE(WaitForPhase(PHASE_SELECT));
        connection = server.Last<GameConnection>();
    }
    GameConnection* connection = nullptr; // the server's side
};

// A client with a character in the game.
struct TestPlayer : TestAccount
{
    TestPlayer(Server& server, const std::string& account, uint8_t slot = 0) : TestAccount(server, account)
    {
        Send(PacketCGPlayerSelect{slot});
        Send(PacketCGEnterGame{});
        EXPECT_TRUE(WaitForPhase(PHASE_GAME));
    }
    uint32_t Vid() const { return connection->CurrentCharacter()->Vid(); }

    void Say(const std::string& line) { Send(PacketCGChat{CHAT_TYPE_TALKING, line}); } // or a command: "/ride"

    using TestClient::WaitFor;
    // Returns the next packet for which `test` is true, and drops everything before it.
    template<class Record> Record WaitFor(auto test)
    {
        Record found;
        EXPECT_TRUE(Platform::Testing::FramesUntil([&] {
            while (!packets.empty())
            {
                const auto packet = std::move(packets.front());
                packets.pop_front();
                if (packet->OpCode == Record::Header && test(found = packet->template As<Record>())) return true;
            }
            return false;
        })) << EnumName(Record::Header)
            << " never came";
        return found;
    }
    // Waits for a line of the chat that contains this text, such as the key of a quest text.
    void WaitForLine(std::string_view text)
    {
        SCOPED_TRACE(text);
        WaitFor<PacketGCChat>([&](const auto& line) { return line.Message.find(text) != std::string::npos; });
    }
    void WaitForServer() { WaitForPong(*connection); } // until it has handled all requests so far
};
}
