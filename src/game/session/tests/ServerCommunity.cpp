#include "OtherPlayer.h"
#include "ServerSessionTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

// Parties, friends and guilds: Arven with Selka, another player, and with companions, whom the server plays.
namespace
{
constexpr uint32_t Ilveth = 501, Brakka = 502; // companions

struct ServerCommunity : ServerSessionTest
{
    ServerCommunity()
    {
        RecordOn(model.EventPartyAddMember, "joined");
        RecordOn(model.EventPartyRemoveMember, "left");
    }
};
}

// ---- party

TEST_F(ServerCommunity, PlayersFormParty)
{
    OtherPlayer selka(server);
    game.SendPartyInvitePacket(Ilveth);
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("joined:501:Ilveth"));
    game.SendPartyInvitePacket(selka.vid);
    EXPECT_EQ(selka.WaitFor<PacketGCPartyInvite>().LeaderPID, hero.VID);
    selka.Send(PacketCGPartyInviteAnswer{hero.VID, true});
    EXPECT_EQ(selka.WaitFor<PacketGCPartyAdd>().Name, "Arven");
    WaitForReplies();
    EXPECT_EQ(player.GetPartyMembers().size(), 3u);
    EXPECT_EQ(player.PartyMemberPIDToVID(selka.pid), selka.vid);
    selka.Send(PacketCGPartyInviteAnswer{hero.VID, true}); // a repeated answer changes nothing

    game.SendPartySetStatePacket(selka.pid, PARTY_ROLE_TANKER, true);
    WaitForReplies();
    EXPECT_EQ(player.GetPartyMember(selka.pid)->State, PARTY_ROLE_TANKER);
    selka.Send(PacketCGPartyRemove{connection->Id()});
    selka.Send(PacketCGPartyRemove{selka.pid});
    EXPECT_EQ(selka.WaitFor<PacketGCPartyRemove>().PID, selka.pid) << "only the leader should be able to remove others";
    EXPECT_THAT(WaitForEvent("left"), testing::EndsWith(fmt::format("left:{}", selka.pid)));
    game.SendPartyInvitePacket(Ilveth);
    EXPECT_EQ(WaitForReplies(), "info:Ilveth belongs to a party already.");
}

TEST_F(ServerCommunity, PlayersJoinOnlyWhenInvited)
{
    OtherPlayer selka(server);
    selka.Send(PacketCGPartyInviteAnswer{hero.VID, true});
    selka.Send(PacketCGGuild::InviteAnswer(guild.GetGuildId(), true));
    selka.Send(PacketCGChat{CHAT_TYPE_TALKING, "/messenger_auth y Arven"});
    selka.Send(PacketCGPartyInvite{Ilveth});
    selka.WaitFor<PacketGCPartyAdd>(); // the server has handled all earlier requests
    EXPECT_EQ(server.GameWorld.parties.Of(connection->Id()), nullptr);
    EXPECT_EQ(server.GameWorld.guilds.Of(selka.pid), nullptr);
    EXPECT_TRUE(connection->CurrentCharacter()->friends.empty());

    game.SendPartyInvitePacket(Brakka);
    WaitForReplies();
    game.SendPartyRemovePacket(Ilveth);
    EXPECT_EQ(WaitForReplies(), "info:Only the leader can do this.");
    EXPECT_TRUE(server.GameWorld.parties.Of(Ilveth)) << "Ilveth should stay in the other party";
}

// ---- friends

TEST_F(ServerCommunity, PlayersBecomeFriends)
{
    game.SendMessengerAddByNamePacket("Ilveth");
    game.SendMessengerAddByNamePacket("Nobody");
    EXPECT_EQ(WaitForReplies(), "info:No such player is in the game.");
    EXPECT_TRUE(messenger.IsFriendByName("Ilveth"));

    std::optional<OtherPlayer> selka(server);
    game.SendMessengerAddByVIDPacket(selka->vid);
    WaitForReplies();
    selka->Send(PacketCGChat{CHAT_TYPE_TALKING, "/messenger_auth y Arven"});
    selka->WaitFor<PacketGCMessenger>();
    WaitForReplies();
    EXPECT_EQ(messenger.GetFriendList().at("Selka"), EnumMessengerMemberState::Online);
    selka->Disconnect();
    EXPECT_TRUE(
        FramesUntil([&] { return messenger.GetFriendList().at("Selka") == EnumMessengerMemberState::Offline; }));
}

// ---- guild

TEST_F(ServerCommunity, GuildMembersShareBoardAndWars)
{
    EXPECT_EQ(guild.GetGuildName(), "Ravenmoor");
    EXPECT_EQ(guild.GetGuildMasterName(), "Arven");
    EXPECT_EQ(messenger.GetGuildList().at("Ilveth"), EnumMessengerMemberState::Online);
    game.SendGuildBoardAddCommentRequest("The mill is empty.");
    game.SendGuildChangeGradeNamePacket(2, "Warden");
    WaitForReplies();
    EXPECT_EQ(guild.GetComments().size(), 2u);
    EXPECT_EQ(guild.GetGradeName(2), "Warden");
    const uint32_t oldOffer = guild.GetMemberDataByName("Arven")->Offer;
    connection->SetPoint(POINT_EXP, 500);
    game.SendGuildOfferPacket(500);
    WaitForReplies();
    EXPECT_EQ(guild.GetMemberDataByName("Arven")->Offer, oldOffer + 500);

    OtherPlayer selka(server);
    game.SendGuildAddMemberPacket(selka.vid);
    WaitForReplies();
    selka.Send(PacketCGGuild::InviteAnswer(guild.GetGuildId(), true));
    selka.Send(PacketCGGuild::RemoveMember(Ilveth));
    selka.Send(PacketCGGuild::AddComment("Hello"));
    EXPECT_TRUE(FramesUntil([&] { return guild.GetComments().size() == 3; }));
    EXPECT_TRUE(guild.IsMemberByName("Selka"));
    EXPECT_EQ(messenger.GetGuildList().at("Selka"), EnumMessengerMemberState::Online);
    EXPECT_TRUE(guild.IsMemberByName("Ilveth")) << "a new member should not be able to remove others";
    EXPECT_EQ(guild.GetGuildCurrentMemberCount(), 3u);

    const uint32_t firstComment = guild.GetComments()[0].CommentId, selkasComment = guild.GetComments()[2].CommentId;
    selka.Send(PacketCGGuild::DeleteComment(selkasComment));
    selka.Send(PacketCGGuild::DeleteComment(firstComment));
    EXPECT_TRUE(FramesUntil([&] { return guild.GetComments().size() == 2; }))
        << "members should delete only their own comments";
    EXPECT_EQ(guild.GetComments()[1].Name, "Ilveth");

    GameRequests::SendCommand("/war Amberfall 0");
    WaitForReplies();
    EXPECT_EQ(guild.GetEnemyGuildIds().size(), 1u);
    game.SendGuildRemoveMemberPacket(selka.pid);
    WaitForReplies();
    EXPECT_EQ(guild.GetGuildCurrentMemberCount(), 2u);
    selka.WaitForMessage("SAY_PUT_OUT}{Arven"); // a text key and its argument, see Token()
}

TEST_F(ServerCommunity, GuildKeepsItsMaster)
{
    constexpr uint8_t MasterGrade = 1, CaptainGrade = 2, LastGrade = 15;
    constexpr const char *OneMaster = "info:A guild keeps its master, and has only one.",
                         *UnknownGrade = "info:There is no such rank.";
    const uint32_t master = connection->Id();
    OtherPlayer selka(server);
    server.GameWorld.guilds.AddMember(server.GameWorld, *server.GameWorld.guilds.Of(master),
                                      server.GameWorld.FindByPid(selka.pid), CaptainGrade);
    game.SendGuildChangeGradeAuthorityPacket(CaptainGrade, GUILD_AUTH_REMOVE_MEMBER);
    WaitForReplies();
    selka.Send(PacketCGGuild::RemoveMember(master));
    selka.WaitForMessage("SAY_ONE_MASTER");

    const struct
    {
        uint32_t member;
        uint8_t newGrade;
        std::string reply;
    } rows[] = {{master, CaptainGrade, OneMaster},
                {selka.pid, MasterGrade, OneMaster},
                {selka.pid, 0, UnknownGrade},
                {selka.pid, LastGrade + 1, UnknownGrade},
                {selka.pid, LastGrade, ""}};
    for (const auto& row : rows)
    {
        game.SendGuildChangeMemberGradePacket(row.member, row.newGrade);
        EXPECT_EQ(WaitForReplies(), row.reply) << row.member << " gets grade " << int(row.newGrade);
    }
    game.SendGuildRemoveMemberPacket(master);
    EXPECT_EQ(WaitForReplies(), OneMaster);
    EXPECT_EQ(guild.GetGuildMasterName(), "Arven");
}
