#include "TradeTest.h"
#include "model/events/ShopEvents.h"
#include "screens/trade/PopupPrivateShopBuilder.h"
#include "screens/trade/PopupShop.h"
#include "ui/slots/MouseController.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Red = 27001, Blue = 27004, Sword = 10, Marble = 70024, BottledShadow = 27302;

struct Shops : TradeTest
{
    Ref<PopupShop> Visit(std::initializer_list<GameShopItemData> goods)
    {
        PacketShopTab tab;
        std::ranges::copy(goods, tab.Items.begin());
        connection->Send(
            PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_START_EX, .ShopStartEx = PacketGCShopStartEx{77, {tab}}});
        WaitForReplies();
        return OpenMenu<PopupShop>(EnumMainMenu::Shop);
    }
    void SetPrice(const Component& stall, std::string_view digits) const
    {
        for (const char digit : digits)
            ButtonAt(stall, fmt::format("PopupDialogMoney/Dialog/Pad/Button{}", digit).c_str()).Click();
        ButtonAt(stall, "PopupDialogMoney/Dialog/Buttons/ButtonOk").Click();
    }
    void Drop(const Component& stall, int32_t bagCell, int32_t cell, std::string_view price)
    {
        MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, bagCell, int32_t(player.GetItemIndex(bagCell)),
                                                 1);
        Grid(stall, "OtherInventory/Slots").SelectEmptySlotEvent(cell);
        EXPECT_FALSE(MouseController::Instance().IsAttached());
        if (stall.Host()->Find("PopupDialogMoney")->Active()) SetPrice(stall, price);
    }
};
}

TEST_F(Shops, SecondTapOnOfferBuysIt)
{
    const Ref<PopupShop> shop = Visit(
        {{.Vnum = Sword}, {.Vnum = Red, .Price = 5, .Count = 10}, {.Vnum = 4'000'000}, {.Vnum = Blue, .Price = 7}});
    UIGridSlotList& goods = Grid(*shop, "ShopInventory/Slots");
    EXPECT_EQ(goods.GetSlot(2)->GetItemIndex(), Blue) << "an unknown item should be left out";
    EXPECT_FALSE(ButtonAt(*shop, "Buttons/ButtonBuy").Interactable);
    Touch(goods, 1);
    EXPECT_TRUE(ButtonAt(*shop, "Buttons/ButtonBuy").Interactable);
    EXPECT_EQ(TakeRequests(), "");
    Touch(goods, 1);
    EXPECT_EQ(TakeRequests(), "buy 1 x1;");

    // The offer is sold out, and the next one moves up.
    connection->Send(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_UPDATE_ITEM, .ShopUpdateItem = {{1, {}}}});
    WaitForReplies();
    EXPECT_EQ(goods.GetSlot(1)->GetItemIndex(), Blue);
    EXPECT_FALSE(ButtonAt(*shop, "Buttons/ButtonBuy").Interactable);
    Touch(goods, 1);
    EXPECT_EQ(TakeRequests(), "");
    ButtonAt(*shop, "Buttons/ButtonBuy").Click();
    EXPECT_EQ(TakeRequests(), "buy 3 x1;");

    connection->Send(PacketGCShop{SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY});
    WaitForReplies();
    EXPECT_EQ(Text(*shop, "Dialogs/ErrorDialog/Background/Content"), "You don't have enough gold.");
    shell->OnClickClosePopup();
    Frames(1, 0.01);
    EXPECT_EQ(TakeRequests(), "end;");
}

TEST_F(Shops, SlidingOffOrReopeningTooltipBuysNothing)
{
    const Ref<PopupShop> shop = Visit({{.Vnum = Sword, .Price = 5}});
    UIGridSlotList& goods = Grid(*shop, "ShopInventory/Slots");
    Touch(goods, 0);
    Finger finger;
    finger.Down(goods.GetSlot(0)->Host());
    Frames(4, 0.1f);
    finger.Move(MiddleOf(goods.GetSlot(8)->Host()));
    finger.Up();
    Frames(4, 0.1f);
    EXPECT_EQ(TakeRequests(), "");

    const Ref<Object> text = shop->Host()->InChildren<UITooltip>(true)->GetPanel();
    EXPECT_TRUE(text->Active());
    shop->Host()->InChildren<UITooltip>(true)->HideTooltip();
    EXPECT_FALSE(text->Active());
    Touch(goods, 0);
    EXPECT_TRUE(text->Active());
    EXPECT_EQ(TakeRequests(), "");
    Touch(goods, 0);
    EXPECT_EQ(TakeRequests(), "buy 0 x1;");
}

// Potions can be bought in a row, but a second sword only some time after the first has arrived.
TEST_F(Shops, SecondTapBuysNoSecondSword)
{
    const Ref<PopupShop> shop = Visit({{.Vnum = Sword, .Price = 5}, {.Vnum = Red, .Price = 5}});
    const auto tapTwice = [&](int32_t cell) {
        Touch(Grid(*shop, "ShopInventory/Slots"), cell);
        for (int i = 0; i < 2; ++i)
            ButtonAt(*shop, "Buttons/ButtonBuy").Click();
        return TakeRequests();
    };
    EXPECT_EQ(tapTwice(0), "buy 0 x1;");
    EXPECT_EQ(tapTwice(1), "buy 1 x1;buy 1 x1;");
    EXPECT_EQ(tapTwice(0), "buy 0 x1;");
    model.OnRefreshInventory(); // the sword has arrived; on a fast connection, that may be before a second tap
    for (const char* bought : {"", "buy 0 x1;"})
    {
        ButtonAt(*shop, "Buttons/ButtonBuy").Click();
        EXPECT_EQ(TakeRequests(), bought);
        Frames(4, 0.1f);
    }
}

TEST_F(Shops, QuickTapOnBuyBuysSelectedOffer)
{
    const Ref<PopupShop> shop = Visit({{.Vnum = Red, .Price = 5}, {.Vnum = Sword, .Price = 5}});
    UIGridSlotList& grid = Grid(*shop, "ShopInventory/Slots");
    for (const int32_t cell : {1, 0})
    {
        Tap(grid.GetSlot(cell)->Host());
        Frames(1);
        Tap(ButtonAt(*shop, "Buttons/ButtonBuy").Host());
        EXPECT_EQ(TakeRequests(), fmt::format("buy {} x1;", cell));
    }
}

TEST_F(Shops, WindowClosesWhenServerEndsTrade)
{
    const Ref<PopupShop> shop = Visit({{.Vnum = Red, .Price = 5}});
    ShopEvents::Instance().OnShopEnd();
    shop->ShowCurrentTrader(); // the next trader follows at once
    Frames(2, 0.01);
    EXPECT_TRUE(shop);
    connection->Send(PacketGCShop{SHOP_SUBHEADER_GC_END});
    WaitForReplies();
    EXPECT_FALSE(shop);
    EXPECT_EQ(TakeRequests(), "") << "an end packet would end the next trade";
}

TEST_F(Shops, MarkedItemsAreSold)
{
    Put(0, Red, 5);
    Put(1, Blue, 1);
    Put(2, 28430, 2, {{{APPLY_STR, 1}}});
    const Ref<PopupShop> shop = Visit({});
    UIGridSlotList& bag = Grid(*shop, "Bag/Slots");
    Button& sell = ButtonAt(*shop, "Buttons/ButtonSell");
    Touch(bag, 0);
    sell.Click();
    Slider& count = *shop->Host()->Find("Dialogs/CountDialog/Background/Amount/Slider")->Get<Slider>();
    EXPECT_EQ(count.Value(), 5);
    count.Set(3);
    ButtonAt(*shop, "Dialogs/CountDialog/Background/Buttons/ButtonOk").Click();
    EXPECT_EQ(TakeRequests(), "sell 0 x3;");
    EXPECT_FALSE(sell.Interactable);

    const auto isFramed = [&] { return bag.GetSlot(0)->Has(SlotSelected); };
    Touch(bag, 0);
    EXPECT_TRUE(sell.Interactable && isFramed());
    Touch(bag, 0);
    EXPECT_FALSE(sell.Interactable || isFramed()) << "a second tap should remove the mark";
    Touch(bag, 0);
    Touch(bag, 1);
    sell.Click();
    const auto warning = [&] { return shop->Host()->Find("Dialogs/WarningDialog/Background/Warning")->Active(); };
    EXPECT_THAT(Text(*shop, "Dialogs/WarningDialog/Background/Content"), testing::StartsWith("Items: 2<br>"));
    EXPECT_FALSE(warning());
    ButtonAt(*shop, "Dialogs/WarningDialog/Background/Buttons/ButtonCancel").Click();
    Touch(bag, 2);
    sell.Click();
    EXPECT_TRUE(warning()) << "an item with a bonus should cause a warning";

    Put(0, Marble); // a marked cell has another item now, so the question is outdated
    EXPECT_FALSE(shop->Host()->Find("Dialogs/WarningDialog")->Active());
    sell.Click();
    ButtonAt(*shop, "Dialogs/WarningDialog/Background/Buttons/ButtonOk").Click();
    EXPECT_EQ(TakeRequests(), "sell 1 x1;sell 2 x2;");
    Touch(bag, 1);
    Put(1, Sword);
    sell.Click();
    EXPECT_EQ(TakeRequests(), "");
}

TEST_F(Shops, StallOpensAsItWasSetUp)
{
    for (const auto& [cell, item] : {std::pair(0, Red), {1, Blue}, {2, Sword}})
        Put(cell, item);
    Ref<PopupPrivateShopBuilder> stall = OpenMenu<PopupPrivateShopBuilder>(EnumMainMenu::PrivateShopBuilder);
    Drop(*stall, 0, 7, "10");
    Drop(*stall, 2, 2, "30");
    Drop(*stall, 1, 14, "20"); // below the sword, whose lower half covers cell 8
    Drop(*stall, 0, 8, "99");
    Drop(*stall, 1, 5, "25"); // moves the offer
    Put(3, BottledShadow);
    Drop(*stall, 3, 0, "1"); // can't be given away
    ButtonAt(*stall, "Buttons/ButtonOk").Click();
    EXPECT_EQ(TakeRequests(), "Arven 2:2=30 5:1=25 7:0=10;");

    Put(1, Marble); // better than the item offered for 25
    Grid(*stall, "OtherInventory/Slots").OverInItemEvent(2);
    ButtonAt(*stall, "Buttons/ButtonPrice").Click();
    SetPrice(*stall, "1");
    Grid(*stall, "OtherInventory/Slots").OverInItemEvent(7);
    ButtonAt(*stall, "Buttons/ButtonRemove").Click();
    player.SetItemData(ItemPos(2), {});
    Put(20, Sword); // moved within the bag
    ButtonAt(*stall, "Buttons/ButtonOk").Click();
    EXPECT_EQ(TakeRequests(), "Arven 2:20=1;");

    shell->OnClickClosePopup();
    Frames(1, 0.01);
    stall = OpenMenu<PopupPrivateShopBuilder>(EnumMainMenu::PrivateShopBuilder);
    Drop(*stall, 0, 0, "5");
    ButtonAt(*stall, "Buttons/ButtonOk").Click();
    EXPECT_EQ(TakeRequests(), "Arven 0:0=5;") << "a new stall should have no items of the last one";
}
