#include "OtherPlayer.h"
#include "ServerSessionTest.h"
#include "model/GameExchange.h"
#include "server/world/Fights.h"

using namespace GameMain;
using namespace GameMain::Testing;

// Exchanges of items and gold between Arven and Selka, another player.
namespace
{
constexpr uint32_t RedPotion = 27001, Tea = 27201, Sword = 14;

struct ServerExchange : ServerSessionTest
{
    ServerExchange() { RecordOn(model.EventExchangeEnd, "end"); }

    void FillBag(DevServer::GameConnection& owner) const
    {
        for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
            if (!owner.inventory.ItemAt(ItemPos(cell)))
                owner.inventory.ContainerOf(INVENTORY)->Items[cell] = {.Vnum = 27799, .Count = 200}; // fish bones
    }
    const GameExchange& exchange = GameExchange::Instance();
};

// The offer changes between the two acceptances.
struct ChangedExchange : ServerExchange
{
    void SetUp() override
    {
        ServerExchange::SetUp();
        selka.emplace(server);
    }
    void Start()
    {
        game.SendExchangeStartPacket(selka->vid);
        selka->WaitFor<PacketGCExchange>();
    }
    void LetSelkaOfferGold(uint32_t gold)
    {
        selka->Send(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_ELK_ADD, ._arg1 = gold});
        EXPECT_TRUE(FramesUntil([&] { return exchange.Target.Gold == gold; }));
    }
    void Accept()
    {
        game.SendExchangeAcceptPacket();
        WaitForReplies();
    }
    void LetSelkaAccept()
    {
        selka->Send(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_ACCEPT});
        EXPECT_TRUE(FramesUntil([&] { return !exchange.IsTrading() || exchange.Target.Accept; }));
    }
    std::optional<OtherPlayer> selka;
};
}

TEST_F(ServerExchange, PlayersAreToldWhyExchangeEnds)
{
    std::optional<OtherPlayer> selka(server);
    DevServer::GameConnection* other = selka->connection;
    const struct
    {
        std::function<void()> end;
        std::string message;
    } rows[] = {
        {[&] { selka->Send(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_CANCEL}); },
         "Selka has ended the trade."},
        {[&] { other->Body().SetPosition(other->Body().Destination() + glm::vec2(300, 0)); },
         "The trade is over: Selka is out of sight."},
        {[&] { DevServer::Fights::ApplyDamage(server.GameWorld, other->Body(), 1'000'000, DAMAGE_NORMAL, nullptr); },
         "The trade is over: Selka has died."},
        {[&] { selka.reset(); }, "Selka has ended the trade."}};
    for (const auto& row : rows)
    {
        other->Body().SetPosition(connection->Body().Destination());
        server.GameWorld.RefreshViews();
        game.SendExchangeStartPacket(selka->vid);
        WaitForReplies();
        ASSERT_TRUE(exchange.IsTrading()) << row.message;
        row.end();
        EXPECT_THAT(WaitForEvent("end"), testing::HasSubstr("info:" + row.message));
        // The message comes before the end.
        EXPECT_TRUE(FramesUntil([&] { return !exchange.IsTrading(); })) << row.message;
    }
}

TEST_F(ServerExchange, CompanionGivesItemForGold)
{
    constexpr uint32_t Ilveth = 501; // VID of the companion who offers tea
    game.SendExchangeStartPacket(Ilveth);
    game.SendExchangeGoldAddPacket(1'000'000); // more than the player has
    game.SendExchangeGoldAddPacket(50);
    WaitForReplies();
    EXPECT_TRUE(exchange.IsTrading());
    EXPECT_EQ(exchange.Target.Items[0].ItemId, Tea);
    EXPECT_EQ(exchange.Self.Gold, 50u);
    game.SendExchangeAcceptPacket();
    EXPECT_THAT(WaitForReplies(), testing::EndsWith("end"));
    EXPECT_EQ(player.GetItemCountById(Tea), 1u);
    EXPECT_EQ(player.GetGoldAmount(), 249'950);
}

TEST_F(ServerExchange, PlayersExchangeItems)
{
    OtherPlayer selka(server);
    selka.Send(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_START, ._arg1 = hero.VID});
    EXPECT_TRUE(FramesUntil([&] { return exchange.IsTrading(); }));
    selka.Send(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_ITEM_ADD, ._arg2 = 4, ._pos = ItemPos(0)});
    EXPECT_TRUE(FramesUntil([&] { return exchange.Target.Items[4].ItemId == RedPotion; }));
    game.SendExchangeItemAddPacket(ItemPos(1), 0);
    game.SendExchangeAcceptPacket();
    WaitForReplies();
    EXPECT_TRUE(exchange.Self.Accept);
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u);
    selka.Send(PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_ACCEPT});
    EXPECT_TRUE(FramesUntil([&] { return !exchange.IsTrading(); }));
    EXPECT_EQ(player.GetItemCountById(RedPotion), 100u);
    EXPECT_EQ(player.GetItemIndex(1), 0u);
}

TEST_F(ChangedExchange, ChangedOfferMustBeAcceptedAgain)
{
    Start();
    LetSelkaOfferGold(1000);
    Accept();
    EXPECT_TRUE(exchange.Self.Accept);
    LetSelkaOfferGold(1);
    WaitForReplies();
    EXPECT_FALSE(exchange.Self.Accept);
    LetSelkaAccept();
    EXPECT_TRUE(exchange.IsTrading());
}

TEST_F(ChangedExchange, SpentGoldIsNeitherPaidNorCreated)
{
    Start();
    LetSelkaOfferGold(1000);
    LetSelkaAccept();
    selka->connection->SetPoint(POINT_GOLD, 0);
    game.SendExchangeAcceptPacket();
    EXPECT_EQ(WaitForReplies(), "info:Selka no longer has that much gold. end");
    EXPECT_EQ(connection->Point(POINT_GOLD), 250'000);
    EXPECT_EQ(selka->connection->Point(POINT_GOLD), 0);
}

TEST_F(ChangedExchange, ChangedStackEndsExchange)
{
    Start();
    game.SendExchangeItemAddPacket(ItemPos(0), 0);
    game.SendItemMovePacket(0, 100, 49); // all but one of the offered items
    Accept();
    LetSelkaAccept();
    EXPECT_EQ(WaitForEvent("end"), "info:Arven no longer has what was offered. end");
}

TEST_F(ChangedExchange, FullBagEndsExchange)
{
    constexpr int32_t SwordCell = 2;
    Start();
    game.SendExchangeItemAddPacket(ItemPos(SwordCell), 0);
    FillBag(*selka->connection);
    Accept();
    LetSelkaAccept();
    EXPECT_EQ(WaitForEvent("end"), "info:There is no room in the bag of Selka. end");
    EXPECT_EQ(player.GetItemIndex(SwordCell), Sword);
    EXPECT_TRUE(server.GameWorld.ground.empty());
}
