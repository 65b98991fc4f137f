#include "net/packets/CGTradeAndCommunity.h"
#include "net/packets/GCCommunity.h"
#include "testing/TestPlayer.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

namespace
{
constexpr const char* TwoPlayers = R"({"accounts": [
    {"name": "a", "empire": "EMPIRE_A", "characters": [{"name": "Arven"}]},
    {"name": "b", "empire": "EMPIRE_A", "characters": [{"name": "Brakka"}]}],
  "guilds": [{"Info": {"Name": "Owls", "MaxMemberCount": 2}, "Members": [{"NameFlag": true, "Name": "Arven", "Grade": 1}]}]})";

// Arven ("a") has invited Brakka ("b") to be friends, and into the party and the guild.
struct InvitedPlayers
{
    InvitedPlayers()
    {
        for (const char* account : {"a", "b"})
            Login(account);
        const uint32_t brakkaVid = players["b"]->Vid();
        players["a"]->Send(PacketCGPartyInvite{brakkaVid});
        players["a"]->Send(PacketCGGuild::AddMember(brakkaVid));
        players["a"]->Send(PacketCGMessenger::AddByVID(brakkaVid));
        players["b"]->WaitFor<PacketGCChat>([](const auto& line) { return line.Message == "messenger_auth Arven"; });
    }
    void Login(const char* account) { players[account] = std::make_unique<TestPlayer>(server, account); }
    void BeginTravel(const char* account) // Login() ends it
    {
        players[account]->connection->travel.Warp(server.GameWorld.atlas.Find("map_b1/square")->position);
        players[account]->WaitFor<PacketGCWarp>();
        Logout(account);
    }
    void Logout(const char* account)
    {
        players[account].reset();
        EXPECT_TRUE(FramesUntil([this] { return server.GameWorld.players.size() == 1; }));
    }
    void AnswerAll(bool accepts)
    {
        players["b"]->Send(PacketCGPartyInviteAnswer{arven.Vid(), accepts});
        players["b"]->Send(PacketCGGuild::InviteAnswer(server.GameWorld.guilds.all[0].Info.GuildID, accepts));
        players["b"]->Say(accepts ? "/messenger_auth y Arven" : "/messenger_auth n Arven");
        players["b"]->WaitForServer();
    }
    std::string Joined() // what Brakka belongs to
    {
        const uint32_t pid = brakka.info.Id;
        const Party* party = server.GameWorld.parties.Of(pid);
        return std::string(party && party->leader == arven.info.Id ? "party " : "") +
               (server.GameWorld.guilds.Of(pid) ? "guild " : "") +
               (arven.friends.contains("Brakka") && brakka.friends.contains("Arven") ? "friends" : "");
    }

    Server server{World::Read(TwoPlayers)};
    Character &arven = server.GameWorld.accounts[0].characters[0], &brakka = server.GameWorld.accounts[1].characters[0];
    std::map<std::string, std::unique_ptr<TestPlayer>> players;
};
}

TEST(Invitations, StayValidAfterChangeOfMaps)
{
    for (const char* traveller : {"a", "b"})
    {
        InvitedPlayers test;
        test.BeginTravel(traveller);
        test.Login(traveller);
        test.AnswerAll(true);
        EXPECT_EQ(test.Joined(), "party guild friends") << traveller;
    }
    InvitedPlayers test;
    test.BeginTravel("a");
    test.AnswerAll(true);
    EXPECT_EQ(test.Joined(), "guild friends") << "a party needs its leader in the game";
}

TEST(Invitations, InviterLearnsOfRefusal)
{
    for (const bool isAway : {false, true})
    {
        InvitedPlayers test;
        test.BeginTravel("b");
        test.Login("b");
        if (isAway) test.BeginTravel("a");
        test.AnswerAll(false);
        if (isAway) test.Login("a");
        // To the party, the guild and the friendship.
        for (const char* answer :
             {"<{SAY_WONT_JOIN}{Brakka}>", "<{SAY_WONT_JOIN}{Brakka}>", "<{SAY_NO_FRIEND}{Brakka}>"})
            test.players["a"]->WaitFor<PacketGCChat>([&](const auto& line) { return line.Message == answer; });
        EXPECT_EQ(test.Joined(), "");
    }
}

TEST(Invitations, EndWhenInvitedPlayerLeavesGame)
{
    InvitedPlayers test;
    test.Logout("b");
    test.Login("b");
    test.AnswerAll(true);
    EXPECT_EQ(test.Joined(), "");
}
