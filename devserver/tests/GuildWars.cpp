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
    TestPlayer& On(const char* account) { return *players.at(account); }
    void Say(const char* account, const char* words) { On(account).Send(PacketCGChat{CHAT_TYPE_TALKING, words}); }
    void ExpectSaid(const char* account, std::string_view words)
    {
        SCOPED_TRACE(words);
        On(account).WaitFor<PacketGCChat>(
            [&](const PacketGCChat& line) { return line.Message.find(words) != std::string::npos; });
    }
    void Meet(const char* declaration)
    {
        Say("a", declaration);
        ExpectSaid("a", "SAY_WAR_ASKED");
        Say("b", "/war Owls");
        for (const auto& [account, player] : players)
        {
            const auto call = player->WaitFor<PacketGCQuestConfirm>();
            player->Send(PacketCGQuestConfirm{call.RequestPID, true});
            player->WaitFor<PacketGCWarp>();
            Return(account);
        }
        for (const char* account : {"a", "b", "c"})
            ExpectSaid(account, "<{SAY_WAR}{Owls}{Hounds}>");
    }
    void Return(const std::string& account)
    {
        players.at(account).reset();
        players.at(account) = std::make_unique<TestPlayer>(*server, account);
    }
    void Fell(const char* by, const char* victim)
    {
        Fights::ApplyDamage(server->GameWorld, On(victim).connection->Body(), 1'000'000, DAMAGE_NORMAL,
                            &On(by).connection->Body());
    }
    void Stand(const char* account, const char* place)
    {
        On(account).connection->Body().SetPosition(server->GameWorld.atlas.Find(place)->position);
    }
    std::string MapOf(const char* account)
    {
        return server->GameWorld.atlas.MapAt(On(account).connection->Body().Destination());
    }

    std::map<std::string, std::unique_ptr<TestPlayer>> players;
};
}

TEST_F(GuildWars, BeginOnlyIfBothMastersAgree)
{
    // No master
    const std::tuple<const char*, const char*, const char*> rows[] = {
        {"c", "/war Hounds 0", "SAY_CANT_DECLARE"},
        {"a", "/war Hounds 3", "SAY_CANT_DECLARE"}, // no such war
        {"b", "/war Owls", "SAY_WAR_LATE"},         // nobody has declared one
        {"b", "/war Iron Owls 1", "<{SAY_GUILD_UNKNOWN}{Iron Owls}>"},
        {"b", "/war <3 0", "<{SAY_GUILD_UNKNOWN}{&lt;3}>"},
        {"a", "/war Hounds 0", "SAY_WAR_ASKED"},
        {"b", "/nowar Owls", ""},
        {"a", "", "SAY_WAR_REFUSED"},
        {"b", "/war Owls", "SAY_WAR_LATE"},
        {"b", "/war Owls 0", "SAY_WAR_ASKED"},
        {"a", "/war Hounds", "<{SAY_WAR}{"}};
    for (const auto& [account, words, answer] : rows)
    {
        if (*words) Say(account, words);
        if (*answer) ExpectSaid(account, answer);
    }
    const auto areEnemies = [&](const char* one, const char* other) {
        return server->GameWorld.wars.AreEnemies(On(one).connection->Body(), On(other).connection->Body());
    };
    EXPECT_TRUE(areEnemies("b", "c") && !areEnemies("a", "c"));
    Fell("b", "c");
    Say("b", "/guild end");
    ExpectSaid("b", "SAY_GUILD_IN_WAR");
    Platform::Clock::Skip(Wars::Duration / 1000 + 1);
    ExpectSaid("a", "<{SAY_WAR_WON}{Hounds}{Owls}>");
    EXPECT_FALSE(areEnemies("b", "c"));
}

TEST_F(GuildWars, BattleEndsWhenOneSideHasFallen)
{
    Meet("/war Hounds 1");
    EXPECT_EQ(MapOf("a"), "map_battlefield");
    Fell("b", "a");
    Say("a", "/restart_here");
    On("a").WaitFor<PacketGCWarp>(); // out of the battle
    players.at("a").reset();         // changing maps when the guild wins
    // Fills the bag.
    while (On("c").connection->inventory.Give(10))
    {
    }
    Fell("c", "b");
    ExpectSaid("c", "<{SAY_WAR_WON}{Owls}{Hounds}>");
    On("c").connection->inventory.TakeOwned(10, 2);
    for (const char* account : {"a", "c"})
        Return(account);
    for (const char* account : {"a", "b", "c"})
        EXPECT_EQ(On(account).connection->inventory.ContainerOf(INVENTORY)->Count(27003) > 0,
                  account != std::string("b"))
            << account << ": potions for the winners";
    Platform::Clock::Skip(9);
    On("c").WaitFor<PacketGCWarp>();
    EXPECT_EQ(MapOf("c") + MapOf("b"), "map_a1map_a1");
    Return("c");
    Stand("c", "map_battlefield/square"); // as if the client had been loading until now
    On("c").WaitFor<PacketGCWarp>();
    EXPECT_EQ(MapOf("c"), "map_a1");
}

TEST_F(GuildWars, BringingEnemyFlagToOwnCampWins)
{
    Meet("/war Hounds 2");
    EXPECT_NE(On("a").connection->Body().direction, On("b").connection->Body().direction)
        << "the camps face each other";
    Stand("c", "map_battlefield/flag-2");
    ExpectSaid("b", "<{SAY_FLAG_TAKEN}{Cora}{Hounds}>");
    EXPECT_TRUE(On("c").connection->Body().HasFlag(AFFECT_WAR_FLAG2));
    Fell("b", "c");
    ExpectSaid("b", "<{SAY_FLAG_BACK}{Hounds}>");
    Say("c", "/restart_town");
    const glm::vec2 camp = server->GameWorld.atlas.Find("map_battlefield/camp-1")->position;
    EXPECT_TRUE(FramesUntil([&] { return glm::distance(On("c").connection->Body().Destination(), camp) < 1; }));
    Stand("a", "map_battlefield/flag-2");
    ExpectSaid("b", "<{SAY_FLAG_TAKEN}{Arven}{Hounds}>");
    Stand("a", "map_battlefield/flag-1");
    ExpectSaid("b", "<{SAY_WAR_WON}{Owls}{Hounds}>");
}

TEST_F(GuildWars, FlagWarEndsWhenAllFightersHaveLeft)
{
    Meet("/war Hounds 2");
    for (const char* account : {"a", "b"})
        players.erase(account);
    Frames(3);
    EXPECT_TRUE(server->GameWorld.wars.IsInWar(server->GameWorld.guilds.Find("Owls")->Info.GuildID))
        << "one fighter is still there";
    Stand("c", "map_a1/start-a");
    ExpectSaid("c", "<{SAY_WAR_DRAW}{Owls}{Hounds}>");
}

TEST_F(GuildWars, InvitationToEndedGuildIsVoid)
{
    Say("c", "/guild leave");
    ExpectSaid("c", "SAY_GUILD_LEFT");
    On("a").Send(PacketCGGuild::AddMember(On("c").Vid()));
    const auto invited = On("c").WaitFor<PacketGCGuild>(
        [](const auto& told) { return told.Subheader == GUILD_SUBHEADER_GC_GUILD_INVITE; });
    Say("a", "/guild end");
    ExpectSaid("a", "SAY_GUILD_ENDED");
    On("c").Send(PacketCGGuild::InviteAnswer(invited.GuildInvite->GuildId, true));
    ExpectSaid("c", "<{SAY_GUILD_ENDED}{Owls}>");
    EXPECT_EQ(server->GameWorld.guilds.Of(On("c").connection->Id()), nullptr);
}

// Otherwise the client would go on showing the duel, the party member and the guild.
TEST_F(GuildWars, TravellingPlayerHearsWhatHasEnded)
{
    World& world = server->GameWorld;
    const uint32_t a = On("a").connection->Id(), b = On("b").connection->Id(), c = On("c").connection->Id();
    world.parties.all.push_back(
        {.leader = a, .members = {{a, {"Arven", PARTY_ROLE_LEADER}}, {b, {"Berit"}}, {c, {"Cora"}}}});
    Say("b", fmt::format("/pvp {}", On("c").Vid()).c_str());
    ExpectSaid("c", "SAY_DUEL");
    On("c").connection->travel.Warp(world.atlas.Find("map_b1/square")->position);
    EXPECT_EQ(On("c").WaitFor<PacketGCPVP>([](const auto& told) { return told.Mode == PVP_MODE_NONE; }).SrcVID,
              On("b").Vid());
    players.at("c").reset();
    world.parties.Remove(world, b);
    world.guilds.RemoveMember(world, *world.guilds.Of(c), c);
    Return("c");
    EXPECT_EQ(On("c").WaitFor<PacketGCPartyRemove>().PID, b);
    EXPECT_EQ(On("c").WaitFor<PacketGCPartyUpdate>([a](const auto& told) { return told.PID == a; }).State,
              PARTY_ROLE_LEADER)
        << "also from another map";
    EXPECT_EQ(On("c")
                  .WaitFor<PacketGCGuild>([](const auto& told) { return told.GuildRemove.has_value(); })
                  .GuildRemove->PlayerId,
              c);
}

TEST_F(GuildWars, GuildPkModeNeedsGuild)
{
    const auto stands = [&](const char* account, EnumPkMode wanted) {
        return FramesUntil([&] { return On(account).connection->Body().visibleState.PkMode == wanted; });
    };
    for (const char* account : {"a", "c"})
        Say(account, "/PKMode 4");
    EXPECT_TRUE(stands("a", PK_MODE_GUILD) && stands("c", PK_MODE_GUILD));
    Say("c", "/guild leave");
    EXPECT_TRUE(stands("c", PK_MODE_PEACE)) << "the player has left the guild";
    for (const char* words : {"/PKMode 4", "/guild leave"})
        Say("c", words);
    ExpectSaid("c", "SAY_NO_GUILD");
    EXPECT_TRUE(stands("c", PK_MODE_PEACE)) << "it can't be chosen without a guild";
    players.at("a").reset();
    server->GameWorld.guilds.Disband(server->GameWorld, *server->GameWorld.guilds.Find("Owls"));
    Return("a");
    EXPECT_TRUE(stands("a", PK_MODE_PEACE)) << "the guild has ended while the player was away";
}

TEST_F(GuildWars, MasterCantLeaveGuildOrBeDeleted)
{
    const auto erase = [&](const char* account) {
        players.erase(account);
        TestClient client("erases");
        const std::array<uint32_t, 4> key{1, 2, 3, 4};
        client.Connect("127.0.0.1", server->GamePort());
        EXPECT_TRUE(client.WaitForPhase(PHASE_LOGIN));
        client.Send(PacketCGLogin2{account, server->GameWorld.loginKeys.Create(account, key), key, ""});
        EXPECT_TRUE(client.WaitForPhase(PHASE_SELECT));
        client.Send(PacketCGDestroyCharacter{0, server->GameWorld.deleteCode});
        client.Send(PacketCGEmpire{EMPIRE_A});
        client.packets.clear();
        client.WaitFor<PacketGCEmpire>();
        return !server->GameWorld.FindAccount(account)->characters[0].info.Id;
    };
    EXPECT_FALSE(erase("b"));
    Say("a", "/guild leave");
    ExpectSaid("a", "SAY_ONE_MASTER");
    Say("a", "/guild lead Berit");
    ExpectSaid("a", "SAY_NO_MEMBER");
    Say("a", "/guild lead Cora");
    ExpectSaid("c", "<{SAY_GUILD_LED}{Cora}>");
    EXPECT_EQ(server->GameWorld.guilds.Find("Owls")->Member(On("a").connection->Id())->Grade, 15);
    EXPECT_TRUE(erase("a"));
    EXPECT_EQ(server->GameWorld.guilds.Find("Owls")->Members.size(), 1u);
    Say("c", "/guild end");
    ExpectSaid("c", "<{SAY_GUILD_ENDED}{Owls}>");
    EXPECT_EQ(server->GameWorld.guilds.Find("Owls"), nullptr);
}
