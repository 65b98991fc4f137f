#include "net/packets/GCQuest.h"
#include "server/world/Fights.h"
#include "server/world/Wars.h"
#include "testing/Fakes.h"
#include "testing/TableTest.h"

using namespace DevServer;
using namespace DevServer::Testing;
using namespace Platform::Testing;

namespace
{
constexpr const char* TwoGuilds = R"({"accounts": [
    {"name": "a", "empire": "EMPIRE_A", "characters": [{"name": "Arven", "x": 1614, "y": 1464, "level": 9}]},
    {"name": "b", "empire": "EMPIRE_A", "characters": [{"name": "Berit", "x": 1614, "y": 1464, "level": 9}]},
    {"name": "c", "empire": "EMPIRE_A", "characters": [{"name": "Cora", "x": 1614, "y": 1464, "level": 9}]}],
  "guilds": [
    {"Info": {"Name": "Owls", "MaxMemberCount": 2}, "Members": [{"NameFlag": true, "Name": "Arven", "Grade": 1}, {"NameFlag": true, "Name": "Cora", "Grade": 15}]},
    {"Info": {"Name": "Hounds", "MaxMemberCount": 2}, "Members": [{"NameFlag": true, "Name": "Berit", "Grade": 1}]}]})";

struct GuildWars : TableTest
{
    GuildWars()
    {
        server.emplace(World::Read(TwoGuilds));
        for (const char* account : {"a", "b", "c"})
            players.emplace(account, std::make_unique<TestPlayer>(*server, account));
    }
    TestPlayer& On(const char* account) { return *players.at(account); } // the player on this account
    void Say(const char* account, const char* line) { On(account).Say(line); }
    void WaitForLine(const char* account, std::string_view text) { On(account).WaitForLine(text); }
    // Declares a war on the battlefield, and brings all players there.
    void StartWar(const char* declaration)
    {
        Say("a", declaration);
        WaitForLine("a", "SAY_WAR_ASKED");
        Say("b", "/war Owls");
        for (const auto& [account, player] : players)
        {
            const auto call = player->WaitFor<PacketGCQuestConfirm>();
            player->Send(PacketCGQuestConfirm{call.RequestPID, true});
            player->WaitFor<PacketGCWarp>();
            LoginAgain(account);
        }
        for (const char* account : {"a", "b", "c"})
            WaitForLine(account, "<{SAY_WAR}{Owls}{Hounds}>");
    }
    void LoginAgain(const std::string& account) // ends a change of maps
    {
        players.at(account).reset();
        players.at(account) = std::make_unique<TestPlayer>(*server, account);
    }
    void Kill(const char* victim, const char* attacker)
    {
        Fights::ApplyDamage(server->GameWorld, On(victim).connection->Body(), 1'000'000, DAMAGE_NORMAL,
                            &On(attacker).connection->Body());
    }
    void MoveTo(const char* place, const char* account)
    {
        On(account).connection->Body().SetPosition(server->GameWorld.atlas.Find(place)->position);
    }
    std::string MapOf(const char* account)
    {
        return server->GameWorld.atlas.MapAt(On(account).connection->Body().Destination());
    }

    std::map<std::string, std::unique_ptr<TestPlayer>> players; // by account
};
}

TEST_F(GuildWars, BeginOnlyIfBothMastersAgree)
{
    server->GameWorld.guilds.Find("Owls")->Info.Name = "Owls 99"; // the number isn't a kind of war
    // Account, its command, and the answer that it gets. Arven on "a" and Berit on "b" are masters. A declaration ends
    // with the kind of war, see Wars::Kind; without it, the command accepts the other guild's war.
    const std::tuple<const char*, const char*, const char*> rows[] = {
        {"c", "/war Hounds 0", "SAY_CANT_DECLARE"}, // not a master
        {"a", "/war Hounds 3", "SAY_CANT_DECLARE"}, // no such war
        {"b", "/war Owls 99", "SAY_WAR_LATE"},      // nobody has declared one
        {"b", "/war Iron Owls 1", "<{SAY_GUILD_UNKNOWN}{Iron Owls}>"},
        {"a", "/war Hounds Ravenmoor", "<{SAY_GUILD_UNKNOWN}{Hounds Ravenmoor}>"},
        {"b", "/war <3 0", "<{SAY_GUILD_UNKNOWN}{&lt;3}>"},
        {"a", "/war Hounds 0", "SAY_WAR_ASKED"},
        {"b", "/nowar Owls 99", ""},
        {"a", "", "SAY_WAR_REFUSED"},
        {"b", "/war Owls 99", "SAY_WAR_LATE"},
        {"b", "/war Owls 99 0", "SAY_WAR_ASKED"},
        {"a", "/war Hounds", "<{SAY_WAR}{"}};
    for (const auto& [account, command, answer] : rows)
    {
        if (*command) Say(account, command);
        if (*answer) WaitForLine(account, answer);
    }
    const auto areEnemies = [&](const char* one, const char* other) {
        return server->GameWorld.wars.AreEnemies(On(one).connection->Body(), On(other).connection->Body());
    };
    EXPECT_TRUE(areEnemies("b", "c") && !areEnemies("a", "c"));
    Kill("c", "b");
    Say("b", "/guild end");
    WaitForLine("b", "SAY_GUILD_IN_WAR");
    Platform::Clock::Skip(Wars::Duration / 1000 + 1);
    WaitForLine("a", "<{SAY_WAR_WON}{Hounds}{Owls 99}>");
    EXPECT_FALSE(areEnemies("b", "c"));
}

TEST_F(GuildWars, NumberMayBelongToNameOfGuild)
{
    World& world = server->GameWorld;
    Guild third = *world.guilds.Find("Hounds");
    third.Info.Name = "Hounds 1";
    third.Info.GuildID = 3;
    world.guilds.all.push_back(third);
    Say("a", "/war Hounds 1"); // a war of kind 1
    WaitForLine("a", "<{SAY_WAR_ASKED}{Hounds}>");
    world.wars.Declare(world, *On("b").connection, third, *world.guilds.Find("Owls"), Wars::Open);
    Say("a", "/war Hounds 1"); // accepts theirs
    WaitForLine("a", "<{SAY_WAR}{Hounds 1}{Owls}>");
}

TEST_F(GuildWars, BattleEndsWhenOneSideHasFallen)
{
    StartWar("/war Hounds 1");
    EXPECT_EQ(MapOf("a"), "map_battlefield");
    Kill("a", "b");
    Say("a", "/restart_here");
    On("a").WaitFor<PacketGCWarp>(); // out of the battle
    players.at("a").reset();         // changing maps when the guild wins
    constexpr uint32_t Sword = 10;
    while (On("c").connection->inventory.Put(Sword)) // fills the bag
    {
    }
    Kill("b", "c");
    WaitForLine("c", "<{SAY_WAR_WON}{Owls}{Hounds}>");
    On("c").connection->inventory.Take(Sword, 2); // makes room for the prize
    for (const char* account : {"a", "c"})
        LoginAgain(account);
    constexpr uint32_t Potion = 27003;
    for (const std::string account : {"a", "b", "c"})
    {
        const bool hasPrize = players.at(account)->connection->inventory.CountOwned(Potion) > 0;
        EXPECT_EQ(hasPrize, account != "b") << account << ": only winners should get potions";
    }
    Platform::Clock::Skip(9); // fighters are sent home 8 seconds after the end
    On("c").WaitFor<PacketGCWarp>();
    EXPECT_EQ(MapOf("c") + MapOf("b"), "map_a1map_a1");
    LoginAgain("c");
    MoveTo("map_battlefield/square", "c"); // as if the client had been loading until now
    On("c").WaitFor<PacketGCWarp>();
    EXPECT_EQ(MapOf("c"), "map_a1");
}

TEST_F(GuildWars, BringingEnemyFlagToOwnCampWins)
{
    StartWar("/war Hounds 2");
    EXPECT_NE(On("a").connection->Body().direction, On("b").connection->Body().direction)
        << "the camps face each other";
    MoveTo("map_battlefield/flag-2", "c");
    WaitForLine("b", "<{SAY_FLAG_TAKEN}{Cora}{Hounds}>");
    EXPECT_TRUE(On("c").connection->Body().HasFlag(AFFECT_WAR_FLAG2));
    Kill("c", "b");
    WaitForLine("b", "<{SAY_FLAG_BACK}{Hounds}>");
    Say("c", "/restart_town");
    const glm::vec2 camp = server->GameWorld.atlas.Find("map_battlefield/camp-1")->position;
    EXPECT_TRUE(FramesUntil([&] { return glm::distance(On("c").connection->Body().Destination(), camp) < 1; }));
    MoveTo("map_battlefield/flag-2", "a");
    WaitForLine("b", "<{SAY_FLAG_TAKEN}{Arven}{Hounds}>");
    MoveTo("map_battlefield/flag-1", "a");
    WaitForLine("b", "<{SAY_WAR_WON}{Owls}{Hounds}>");
}

TEST_F(GuildWars, FlagWarEndsWhenAllFightersHaveLeft)
{
    StartWar("/war Hounds 2");
    for (const char* account : {"a", "b"})
        players.erase(account);
    Frames(3);
    EXPECT_TRUE(server->GameWorld.wars.IsInWar(server->GameWorld.guilds.Find("Owls")->Info.GuildID))
        << "one fighter is still there";
    MoveTo("map_a1/start-a", "c");
    WaitForLine("c", "<{SAY_WAR_DRAW}{Owls}{Hounds}>");
}

TEST_F(GuildWars, GuildCountsExperienceInHundreds)
{
    const Guild& owls = *server->GameWorld.guilds.Find("Owls");
    On("a").connection->SetPoint(POINT_EXP, 1000);
    for (const auto& [offered, total] : {std::pair(60u, 0u), {60u, 1u}, {279u, 3u}, {1u, 4u}})
    {
        On("a").Send(PacketCGGuild::Offer(offered));
        On("a").WaitForServer();
        EXPECT_EQ(owls.Info.Exp, total);
    }
}

TEST_F(GuildWars, NewGuildGetsFreeLand)
{
    server->GameWorld.guilds.lands = {{"map_a1/guild-1", ""}};
    players.at("c")->connection->SetPoint(POINT_GOLD, 300'000); // a guild costs 200,000
    Say("c", "/guild leave");
    On("c").Send(PacketCGGuildAnswerMake{"Badgers"});
    On("c").WaitForLine("SAY_GUILD_LEFT");
    const uint32_t owner = On("c").WaitFor<PacketGCLandList>().Lands.at(0).GuildId;
    EXPECT_EQ(owner, server->GameWorld.guilds.Find("Badgers")->Info.GuildID);
}

TEST_F(GuildWars, InvitationToEndedGuildIsVoid)
{
    Say("c", "/guild leave");
    WaitForLine("c", "SAY_GUILD_LEFT");
    On("a").Send(PacketCGGuild::AddMember(On("c").Vid()));
    const auto invited = On("c").WaitFor<PacketGCGuild>(
        [](const auto& packet) { return packet.Subheader == GUILD_SUBHEADER_GC_GUILD_INVITE; });
    Say("a", "/guild end");
    WaitForLine("a", "SAY_GUILD_ENDED");
    On("c").Send(PacketCGGuild::InviteAnswer(invited.GuildInvite->GuildId, true));
    WaitForLine("c", "<{SAY_GUILD_ENDED}{Owls}>");
    EXPECT_EQ(server->GameWorld.guilds.Of(On("c").connection->Id()), nullptr);
}

// Otherwise the client would go on showing the duel, the party member and the guild.
TEST_F(GuildWars, PlayerLearnsAfterTravelWhatHasEnded)
{
    World& world = server->GameWorld;
    const uint32_t a = On("a").connection->Id(), b = On("b").connection->Id(), c = On("c").connection->Id();
    world.parties.all.push_back(
        {.leader = a, .members = {{a, {"Arven", PARTY_ROLE_LEADER}}, {b, {"Berit"}}, {c, {"Cora"}}}});
    Say("b", fmt::format("/pvp {}", On("c").Vid()).c_str());
    WaitForLine("c", "SAY_DUEL");
    On("c").connection->travel.Warp(world.atlas.Find("map_b1/square")->position);
    EXPECT_EQ(On("c").WaitFor<PacketGCPVP>([](const auto& packet) { return packet.Mode == PVP_MODE_NONE; }).SrcVID,
              On("b").Vid());
    players.at("c").reset();
    world.parties.Remove(world, b);
    world.guilds.RemoveMember(world, *world.guilds.Of(c), c);
    LoginAgain("c");
    EXPECT_EQ(On("c").WaitFor<PacketGCPartyRemove>().PID, b);
    EXPECT_EQ(On("c").WaitFor<PacketGCPartyUpdate>([a](const auto& packet) { return packet.PID == a; }).State,
              PARTY_ROLE_LEADER)
        << "also from another map";
    EXPECT_EQ(On("c")
                  .WaitFor<PacketGCGuild>([](const auto& packet) { return packet.GuildRemove.has_value(); })
                  .GuildRemove->PlayerId,
              c);
}

TEST_F(GuildWars, GuildPkModeNeedsGuild)
{
    const auto waitForMode = [&](const char* account, EnumPkMode wanted) {
        return FramesUntil([&] { return On(account).connection->Body().visibleState.PkMode == wanted; });
    };
    for (const char* account : {"a", "c"})
        Say(account, "/PKMode 4");
    EXPECT_TRUE(waitForMode("a", PK_MODE_GUILD) && waitForMode("c", PK_MODE_GUILD));
    Say("c", "/guild leave");
    EXPECT_TRUE(waitForMode("c", PK_MODE_PEACE)) << "the player has left the guild";
    for (const char* command : {"/PKMode 4", "/guild leave"})
        Say("c", command);
    WaitForLine("c", "SAY_NO_GUILD");
    EXPECT_TRUE(waitForMode("c", PK_MODE_PEACE)) << "it can't be chosen without a guild";
    players.at("a").reset();
    server->GameWorld.guilds.Disband(server->GameWorld, *server->GameWorld.guilds.Find("Owls"));
    LoginAgain("a");
    EXPECT_TRUE(waitForMode("a", PK_MODE_PEACE)) << "the guild has ended while the player was away";
}

TEST_F(GuildWars, MasterCantLeaveGuildOrBeDeleted)
{
    // Returns whether the server has deleted the account's character.
    const auto deleteCharacter = [&](const char* account) {
        players.erase(account);
        TestClient client("erases");
        const LoginKeys::SecurityKey key{1, 2, 3, 4};
        client.Connect("127.0.0.1", server->GamePort());
        EXPECT_TRUE(client.WaitForPhase(PHASE_LOGIN));
        client.Send(PacketCGLogin2{account, server->GameWorld.loginKeys.Create(account, key), key, ""});
        EXPECT_TRUE(client.WaitForPhase(PHASE_SELECT));
        client.Send(PacketCGDestroyCharacter{0, server->GameWorld.deleteCode});
        client.Send(PacketCGEmpire{EMPIRE_A}); // its answer comes after the deletion
        client.packets.clear();                // the login has sent an empire, too
        client.WaitFor<PacketGCEmpire>();
        return !server->GameWorld.FindAccount(account)->characters[0].info.Id;
    };
    EXPECT_FALSE(deleteCharacter("b"));
    Say("a", "/guild leave");
    WaitForLine("a", "SAY_ONE_MASTER");
    Say("a", "/guild lead Berit");
    WaitForLine("a", "SAY_NO_MEMBER");
    Say("a", "/guild lead Cora");
    WaitForLine("c", "<{SAY_GUILD_LED}{Cora}>");
    EXPECT_EQ(server->GameWorld.guilds.Find("Owls")->Member(On("a").connection->Id())->Grade, 15);
    EXPECT_TRUE(deleteCharacter("a"));
    EXPECT_EQ(server->GameWorld.guilds.Find("Owls")->Members.size(), 1u);
    Say("c", "/guild end");
    WaitForLine("c", "<{SAY_GUILD_ENDED}{Owls}>");
    EXPECT_EQ(server->GameWorld.guilds.Find("Owls"), nullptr);
}
