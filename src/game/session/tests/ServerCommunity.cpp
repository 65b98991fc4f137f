#include "ServerSessionTest.h"
#include "model/GameExchange.h"
#include "server/Fights.h"
#include "testing/TestClient.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Ilveth = 501, Red = 27001, Tea = 27201;

// Selka, another player. Tests see only the packets that she receives.
struct SecondPlayer : DevServer::Testing::TestClient
{
    explicit SecondPlayer(DevServer::Server& server) : TestClient("Selka")
    {
        constexpr std::array<uint32_t, 4> SecurityKey{1, 2, 3, 4};
        DevServer::Account& account = *server.Data.FindAccount("newcomer");
        if (!account.characters[1].info.Id)
            std::swap(account.characters[1], server.Data.accounts.front().characters[1]);
        Connect("127.0.0.1", server.GamePort());
        EXPECT_TRUE(Reaches(PHASE_LOGIN));
        Send(PacketCGLogin2{account.name, server.Data.GrantKey(account, SecurityKey), SecurityKey, ""});
        EXPECT_TRUE(Reaches(PHASE_SELECT));
        Send(PacketCGPlayerSelect{1});
        EXPECT_TRUE(Reaches(PHASE_LOADING));
        Send(PacketCGEnterGame{});
        EXPECT_TRUE(Reaches(PHASE_GAME));
        vid = account.characters[1].Vid();
        pid = account.characters[1].info.Id;
    }
    bool WaitForEvent(std::string_view line) // skips other messages
    {
        for (int i = 0; i < 20; ++i)
            if (WaitFor<PacketGCChat>().Message.find(line) != std::string::npos) return true;
        return false;
    }
    uint32_t vid, pid;
};

struct PlayedPeople : ServerSessionTest
{
    PlayedPeople()
    {
        RecordOn(model.EventPartyAddMember, "party");
        RecordOn(model.EventPartyRemoveMember, "left");
        RecordOn(model.EventExchangeEnd, "end");
    }
};
}

TEST_F(PlayedPeople, PlayersFormParty)
{
    SecondPlayer selka(server);
    game.SendPartyInvitePacket(Ilveth);
    EXPECT_THAT(WaitForReplies(), testing::HasSubstr("party:501:Ilveth"));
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

TEST_F(PlayedPeople, PlayersJoinOnlyWhenInvited)
{
    SecondPlayer selka(server);
    selka.Send(PacketCGPartyInviteAnswer{hero.VID, true});
    selka.Send(PacketCGGuild::InviteAnswer(guild.GetGuildId(), true));
    selka.Send(PacketCGChat{CHAT_TYPE_TALKING, "/messenger_auth y Arven"});
    selka.Send(PacketCGPartyInvite{Ilveth});
    selka.WaitFor<PacketGCPartyAdd>(); // the server has handled all earlier requests
    EXPECT_EQ(server.Data.PartyOf(connection->Id()), nullptr);
    EXPECT_EQ(server.Data.GuildOf(selka.pid), nullptr);
    EXPECT_TRUE(connection->Playing()->friends.empty());

    constexpr uint32_t Brakka = 502;
    game.SendPartyInvitePacket(Brakka);
    WaitForReplies();
    game.SendPartyRemovePacket(Ilveth);
    EXPECT_EQ(WaitForReplies(), "info:Only the leader can do this.");
    EXPECT_TRUE(server.Data.PartyOf(Ilveth)) << "Ilveth should stay in the other party";
}

TEST_F(PlayedPeople, PlayersBecomeFriends)
{
    game.SendMessengerAddByNamePacket("Ilveth");
    game.SendMessengerAddByNamePacket("Nobody");
    EXPECT_EQ(WaitForReplies(), "info:No such player is in the game.");
    EXPECT_TRUE(messenger.IsFriendByName("Ilveth"));
    std::optional<SecondPlayer> selka(server);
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

TEST_F(PlayedPeople, GuildMembersShareBoardAndWars)
{
    EXPECT_EQ(guild.GetGuildName(), "Ravenmoor");
    EXPECT_EQ(guild.GetGuildMasterName(), "Arven");
    EXPECT_EQ(messenger.GetGuildList().at("Ilveth"), EnumMessengerMemberState::Online);
    game.SendGuildBoardAddCommentRequest("The mill is empty.");
    game.SendGuildChangeGradeNamePacket(2, "Warden");
    WaitForReplies();
    EXPECT_EQ(guild.GetComments().size(), 2u);
    EXPECT_EQ(guild.GetGradeName(2), "Warden");

    SecondPlayer selka(server);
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
    const auto erase = [&](size_t comment) {
        selka.Send(PacketCGGuild::DeleteComment(guild.GetComments()[comment].CommentId));
    };
    erase(2);
    erase(0);
    EXPECT_TRUE(FramesUntil([&] { return guild.GetComments().size() == 2; }))
        << "members should delete only their own comments";
    EXPECT_EQ(guild.GetComments()[1].Name, "Ilveth");
    game.SendChatPacket("/war Amberfall 0", CHAT_TYPE_TALKING);
    WaitForReplies();
    EXPECT_EQ(guild.GetEnemyGuildIds().size(), 1u);
    game.SendGuildRemoveMemberPacket(selka.pid);
    WaitForReplies();
    EXPECT_EQ(guild.GetGuildCurrentMemberCount(), 2u);
    EXPECT_TRUE(selka.WaitForEvent("SAY_PUT_OUT}{Arven"));
}

TEST_F(PlayedPeople, GuildKeepsItsMaster)
{
    constexpr uint8_t Captain = 2;
    constexpr const char* OneMaster = "info:A guild keeps its master, and has only one.";
    SecondPlayer selka(server);
    server.Data.AddToGuild(*server.Data.GuildOf(connection->Id()), server.Data.Find(&DevServer::Person::pid, selka.pid),
                           Captain);
    game.SendGuildChangeGradeAuthorityPacket(Captain, GUILD_AUTH_REMOVE_MEMBER);
    WaitForReplies();
    const uint32_t master = connection->Id();
    selka.Send(PacketCGGuild::RemoveMember(master));
    EXPECT_TRUE(selka.WaitForEvent("SAY_ONE_MASTER"));
    const std::tuple<uint32_t, uint8_t, std::string> rows[] = {{master, Captain, OneMaster},
                                                               {selka.pid, 1, OneMaster},
                                                               {selka.pid, 0, "info:There is no such rank."},
                                                               {selka.pid, 16, "info:There is no such rank."},
                                                               {selka.pid, 15, ""}};
    for (const auto& [who, grade, answer] : rows)
    {
        game.SendGuildChangeMemberGradePacket(who, grade);
        EXPECT_EQ(WaitForReplies(), answer) << who << " " << int32_t(grade);
    }
    game.SendGuildRemoveMemberPacket(master);
    EXPECT_EQ(WaitForReplies(), OneMaster);
    EXPECT_EQ(guild.GetGuildMasterName(), "Arven");
}

TEST_F(PlayedPeople, PlayersAreToldWhyTradeEnds)
{
    std::optional<SecondPlayer> selka(server);
    DevServer::GameConnection* other = server.Data.FindPlayer("Selka");
    const std::pair<std::function<void()>, std::string> rows[] = {
        {[&] { selka->Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_CANCEL}); }, "Selka has ended the trade."},
        {[&] { other->Body().Stand(other->Body().Goal() + glm::vec2(300, 0)); },
         "The trade is over: Selka is out of sight."},
        {[&] { DevServer::Fights::Hurt(server.Data, other->Body(), 1'000'000, DAMAGE_NORMAL, nullptr); },
         "The trade is over: Selka has died."},
        {[&] { selka.reset(); }, "Selka has ended the trade."}};
    for (const auto& [happens, told] : rows)
    {
        other->Body().Stand(connection->Body().Goal());
        server.Data.RefreshViews();
        game.SendExchangeStartPacket(selka->vid);
        WaitForReplies();
        ASSERT_TRUE(GameExchange::Instance().IsTrading()) << told;
        happens();
        EXPECT_THAT(WaitForEvent("end"), testing::HasSubstr("info:" + told));
        // The message comes before the end.
        EXPECT_TRUE(FramesUntil([] { return !GameExchange::Instance().IsTrading(); })) << told;
    }
}

TEST_F(PlayedPeople, PlayersExchangeItemsAndGold)
{
    const GameExchange& exchange = GameExchange::Instance();
    game.SendExchangeStartPacket(Ilveth);
    game.SendExchangeGoldAddPacket(1'000'000);
    game.SendExchangeGoldAddPacket(50);
    WaitForReplies();
    EXPECT_TRUE(exchange.IsTrading());
    EXPECT_EQ(exchange.Target.Items[0].ItemId, Tea);
    EXPECT_EQ(exchange.Self.Gold, 50u);
    game.SendExchangeAcceptPacket();
    EXPECT_THAT(WaitForReplies(), testing::EndsWith("end"));
    EXPECT_EQ(player.GetItemCountById(Tea), 1u);
    EXPECT_EQ(player.GetGoldAmount(), 249'950);

    SecondPlayer selka(server);
    selka.Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_START, hero.VID});
    EXPECT_TRUE(FramesUntil([&] { return exchange.IsTrading(); }));
    selka.Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ITEM_ADD, 0, 4, ItemPos(0)});
    EXPECT_TRUE(FramesUntil([&] { return exchange.Target.Items[4].ItemId == Red; }));
    game.SendExchangeItemAddPacket(ItemPos(1), 0);
    game.SendExchangeAcceptPacket();
    WaitForReplies();
    EXPECT_TRUE(exchange.Self.Accept);
    EXPECT_EQ(player.GetItemCountById(Red), 50u);
    selka.Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ACCEPT});
    EXPECT_TRUE(FramesUntil([&] { return !exchange.IsTrading(); }));
    EXPECT_EQ(player.GetItemCountById(Red), 100u);
    EXPECT_EQ(player.GetItemIndex(1), 0u);
}

TEST_F(PlayedPeople, ExchangeCannotBeCheated)
{
    const GameExchange& exchange = GameExchange::Instance();
    SecondPlayer selka(server);
    DevServer::GameConnection& other = *server.Data.FindPlayer("Selka");
    const auto start = [&](uint32_t gold) {
        game.SendExchangeStartPacket(selka.vid);
        selka.WaitFor<PacketGCExchange>();
        selka.Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ELK_ADD, gold});
        EXPECT_TRUE(FramesUntil([&] { return exchange.Target.Gold == gold; }));
    };
    const auto accept = [&] {
        selka.Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ACCEPT});
        EXPECT_TRUE(FramesUntil([&] { return !exchange.IsTrading() || exchange.Target.Accept; }));
    };
    const auto gold = [&] { return std::pair(connection->Point(POINT_GOLD), other.Point(POINT_GOLD)); };

    // A changed offer must be accepted again.
    start(1000);
    game.SendExchangeAcceptPacket();
    WaitForReplies();
    EXPECT_TRUE(exchange.Self.Accept);
    selka.Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ELK_ADD, 1});
    EXPECT_TRUE(FramesUntil([&] { return exchange.Target.Gold == 1; }));
    WaitForReplies();
    EXPECT_FALSE(exchange.Self.Accept);
    accept();
    EXPECT_TRUE(exchange.IsTrading());

    // Gold that has been spent in the meantime is neither paid nor created.
    other.SetPoint(POINT_GOLD, 0);
    game.SendExchangeAcceptPacket();
    EXPECT_EQ(WaitForReplies(), "info:Selka no longer has as much gold. end");
    EXPECT_EQ(gold(), std::pair(250'000, 0));

    // An offered stack has changed in the meantime; then the other player's bag is full.
    start(0);
    game.SendExchangeItemAddPacket(ItemPos(0), 0);
    game.SendItemMovePacket(0, 100, 49);
    game.SendExchangeAcceptPacket();
    WaitForReplies();
    accept();
    EXPECT_EQ(WaitForEvent("end"), "info:Arven no longer has what was offered. end");
    start(0);
    game.SendExchangeItemAddPacket(ItemPos(2), 0);
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
        if (!other.ItemAt(ItemPos(cell))) other.ContainerOf(INVENTORY)->Items[cell] = {.Vnum = 27799, .Count = 200};
    game.SendExchangeAcceptPacket();
    WaitForReplies();
    accept();
    EXPECT_EQ(WaitForEvent("end"), "info:There is no room in the bag of Selka. end");
    EXPECT_EQ(player.GetItemIndex(2), 14u);
    EXPECT_TRUE(server.Data.ground.empty());
}
