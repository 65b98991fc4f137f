#include "ServerSessionTest.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"

using namespace GameMain;
using namespace GameMain::Testing;

// Shops of NPCs, and the storage. NPC 9001 is the smith, 9005 keeps the storage.
namespace
{
constexpr uint32_t RedPotion = 27001;

using ServerShops = ServerSessionTest;
}

TEST_F(ServerShops, ShopBuysAndSells)
{
    constexpr uint16_t PotionOffer = 2, WingsOffer = 3, FreeOfferCell = 30, OfferOnSecondTab = 40;
    const uint32_t smith = NpcVid(9001);
    RecordOn(model.EventShopStart, "shop");
    RecordOn(model.EventShopError, "error");
    game.SendOnClickPacket(smith);
    EXPECT_EQ(WaitForReplies(), fmt::format("shop:{}", smith));
    const GameShop& shop = GameShop::Instance();
    EXPECT_EQ(shop.GetTabCount(), 2);
    EXPECT_EQ(shop.GetItemPrice(PotionOffer), 200u) << "ten potions at the price of the table";

    game.SendShopBuyPacket(PotionOffer);
    WaitForReplies();
    EXPECT_EQ(player.GetGoldAmount(), 249'800);
    EXPECT_EQ(player.GetItemCountById(RedPotion), 60u);
    game.SendShopSellPacket(0, 15, INVENTORY);
    WaitForReplies();
    EXPECT_EQ(player.GetGoldAmount(), 249'860); // the shop pays 4 for each
    EXPECT_EQ(player.GetItemCountById(RedPotion), 45u);

    const std::pair<uint16_t, const char*> refusals[] = {{WingsOffer, "error:NOT_ENOUGH_MONEY"},
                                                         {OfferOnSecondTab, "error:NOT_ENOUGH_MONEY_EX"},
                                                         {FreeOfferCell, "error:INVALID_POS"}};
    for (const auto& [offer, error] : refusals)
    {
        game.SendShopBuyPacket(offer);
        EXPECT_EQ(WaitForReplies(), error);
    }
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell) // fills the bag
        if (!connection->inventory.ItemAt(ItemPos(cell)))
            connection->inventory.ContainerOf(INVENTORY)->Items[cell] = {.Vnum = 27799, .Count = 200};
    game.SendShopBuyPacket(0);
    EXPECT_EQ(WaitForReplies(), "error:INVENTORY_FULL");
    EXPECT_EQ(player.GetGoldAmount(), 249'860);
}

TEST_F(ServerShops, StorageNeedsPassword)
{
    RecordOn(model.EventSafeBoxOpen, "storage");
    RecordOn(model.EventSafeBoxError, "wrong password");
    RecordOn(model.EventMallOpen, "mall");
    RecordOn(model.EventServerCommand, "command");
    game.SendOnClickPacket(NpcVid(9005));
    EXPECT_EQ(WaitForReplies(), "command:ShowMeSafeboxPassword info:The password of your storage is 000000.");
    game.SendSafeboxCheckInPacket(INVENTORY, 0, 7); // ignored: the storage isn't open
    GameRequests::SendCommand("/safebox_password 123");
    EXPECT_EQ(WaitForReplies(), "wrong password");
    GameRequests::SendCommand("/safebox_password 000000");
    EXPECT_EQ(WaitForReplies(), "storage:18"); // rows
    GameRequests::SendCommand("/mall_password 000000");
    EXPECT_EQ(WaitForReplies(), "mall:36"); // cells
    game.SendMallCheckoutPacket(0, 100);
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(100), 70024u); // a marble, from the mall
    EXPECT_EQ(GameSafeBox::Instance().GetMallItemData(0), nullptr);
}

TEST_F(ServerShops, StorageKeepsItems)
{
    constexpr int32_t BagCell = 0, FirstCell = 7, SecondCell = 8; // the bag's cell has 50 potions
    const GameSafeBox& storage = GameSafeBox::Instance();
    game.SendOnClickPacket(NpcVid(9005));
    GameRequests::SendCommand("/safebox_password 000000");
    WaitForReplies();
    EXPECT_EQ(storage.GetMoney(), 12'000);
    game.SendSafeboxCheckInPacket(INVENTORY, BagCell, FirstCell);
    game.SendSafeboxItemMovePacket(FirstCell, SecondCell, 20);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(BagCell), 0u);
    EXPECT_EQ(storage.GetItemData(SecondCell)->Count, 20);
    game.SendSafeboxCheckoutPacket(BagCell, FirstCell);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(BagCell), 30u);
}

// An older version stored eggs while their pets were awake.
TEST_F(ServerShops, EggFromStorageCallsPet)
{
    constexpr int32_t StorageCell = 9, BagCell = 50;
    constexpr uint32_t Egg = 55001, IsAwake = 1;
    game.SendOnClickPacket(NpcVid(9005));
    GameRequests::SendCommand("/safebox_password 000000");
    WaitForReplies();
    connection->inventory.ContainerOf(SAFEBOX)->Items[StorageCell] = {
        .Vnum = Egg, .Count = 1, .Sockets = {0, 0, IsAwake}};
    game.SendSafeboxCheckoutPacket(BagCell, StorageCell);
    game.SendItemUsePacket(BagCell);
    WaitForReplies();
    EXPECT_TRUE(player.HasPet());
}
