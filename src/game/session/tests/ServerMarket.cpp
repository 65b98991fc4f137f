#include "ServerSessionTest.h"
#include "model/GameOfflineShop.h"

using namespace GameMain;
using namespace GameMain::Testing;

// Offline shops, which sell while their owners are away. Brakka, a companion, sells a stone and a sword.
namespace
{
struct ServerMarket : ServerSessionTest
{
    static constexpr uint32_t Brakka = 502, Stone = 28030, Sword = 20;
    static constexpr uint64_t StonePrice = 1500, SwordPrice = 9'000'000;
    static constexpr uint32_t StoneOffer = 1, SwordOffer = 2;

    void SetUp() override
    {
        ServerSessionTest::SetUp();
        DevServer::OfflineShop shop = server.GameWorld.offlineShops.at(Brakka);
        shop.Items.resize(2);
        server.GameWorld.offlineShops = {{Brakka, shop}};
        server.GameWorld.RefreshViews(); // or the other shops would vanish during the test
        RecordOn(screens.EventErrorMessage, "refused");
    }
    uint32_t ShopVid() const { return server.GameWorld.offlineShops.at(Brakka).Vid(); }
    std::string Buy(uint32_t offer, uint64_t price, uint32_t item)
    {
        game.SendOfflineShopBuyItem(Brakka, offer, price, item, false);
        return WaitForReplies();
    }
    size_t CountSearchResults(const OfflineshopFilterInfo& filter)
    {
        game.SendOfflineFilterRequest(filter);
        WaitForReplies();
        return shops.GetShop().Items.size();
    }
    const GameOfflineShop& shops = GameOfflineShop::Instance();
};
}

TEST_F(ServerMarket, PlayersBuyAtShownPrice)
{
    game.SendOfflineShopClick(ShopVid());
    WaitForReplies();
    EXPECT_EQ(shops.GetShop().Items.size(), 2u);
    EXPECT_THAT(Buy(StoneOffer, StonePrice - 100, Stone), testing::StartsWith("refused"));
    EXPECT_THAT(Buy(SwordOffer, SwordPrice, Sword), testing::StartsWith("refused")) << "the player can't pay that";
    Buy(StoneOffer, StonePrice, Stone);
    EXPECT_EQ(shops.GetShop().Items.size(), 1u);
    EXPECT_EQ(player.GetItemCountById(Stone), 2u); // the player had one already

    connection->SetPoint(POINT_GOLD, int32_t(SwordPrice));
    const std::string shopVanishes = fmt::format("DestroyShop({})", ShopVid());
    EXPECT_THAT(Buy(SwordOffer, SwordPrice, Sword), testing::HasSubstr(shopVanishes)) << "the shop is empty";
}

TEST_F(ServerMarket, SearchFindsFittingOffers)
{
    server.GameWorld.offlineShops.at(Brakka).Items.erase(server.GameWorld.offlineShops.at(Brakka).Items.begin());
    EXPECT_EQ(CountSearchResults({}), 1u); // the sword, Ravenwing
    EXPECT_EQ(CountSearchResults({.Name = "RAVENW", .WearableFlag = WEARABLE_WEAPON}), 1u);
    EXPECT_EQ(CountSearchResults({.Name = "nothing is called so"}), 0u);
    EXPECT_EQ(CountSearchResults({.LevelStart = 90, .LevelEnd = 99}), 0u);
    EXPECT_EQ(CountSearchResults({.WearableFlag = WEARABLE_BODY}), 0u);
    EXPECT_EQ(CountSearchResults({.Attributes = {{{APPLY_CRITICAL_PCT, 1}}}}), 0u);
}

TEST_F(ServerMarket, OwnersTakeUnsoldItemsBack)
{
    constexpr uint32_t RedPotion = 27001;
    game.SendOfflineShopClickOwner();
    WaitForReplies();
    EXPECT_TRUE(shops.IsBuilding());
    // For a day, which is 1440 minutes; the items cost 700 and 800 gold.
    game.SendOfflineShopCreate({.Duration = 1440, .Name = "Arven's"}, {{ItemPos(0), {700}}, {ItemPos(1), {800}}});
    WaitForReplies();
    ASSERT_EQ(shops.GetMyShop().Items.size(), 2u);
    game.SendOfflineShopEditItem(shops.GetMyShop().Items[0].ItemId, {0});
    EXPECT_THAT(WaitForReplies(), testing::StartsWith("refused"));
    EXPECT_EQ(shops.GetMyShop().Items[0].PriceInfo.Gold, 700u) << "nothing is sold for free";
    game.SendOfflineShopRemoveItem(shops.GetMyShop().Items[0].ItemId);
    game.SendOfflineShopSafeboxOpen();
    WaitForReplies();
    ASSERT_EQ(shops.GetSafebox().Items.size(), 1u);
    game.SendOfflineShopTakeItem(shops.GetSafebox().Items[0].Id);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u); // the stack that was in cell 0

    game.SendOfflineShopClickOwner();
    WaitForReplies();
    EXPECT_FALSE(shops.IsBuilding());
    Clock::Skip(24 * 3600); // the shop's time is over
    EXPECT_TRUE(FramesUntil([this] { return shops.IsBuilding(); })) << "the open window should show it";
}
