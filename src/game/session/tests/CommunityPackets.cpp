#include "SessionTest.h"
#include "model/GameGuild.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "net/packets/GCCommunity.h"
#include "testing/FakeWorld.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

// Guild, friends and party. The player is Ilveth; the guild has the ID 12.
namespace
{
constexpr uint32_t OwnGuild = 12, OtherGuild = 7;
constexpr uint32_t Ilveth = 1, Brakka = 2; // PIDs

struct CommunityPackets : SessionTest
{
    CommunityPackets()
    {
        GameGuild::Create(guild);
        GameMessenger::Create(messenger);
        player.SetName("Ilveth");
        // With the list: 0 = friends, 1 = guild
        RecordOn(model.EventMessengerAdd, "add");
        RecordOn(model.EventMessengerRemove, "remove");
        RecordOn(model.EventMessengerLogin, "login");
        RecordOn(model.EventMessengerLogout, "logout");
        game.SetPhase(Phase_Game);
    }
    void JoinGuild()
    {
        constexpr uint8_t Scout = 3; // grade
        PacketGCLoginSuccess characters;
        characters.SimplePlayerInformation[1].Name = "Ilveth";
        characters.GuildIds.fill(OwnGuild);
        game.SetPhase(Phase_Select);
        Receive(characters);
        game.SetPhase(Phase_Game);
        Receive(PacketGCGuild{
            .Subheader = GUILD_SUBHEADER_GC_INFO,
            .GuildInfo = {{.GuildID = OwnGuild, .MasterPID = Brakka, .Exp = 1000, .Level = 1, .Name = "Ravens"}}});
        Receive(
            PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GRADE,
                          .GuildGrade = {{.GradeNumber = Scout, .Name = "Scout", .AuthFlag = GUILD_AUTH_ADD_MEMBER}}});
        EXPECT_EQ(Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LIST,
                                        .GuildList = {{.PID = Ilveth, .Grade = Scout, .Level = 30, .Name = "Ilveth"},
                                                      {.PID = Brakka, .Level = 51, .Name = "Brakka"}}}),
                  "add:1:Brakka");
    }

    FakeMap map;
    GameGuild guild;
    GameMessenger messenger;
};
}

TEST_F(CommunityPackets, GuildPacketsUpdateMembersAndBoard)
{
    JoinGuild();
    EXPECT_EQ(guild.GetGuildMasterName(), "Brakka");
    EXPECT_EQ(guild.GetGuildAverageLevel(), 40u);
    EXPECT_TRUE(guild.MainPlayerHasAuthority(GUILD_AUTH_ADD_MEMBER));
    EXPECT_FALSE(guild.MainPlayerHasAuthority(EnumGuildAuth(GUILD_AUTH_ADD_MEMBER | GUILD_AUTH_NOTICE)));
    EXPECT_EQ(guild.GetGuildNextExperience(), 5000u); // level 1 needs 6000, and there are 1000
    constexpr uint8_t MaxLevel = 20;
    Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_CHANGE_EXP,
                          .GuildChangeExp = {{.Level = MaxLevel, .Exp = 1000}}});
    EXPECT_EQ(guild.GetGuildCurrentExperience(), 0u) << "no further level can be reached";
    EXPECT_EQ(guild.GetGuildNextExperience(), 0u);
    EXPECT_EQ(GameGuild::GetLastExp(255), 0u);

    EXPECT_EQ(Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = {{.PID = Brakka, .Level = 52}}}),
              "");
    EXPECT_EQ(guild.GetMemberDataByName("Brakka")->Level, 52) << "the name should stay";

    const auto login = [this](uint32_t pid) {
        return Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LOGIN, .GuildLogin = {{pid}}});
    };
    EXPECT_EQ(login(Ilveth), "");
    EXPECT_EQ(login(77), "") << "there is no such member";
    EXPECT_EQ(login(Brakka), "login:1:Brakka");

    Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_COMMENTS,
                          .GuildComment = {{.CommentId = 5, .Name = "Brakka", .Comment = " "},
                                           {.CommentId = 6, .Name = "Brakka", .Comment = "Hail"}}});
    ASSERT_EQ(guild.GetComments().size(), 1u) << "blank comments should be left out";
    EXPECT_EQ(guild.GetComments()[0].Index, 1u); // the blank one counts as 0
}

TEST_F(CommunityPackets, LeavingMembersAreRemoved)
{
    JoinGuild();
    const auto remove = [this](uint32_t pid) {
        return Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_REMOVE, .GuildRemove = {{pid}}});
    };
    RecordOn(model.EventRefreshTargetBoardByName, "board");
    EXPECT_EQ(remove(Brakka), "remove:1:Brakka board:Brakka");
    EXPECT_EQ(guild.GetGuildMemberData().size(), 1u);
    EXPECT_EQ(guild.GetGuildId(), OwnGuild);
    Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LIST,
                          .GuildList = {{.PID = 3, .Name = "Tamsin"}, {.PID = 4, .Name = "Sorrel"}}});
    Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_NAME, .GuildName = {{OtherGuild, "Wolves"}}});
    Receive(PacketGCLandList{{{.Id = 1, .GuildId = OtherGuild}}});
    EXPECT_EQ(remove(Ilveth), "remove:1:Tamsin remove:1:Sorrel") << "the player leaves the guild";
    EXPECT_THAT(messenger.GetGuildList(), IsEmpty());
    EXPECT_EQ(guild.GetEnemyGuildName(OtherGuild), "Wolves") << "names of other guilds should stay";
    EXPECT_EQ(guild.GetLands().size(), 1u);
    EXPECT_EQ(guild.GetGuildId(), 0u);
    EXPECT_THAT(guild.GetGuildMemberData(), IsEmpty());
    EXPECT_EQ(game.GetAccountCharacterSlotData(1, ACCOUNT_CHARACTER_SLOT_GUILD_ID), 0u);
    EXPECT_EQ(game.GetAccountCharacterSlotData(0, ACCOUNT_CHARACTER_SLOT_GUILD_ID), OwnGuild)
        << "another character should keep its guild";
}

TEST_F(CommunityPackets, GuildWarsChangeEnemies)
{
    RecordOn(model.EventGuildWarStart, "war");
    RecordOn(model.EventGuildWarEnd, "peace");
    const auto war = [this](EnumGuildWarState state) {
        return Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR,
                                     .GuildWar = {{.GuildSelf = OwnGuild, .GuildOpp = OtherGuild, .WarState = state}}});
    };
    EXPECT_EQ(war(GUILD_WAR_WAIT_START), "");
    EXPECT_EQ(war(GUILD_WAR_CANCEL), "");
    EXPECT_EQ(war(GUILD_WAR_ON_WAR), "war:12:7");
    EXPECT_EQ(war(GUILD_WAR_ON_WAR), "war:12:7");
    EXPECT_THAT(guild.GetEnemyGuildIds(), UnorderedElementsAre(OtherGuild)) << "the repeated packet changes nothing";
    EXPECT_EQ(war(GUILD_WAR_END), "peace:12:7");
    EXPECT_THAT(guild.GetEnemyGuildIds(), IsEmpty());
}

TEST_F(CommunityPackets, WarsOfOtherGuildsAreKnown)
{
    EXPECT_EQ(Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_LIST, .GuildWarList = {{7, 3}}}),
              "InsertGVGKey(7,3) ChangeGVG(7,3)");
    EXPECT_EQ(Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_END_LIST, .GuildWarEndList = {{7, 3}}}),
              "RemoveGVGKey(7,3) ChangeGVG(7,3)");
    EXPECT_EQ(GameGuild::GetGVGKey(7, 3), 3007u); // 1000 * the lower ID + the higher one
    EXPECT_EQ(GameGuild::GetGVGKey(3, 7), 3007u);
}

TEST_F(CommunityPackets, LandListShowsOwners)
{
    const PacketGCLandList lands{
        {{.Id = 1, .X = -100, .Y = 200, .Width = 50, .Height = 50, .GuildId = OwnGuild}, {.Id = 2, .GuildId = 13}}};
    Receive(lands); // before the player's character appears, whose guild isn't known yet
    EXPECT_EQ(guild.GetLands().size(), 2u);
    EXPECT_THAT(guild.GetMyLands(), IsEmpty());
    FakeEntity hero{7};
    hero.AnswerGetGuildID = OwnGuild;
    world.Add(hero);
    player.SetMainCharacterIndex(7);
    Receive(lands);
    EXPECT_EQ(guild.GetMyLands().size(), 1u);

    const struct // positions in the scene, whose x runs against that of the lands
    {
        int32_t x, y;
        bool isInside;
    } rows[] = {{50, 200, true},   {100, 250, true}, {49, 200, false},
                {101, 200, false}, {50, 199, false}, {50, 251, false}};
    for (const auto& row : rows)
        EXPECT_EQ(guild.GetGuildAreaId(row.x, row.y), row.isInside ? OwnGuild : UINT32_MAX) << row.x << " " << row.y;
    map.Name = "map_desert"; // not a map with guild lands
    EXPECT_EQ(guild.GetGuildAreaId(50, 200), UINT32_MAX);
    EXPECT_EQ(guild.GetGuildArea(50, 200)->Id, 1u); // doesn't check the map
}

TEST_F(CommunityPackets, FriendPacketsUpdateMessenger)
{
    const auto online = MESSENGER_CONNECTED_STATE_ONLINE, mobile = MESSENGER_CONNECTED_STATE_MOBILE;
    EXPECT_EQ(Receive(PacketGCMessenger{.Subheader = MESSENGER_SUBHEADER_GC_LIST,
                                        .List = {{online, "Brakka"}, {mobile, "Sorrel"}}}),
              "login:0:Brakka logout:0:Sorrel");
    // The state of a player who isn't a friend yet is remembered.
    EXPECT_EQ(Receive(PacketGCMessenger{.Subheader = MESSENGER_SUBHEADER_GC_LOGIN, .CharacterName = "Tamsin"}),
              "login:0:Tamsin");
    messenger.AddFriend("Tamsin");
    EXPECT_EQ(messenger.GetFriendList().at("Tamsin"), EnumMessengerMemberState::Online);
    messenger.RemoveGuildMember("Tamsin");
    EXPECT_EQ(TakeEvents(), "");
    messenger.RemoveFriend("Tamsin");
    EXPECT_EQ(TakeEvents(), "remove:0:Tamsin");
    messenger.AddFriend("Aldous the Venerable");
    TakeEvents();
    messenger.RemoveFriend(messenger.GetFriendList().begin()->first); // a reference to the name that is erased
    EXPECT_EQ(TakeEvents(), "remove:0:Aldous the Venerable");
}

TEST_F(CommunityPackets, PartyPacketsUpdateMembers)
{
    RecordOn(model.EventPartyInvite, "invite");
    RecordOn(model.EventPartyAddMember, "joins");
    RecordOn(model.EventPartyUpdateMemberInfo, "update");
    RecordOn(model.EventRefreshTargetBoardByVID, "board");
    RecordOn(model.EventPartyLinkMember, "link");
    RecordOn(model.EventPartyUnlinkMember, "unlink");
    RecordOn(model.EventPartyUnlinkAllMember, "unlink-all");
    constexpr uint32_t OwnVid = 7, HiddenVid = 8, BrakkaVid = 9;
    FakeEntity brakka{BrakkaVid, "Brakka"};
    world.Add(brakka);
    player.SetMainCharacterIndex(OwnVid);
    const PacketGCPartyUpdate update{
        .PID = Brakka, .State = PARTY_ROLE_LEADER, .HpPercent = 80, .Affects = {0, 0, 0, 0, 0, 0, -5}};

    EXPECT_EQ(Receive(PacketGCPartyInvite{BrakkaVid}), "invite:9:Brakka");
    EXPECT_EQ(Receive(PacketGCPartyInvite{HiddenVid}), "");
    EXPECT_EQ(Receive(update), "") << "Brakka isn't in the party yet";
    EXPECT_EQ(Receive(PacketGCPartyAdd{Brakka, "Brakka"}), "joins:2:Brakka");
    EXPECT_THAT(Receive(PacketGCPartyLink{Brakka, BrakkaVid}), testing::EndsWith("link:2:9"));
    EXPECT_EQ(Receive(update), "update:2 board:9");
    EXPECT_EQ(Receive(update), "update:2") << "the role hasn't changed again";
    EXPECT_EQ(player.GetPartyMember(Brakka)->Affects[6], -5);
    EXPECT_EQ(Receive(PacketGCPartyUnlink{{Brakka, BrakkaVid}}), "unlink:9");
    EXPECT_EQ(player.GetPartyMember(Brakka)->VID, 0u);
    EXPECT_EQ(Receive(PacketGCPartyUnlink{{Brakka, OwnVid}}), "unlink-all");
}
