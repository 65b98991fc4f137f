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

namespace
{
struct CommunityPackets : SessionTest
{
    CommunityPackets()
    {
        GameGuild::Create(guild);
        GameMessenger::Create(messenger);
        player.SetName("Ilveth");
        RecordOn(model.EventMessengerAdd, "add");
        RecordOn(model.EventMessengerRemove, "remove");
        RecordOn(model.EventMessengerLogin, "login");
        RecordOn(model.EventMessengerLogout, "logout");
        game.SetPhase(Phase_Game);
    }
    void JoinGuild()
    {
        PacketGCLoginSuccess characters;
        characters.SimplePlayerInformation[1].Name = "Ilveth";
        characters.GuildIds.fill(12);
        game.SetPhase(Phase_Select);
        Receive(characters);
        game.SetPhase(Phase_Game);
        Receive(
            PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_INFO,
                          .GuildInfo = {{.GuildID = 12, .MasterPID = 2, .Exp = 1000, .Level = 1, .Name = "Ravens"}}});
        Receive(
            PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GRADE, .GuildGrade = {{3, "Scout", GUILD_AUTH_ADD_MEMBER}}});
        EXPECT_EQ(Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LIST,
                                        .GuildList = {{.PID = 1, .Grade = 3, .Level = 30, .Name = "Ilveth"},
                                                      {.PID = 2, .Level = 51, .Name = "Brakka"}}}),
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
    EXPECT_EQ(guild.GetGuildNextExperience(), 5000u);
    Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_CHANGE_EXP, .GuildChangeExp = {{20, 1000}}});
    EXPECT_EQ(guild.GetGuildCurrentExperience() + guild.GetGuildNextExperience() + GameGuild::GetLastExp(255), 0u);

    EXPECT_EQ(Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LIST, .GuildList = {{.PID = 2, .Level = 52}}}), "");
    EXPECT_EQ(guild.GetMemberDataByName("Brakka")->Level, 52);

    const auto login = [](uint32_t who) {
        return PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LOGIN, .GuildLogin = {{who}}};
    };
    EXPECT_EQ(Receive(login(1)) + Receive(login(77)), "");
    EXPECT_EQ(Receive(login(2)), "login:1:Brakka");

    Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_COMMENTS,
                          .GuildComment = {{5, "Brakka", " "}, {6, "Brakka", "Hail"}}});
    ASSERT_EQ(guild.GetComments().size(), 1u);
    EXPECT_EQ(guild.GetComments()[0].Index, 1u);
}

TEST_F(CommunityPackets, LeavingMembersAreRemoved)
{
    JoinGuild();
    const auto remove = [](uint32_t who) {
        return PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_REMOVE, .GuildRemove = {{who}}};
    };
    RecordOn(model.EventRefreshTargetBoardByName, "board");
    EXPECT_EQ(Receive(remove(2)), "remove:1:Brakka board:Brakka");
    EXPECT_EQ(guild.GetGuildMemberData().size(), 1u);
    EXPECT_EQ(guild.GetGuildId(), 12u);
    Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_LIST,
                          .GuildList = {{.PID = 3, .Name = "Tamsin"}, {.PID = 4, .Name = "Sorrel"}}});
    Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_NAME, .GuildName = {{7, "Wolves"}}});
    Receive(PacketGCLandList{{{.Id = 1, .GuildId = 7}}});
    EXPECT_EQ(Receive(remove(1)), "remove:1:Tamsin remove:1:Sorrel"); // the player leaves
    EXPECT_THAT(messenger.GetGuildList(), IsEmpty());
    EXPECT_EQ(guild.GetEnemyGuildName(7), "Wolves") << "names of other guilds should stay";
    EXPECT_EQ(guild.GetLands().size(), 1u);
    EXPECT_EQ(guild.GetGuildId(), 0u);
    EXPECT_THAT(guild.GetGuildMemberData(), IsEmpty());
    EXPECT_EQ(game.GetAccountCharacterSlotData(1, ACCOUNT_CHARACTER_SLOT_GUILD_ID), 0u);
    EXPECT_EQ(game.GetAccountCharacterSlotData(0, ACCOUNT_CHARACTER_SLOT_GUILD_ID), 12u)
        << "another character should keep its guild";
}

TEST_F(CommunityPackets, GuildWarsChangeEnemies)
{
    RecordOn(model.EventGuildWarStart, "war");
    RecordOn(model.EventGuildWarEnd, "peace");
    const auto war = [](EnumGuildWarState state) {
        return PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR,
                             .GuildWar = {{.GuildSelf = 12, .GuildOpp = 7, .WarState = state}}};
    };
    EXPECT_EQ(Receive(war(GUILD_WAR_WAIT_START)) + Receive(war(GUILD_WAR_CANCEL)), "");
    Receive(war(GUILD_WAR_ON_WAR));
    EXPECT_EQ(Receive(war(GUILD_WAR_ON_WAR)), "war:12:7");
    EXPECT_THAT(guild.GetEnemyGuildIds(), UnorderedElementsAre(7u));
    EXPECT_EQ(Receive(war(GUILD_WAR_END)), "peace:12:7");
    EXPECT_THAT(guild.GetEnemyGuildIds(), IsEmpty());

    EXPECT_EQ(Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_LIST, .GuildWarList = {{7, 3}}}),
              "InsertGVGKey(7,3) ChangeGVG(7,3)");
    EXPECT_EQ(Receive(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_WAR_END_LIST, .GuildWarEndList = {{7, 3}}}),
              "RemoveGVGKey(7,3) ChangeGVG(7,3)");
    EXPECT_EQ(GameGuild::GetGVGKey(7, 3), 3007u);
    EXPECT_EQ(GameGuild::GetGVGKey(3, 7), 3007u);
}

TEST_F(CommunityPackets, LandListShowsOwners)
{
    const PacketGCLandList lands{
        {{.Id = 1, .X = -100, .Y = 200, .Width = 50, .Height = 50, .GuildId = 12}, {.Id = 2, .GuildId = 13}}};
    Receive(lands); // the player's guild isn't known yet
    EXPECT_EQ(guild.GetLands().size(), 2u);
    EXPECT_THAT(guild.GetMyLands(), IsEmpty());
    FakeEntity hero{7};
    hero.AnswerGetGuildID = 12;
    world.Add(hero);
    player.SetMainCharacterIndex(7);
    Receive(lands);
    EXPECT_EQ(guild.GetMyLands().size(), 1u);

    struct Row
    {
        int32_t x, y;
        bool isInside;
    };
    for (const Row& row : {Row{50, 200, true},
                           {100, 250, true},
                           {49, 200, false},
                           {101, 200, false},
                           {50, 199, false},
                           {50, 251, false}})
        EXPECT_EQ(guild.GetGuildAreaId(row.x, row.y), row.isInside ? 12u : UINT32_MAX) << row.x << " " << row.y;
    map.Name = "map_desert";
    EXPECT_EQ(guild.GetGuildAreaId(50, 200), UINT32_MAX);
    EXPECT_EQ(guild.GetGuildArea(50, 200)->Id, 1u);
}

TEST_F(CommunityPackets, FriendPacketsUpdateMessenger)
{
    const auto online = MESSENGER_CONNECTED_STATE_ONLINE, mobile = MESSENGER_CONNECTED_STATE_MOBILE;
    EXPECT_EQ(Receive(PacketGCMessenger{.Subheader = MESSENGER_SUBHEADER_GC_LIST,
                                        .List = {{online, "Brakka"}, {mobile, "Sorrel"}}}),
              "login:0:Brakka logout:0:Sorrel");
    // Not a friend yet.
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
    FakeEntity brakka{9, "Brakka"};
    world.Add(brakka);
    player.SetMainCharacterIndex(7);
    const PacketGCPartyUpdate leads{
        .PID = 2, .State = PARTY_ROLE_LEADER, .HpPercent = 80, .Affects = {0, 0, 0, 0, 0, 0, -5}};

    EXPECT_EQ(Receive(PacketGCPartyInvite{9}) + Receive(PacketGCPartyInvite{8}), "invite:9:Brakka"); // 8 is not in view
    EXPECT_EQ(Receive(leads), ""); // 2 isn't in the party yet
    EXPECT_EQ(Receive(PacketGCPartyAdd{2, "Brakka"}), "joins:2:Brakka");
    EXPECT_THAT(Receive(PacketGCPartyLink{2, 9}), testing::EndsWith("link:2:9"));
    EXPECT_EQ(Receive(leads), "update:2 board:9");
    EXPECT_EQ(Receive(leads), "update:2");
    EXPECT_EQ(player.GetPartyMember(2)->Affects[6], -5);
    EXPECT_EQ(Receive(PacketGCPartyUnlink{{2, 9}}), "unlink:9");
    EXPECT_EQ(player.GetPartyMember(2)->VID, 0u);
    EXPECT_EQ(Receive(PacketGCPartyUnlink{{2, 7}}), "unlink-all");
}
