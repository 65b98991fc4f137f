#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCCommunity.h"
#include "testing/TestPlayer.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

namespace
{
constexpr const char* Two = R"({"accounts": [
    {"name": "a", "empire": "EMPIRE_A", "characters": [{"name": "Arven"}]},
    {"name": "b", "empire": "EMPIRE_A", "characters": [{"name": "Brakka"}]}],
  "guilds": [{"Info": {"Name": "Owls", "MaxMemberCount": 2}, "Members": [{"NameFlag": true, "Name": "Arven", "Grade": 1}]}]})";

// Arven has asked Brakka for her friendship, and into his party and his guild.
struct InvitedPlayers
{
    InvitedPlayers()
    {
        for (const char* account : {"a", "b"})
            Come(account);
        const uint32_t asked = players["b"]->Vid();
        players["a"]->Send(PacketCGPartyInvite{asked});
        players["a"]->Send(PacketCGGuild::AddMember(asked));
        players["a"]->Send(PacketCGMessenger::AddByVID(asked));
        players["b"]->WaitFor<PacketGCChat>([](const auto& told) { return told.Message == "messenger_auth Arven"; });
    }
    void Come(const char* account) { players[account] = std::make_unique<TestPlayer>(server, account); }
    void Travel(const char* account)
    {
        players[account]->connection->travel.Warp(server.GameWorld.atlas.Find("map_b1/square")->position);
        players[account]->WaitFor<PacketGCWarp>();
        Go(account);
    }
    void Go(const char* account)
    {
        players[account].reset();
        EXPECT_TRUE(FramesUntil([this] { return server.GameWorld.players.size() == 1; }));
    }
    void Answer(bool isWanted)
    {
        players["b"]->Send(PacketCGPartyInviteAnswer{arven.Vid(), isWanted});
        players["b"]->Send(PacketCGGuild::InviteAnswer(server.GameWorld.guilds.all[0].Info.GuildID, isWanted));
        players["b"]->Send(
            PacketCGChat{CHAT_TYPE_TALKING, isWanted ? "/messenger_auth y Arven" : "/messenger_auth n Arven"});
        players["b"]->Send(PacketCGWhisper{"Nobody", "?"});
        players["b"]->WaitFor<PacketGCWhisper>(); // so the server has got all answers
    }
    std::string Joined()
    {
        const uint32_t pid = brakka.info.Id;
        const Party* party = server.GameWorld.parties.Of(pid);
        return std::string(party && party->leader == arven.info.Id ? "party " : "") +
               (server.GameWorld.guilds.Of(pid) ? "guild " : "") +
               (arven.friends.contains("Brakka") && brakka.friends.contains("Arven") ? "friends" : "");
    }

    Server server{World::Read(Two)};
    Character &arven = server.GameWorld.accounts[0].characters[0], &brakka = server.GameWorld.accounts[1].characters[0];
    std::map<std::string, std::unique_ptr<TestPlayer>> players;
};
}

TEST(Invitations, StayValidAfterChangeOfMaps)
{
    for (const char* traveller : {"a", "b"})
    {
        InvitedPlayers asked;
        asked.Travel(traveller);
        asked.Come(traveller);
        asked.Answer(true);
        EXPECT_EQ(asked.Joined(), "party guild friends") << traveller;
    }
    InvitedPlayers asked;
    asked.Travel("a");
    asked.Answer(true);
    EXPECT_EQ(asked.Joined(), "guild friends") << "a party needs its leader in the game";
}

TEST(Invitations, InviterHearsOfRefusal)
{
    for (const bool isAway : {false, true})
    {
        InvitedPlayers asked;
        asked.Travel("b");
        asked.Come("b");
        if (isAway) asked.Travel("a");
        asked.Answer(false);
        if (isAway) asked.Come("a");
        for (const char* answer :
             {"<{SAY_WONT_JOIN}{Brakka}>", "<{SAY_WONT_JOIN}{Brakka}>", "<{SAY_NO_FRIEND}{Brakka}>"})
            asked.players["a"]->WaitFor<PacketGCChat>([&](const auto& told) { return told.Message == answer; });
        EXPECT_EQ(asked.Joined(), "");
    }
}

TEST(Invitations, EndWhenInvitedPlayerLeavesGame)
{
    InvitedPlayers asked;
    asked.Go("b");
    asked.Come("b");
    asked.Answer(true);
    EXPECT_EQ(asked.Joined(), "");
}
