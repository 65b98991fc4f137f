#include "ServerSessionTest.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"

using namespace GameMain;
using namespace GameMain::Testing;

using PlayedTrade = ServerSessionTest;

TEST_F(PlayedTrade, ShopBuysAndSells)
{
    const uint32_t Smith = Person(9001);
    constexpr uint16_t Wings = 3, SecondTab = 40;
    RecordOn(model.EventShopStart, "shop");
    RecordOn(model.EventShopError, "error");
    game.SendOnClickPacket(Smith);
    EXPECT_EQ(WaitForReplies(), fmt::format("shop:{}", Smith));
    const GameShop& shop = GameShop::Instance();
    EXPECT_EQ(shop.GetTabCount(), 2);
    EXPECT_EQ(shop.GetItemPrice(2), 200u) << "ten potions at the price of the table";

    game.SendShopBuyPacket(2);
    WaitForReplies();
    EXPECT_EQ(player.GetGoldAmount(), 249'800);
    EXPECT_EQ(player.GetItemCountById(27001), 60u);
    game.SendShopSellPacket(0, 15, INVENTORY);
    WaitForReplies();
    EXPECT_EQ(player.GetGoldAmount(), 249'860);
    EXPECT_EQ(player.GetItemCountById(27001), 45u);

    const std::pair<uint16_t, const char*> refused[] = {
        {Wings, "error:NOT_ENOUGH_MONEY"}, {SecondTab, "error:NOT_ENOUGH_MONEY_EX"}, {30, "error:INVALID_POS"}};
    for (const auto& [place, error] : refused)
    {
        game.SendShopBuyPacket(place);
        EXPECT_EQ(WaitForReplies(), error);
    }
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
        if (!connection->ItemAt(ItemPos(cell)))
            connection->ContainerOf(INVENTORY)->Items[cell] = {.Vnum = 27799, .Count = 200};
    game.SendShopBuyPacket(0);
    EXPECT_EQ(WaitForReplies(), "error:INVENTORY_FULL");
    EXPECT_EQ(player.GetGoldAmount(), 249'860);
}

TEST_F(PlayedTrade, StorageNeedsPassword)
{
    RecordOn(model.EventSafeBoxOpen, "safebox");
    RecordOn(model.EventSafeBoxError, "wrong");
    RecordOn(model.EventMallOpen, "mall");
    RecordOn(model.EventServerCommand, "command");
    game.SendOnClickPacket(Person(9005));
    EXPECT_EQ(WaitForReplies(), "command:ShowMeSafeboxPassword info:The password of your storage is 000000.");
    game.SendSafeboxCheckInPacket(INVENTORY, 0, 7); // the storage isn't open
    game.SendChatPacket("/safebox_password 123", CHAT_TYPE_TALKING);
    EXPECT_EQ(WaitForReplies(), "wrong");
    game.SendChatPacket("/safebox_password 000000", CHAT_TYPE_TALKING);
    EXPECT_EQ(WaitForReplies(), "safebox:18");

    const GameSafeBox& safebox = GameSafeBox::Instance();
    EXPECT_EQ(safebox.GetMoney(), 12'000);
    game.SendSafeboxCheckInPacket(INVENTORY, 0, 7);
    game.SendSafeboxItemMovePacket(7, 8, 20);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(0), 0u);
    EXPECT_EQ(safebox.GetItemData(8)->Count, 20);
    game.SendSafeboxCheckoutPacket(0, 7);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(0), 30u);
    // An egg that an older version stored while its pet was awake.
    connection->ContainerOf(SAFEBOX)->Items[9] = {.Vnum = 55001, .Count = 1, .Sockets = {0, 0, 1}};
    game.SendSafeboxCheckoutPacket(50, 9);
    game.SendItemUsePacket(50);
    WaitForReplies();
    EXPECT_TRUE(player.HasPet());

    game.SendChatPacket("/mall_password 000000", CHAT_TYPE_TALKING);
    EXPECT_EQ(WaitForReplies(), "mall:36");
    game.SendMallCheckoutPacket(0, 100);
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(100), 70024u);
    EXPECT_EQ(safebox.GetMallItemData(0), nullptr);
}
