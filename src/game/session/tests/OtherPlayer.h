#pragma once
#include "testing/TestPlayer.h"

namespace GameMain::Testing
{
// Selka, another player on the same server. Tests send her requests, and see only the packets that her client receives.
struct OtherPlayer : DevServer::Testing::TestPlayer
{
    explicit OtherPlayer(DevServer::Server& server)
        : TestPlayer(server, PrepareAccount(server), CharacterSlot), vid(Vid()), pid(connection->Id())
    {
    }
    void WaitForMessage(std::string_view text) // a part of it
    {
        WaitFor<PacketGCChat>([=](const PacketGCChat& chat) { return chat.Message.find(text) != std::string::npos; });
    }
    const uint32_t vid, pid;

private:
    static constexpr uint8_t CharacterSlot = 1;
    // Selka belongs to the account of Arven, which can't be in the game twice: moves her to another one.
    static std::string PrepareAccount(DevServer::Server& server)
    {
        DevServer::Account& account = *server.GameWorld.FindAccount("newcomer");
        DevServer::Character& character = account.characters[CharacterSlot];
        if (!character.info.Id) std::swap(character, server.GameWorld.accounts.front().characters[CharacterSlot]);
        return account.name;
    }
};
}
