#include "TradeTest.h"
#include "model/events/ShopEvents.h"
#include "screens/trade/PopupPrivateShopBuilder.h"
#include "screens/trade/PopupShop.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001, BluePotion = 27004, Sword = 10, Marble = 70024, Stone = 28430;
constexpr uint32_t BottledShadow = 27302; // can't be given away

struct Shops : TradeTest
{
    Ref<PopupShop> OpenShop(std::initializer_list<GameShopItemData> offers)
    {
        constexpr uint32_t TraderVid = 77;
        PacketShopTab tab;
        std::ranges::copy(offers, tab.Items.begin());
        connection->Send(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_START_EX,
                                      .ShopStartEx = PacketGCShopStartEx{TraderVid, {tab}}});
        WaitForReplies();
        return OpenMenu<PopupShop>(EnumMainMenu::Shop);
    }
    static UIGridSlotList& OffersOf(const PopupShop& shop) { return Slots(shop, "ShopInventory/Slots"); }
};
}

TEST_F(Shops, SecondTapOnOfferBuysIt)
{
    constexpr uint32_t UnknownItem = 4'000'000;
    const Ref<PopupShop> shop = OpenShop({{.Vnum = Sword},
                                          {.Vnum = RedPotion, .Price = 5, .Count = 10},
                                          {.Vnum = UnknownItem},
                                          {.Vnum = BluePotion, .Price = 7}});
    UIGridSlotList& offers = OffersOf(*shop);
    Button& buyButton = ButtonAt(*shop, "Buttons/ButtonBuy");
    EXPECT_EQ(offers.GetSlot(2)->GetItemIndex(), BluePotion) << "an unknown item should be left out";
    EXPECT_FALSE(buyButton.Interactable);
    TapOnce(offers, 1);
    EXPECT_TRUE(buyButton.Interactable);
    EXPECT_EQ(TakeRequests(), "");
    TapOnce(offers, 1);
    EXPECT_EQ(TakeRequests(), "buy 1 x1;");

    // The red potions are sold out, and the blue ones move to their cell.
    connection->Send(PacketGCShop{.Subheader = SHOP_SUBHEADER_GC_UPDATE_ITEM, .ShopUpdateItem = {{1, {}}}});
    WaitForReplies();
    EXPECT_EQ(offers.GetSlot(1)->GetItemIndex(), BluePotion);
    EXPECT_FALSE(buyButton.Interactable);
    TapOnce(offers, 1);
    EXPECT_EQ(TakeRequests(), "") << "this is the first tap on another offer";
    buyButton.Click();
    EXPECT_EQ(TakeRequests(), "buy 3 x1;") << "the server counts the unknown item, too";
}

TEST_F(Shops, WindowShowsErrorsAndEndsTrade)
{
    const Ref<PopupShop> shop = OpenShop({{.Vnum = Sword, .Price = 5}});
    connection->Send(PacketGCShop{SHOP_SUBHEADER_GC_NOT_ENOUGH_MONEY});
    WaitForReplies();
    EXPECT_EQ(Text(*shop, "Dialogs/ErrorDialog/Background/Content"), "You don't have enough gold.");
    popup->OnClickClosePopup();
    Frames(1, 0.01);
    EXPECT_EQ(TakeRequests(), "end;");
}

TEST_F(Shops, SlidingOffOrReopeningTooltipBuysNothing)
{
    const Ref<PopupShop> shop = OpenShop({{.Vnum = Sword, .Price = 5}});
    UIGridSlotList& offers = OffersOf(*shop);
    TapOnce(offers, 0);
    Finger finger;
    finger.Down(offers.GetSlot(0)->Host());
    Frames(4, 0.1f);
    finger.Move(CentreOf(offers.GetSlot(8)->Host()));
    finger.Up();
    Frames(4, 0.1f);
    EXPECT_EQ(TakeRequests(), "");

    const Ref<UITooltip> tooltip = shop->Host()->FindInChildren<UITooltip>(true);
    EXPECT_TRUE(tooltip->GetPanel()->Active());
    tooltip->HideTooltip();
    EXPECT_FALSE(tooltip->GetPanel()->Active());
    TapOnce(offers, 0);
    EXPECT_TRUE(tooltip->GetPanel()->Active());
    EXPECT_EQ(TakeRequests(), "");
    TapOnce(offers, 0);
    EXPECT_EQ(TakeRequests(), "buy 0 x1;");
}

// Potions can be bought in a row, but a second sword only some time after the first has arrived.
TEST_F(Shops, SecondTapBuysNoSecondSword)
{
    constexpr int32_t SwordOffer = 0, PotionOffer = 1;
    const Ref<PopupShop> shop = OpenShop({{.Vnum = Sword, .Price = 5}, {.Vnum = RedPotion, .Price = 5}});
    Button& buyButton = ButtonAt(*shop, "Buttons/ButtonBuy");
    const auto tryToBuyTwo = [&](int32_t offer) {
        TapOnce(OffersOf(*shop), offer);
        buyButton.Click();
        buyButton.Click();
        return TakeRequests();
    };
    EXPECT_EQ(tryToBuyTwo(SwordOffer), "buy 0 x1;");
    EXPECT_EQ(tryToBuyTwo(PotionOffer), "buy 1 x1;buy 1 x1;");
    EXPECT_EQ(tryToBuyTwo(SwordOffer), "buy 0 x1;"); // possible again, because another offer was selected meanwhile

    model.OnRefreshInventory(); // the sword has arrived
    buyButton.Click();
    EXPECT_EQ(TakeRequests(), "") << "on a fast connection, this may be the second tap";
    Frames(4, 0.1f);
    buyButton.Click();
    EXPECT_EQ(TakeRequests(), "buy 0 x1;");
}

TEST_F(Shops, QuickTapOnBuyBuysSelectedOffer)
{
    const Ref<PopupShop> shop = OpenShop({{.Vnum = RedPotion, .Price = 5}, {.Vnum = Sword, .Price = 5}});
    for (const int32_t offer : {1, 0})
    {
        Tap(OffersOf(*shop).GetSlot(offer)->Host());
        Frames(1);
        Tap(ButtonAt(*shop, "Buttons/ButtonBuy").Host());
        EXPECT_EQ(TakeRequests(), fmt::format("buy {} x1;", offer));
    }
}

TEST_F(Shops, WindowClosesWhenServerEndsTrade)
{
    const Ref<PopupShop> shop = OpenShop({{.Vnum = RedPotion, .Price = 5}});
    ShopEvents::Instance().OnShopEnd();
    shop->ShowCurrentTrader(); // the next trader follows at once
    Frames(2, 0.01);
    EXPECT_TRUE(shop);
    connection->Send(PacketGCShop{SHOP_SUBHEADER_GC_END});
    WaitForReplies();
    EXPECT_FALSE(shop);
    EXPECT_EQ(TakeRequests(), "") << "an end packet would end the next trade";
}

TEST_F(Shops, PartOfStackCanBeSold)
{
    SetItem(0, RedPotion, 5);
    const Ref<PopupShop> shop = OpenShop({});
    UIGridSlotList& bag = Slots(*shop, "Bag/Slots");
    Button& sellButton = ButtonAt(*shop, "Buttons/ButtonSell");
    TapOnce(bag, 0);
    sellButton.Click();
    Slider& count = *shop->Host()->Find("Dialogs/CountDialog/Background/Amount/Slider")->Get<Slider>();
    EXPECT_EQ(count.Value(), 5);
    count.Set(3);
    ButtonAt(*shop, "Dialogs/CountDialog/Background/Buttons/ButtonOk").Click();
    EXPECT_EQ(TakeRequests(), "sell 0 x3;");
    EXPECT_FALSE(sellButton.Interactable);

    const auto isFramed = [&] { return bag.GetSlot(0)->Has(SlotSelected); };
    TapOnce(bag, 0);
    EXPECT_TRUE(sellButton.Interactable && isFramed());
    TapOnce(bag, 0);
    EXPECT_FALSE(sellButton.Interactable || isFramed()) << "a second tap should remove the mark";
}

TEST_F(Shops, OnlyMarkedItemsAreSold)
{
    SetItem(0, RedPotion, 5);
    SetItem(1, BluePotion, 1);
    SetItem(2, Stone, 2, {{{APPLY_STR, 1}}});
    const Ref<PopupShop> shop = OpenShop({});
    UIGridSlotList& bag = Slots(*shop, "Bag/Slots");
    Button& sellButton = ButtonAt(*shop, "Buttons/ButtonSell");
    const auto isBonusWarningShown = [&] {
        return shop->Host()->Find("Dialogs/WarningDialog/Background/Warning")->Active();
    };
    TapOnce(bag, 0);
    TapOnce(bag, 1);
    sellButton.Click();
    EXPECT_THAT(Text(*shop, "Dialogs/WarningDialog/Background/Content"), testing::StartsWith("Items: 2<br>"));
    EXPECT_FALSE(isBonusWarningShown());
    ButtonAt(*shop, "Dialogs/WarningDialog/Background/Buttons/ButtonCancel").Click();
    TapOnce(bag, 2);
    sellButton.Click();
    EXPECT_TRUE(isBonusWarningShown());

    SetItem(0, Marble);
    EXPECT_FALSE(shop->Host()->Find("Dialogs/WarningDialog")->Active())
        << "the question is outdated, as a marked cell has another item now";
    sellButton.Click();
    ButtonAt(*shop, "Dialogs/WarningDialog/Background/Buttons/ButtonOk").Click();
    EXPECT_EQ(TakeRequests(), "sell 1 x1;sell 2 x2;");
    TapOnce(bag, 1);
    SetItem(1, Sword);
    sellButton.Click();
    EXPECT_EQ(TakeRequests(), "");
}

// ---- the stall

namespace
{
struct StallBuilder : TradeTest
{
    void SetUp() override
    {
        TradeTest::SetUp();
        SetItem(RedCell, RedPotion);
        SetItem(BlueCell, BluePotion);
        SetItem(SwordCell, Sword);
        Open();
    }
    void Open() { stall = OpenMenu<PopupPrivateShopBuilder>(EnumMainMenu::PrivateShopBuilder); }
    UIGridSlotList& StallSlots() const { return Slots(*stall, "OtherInventory/Slots"); }
    void EnterPrice(std::string_view digits) const
    {
        for (const char digit : digits)
            ButtonAt(*stall, fmt::format("PopupDialogMoney/Dialog/Pad/Button{}", digit)).Click();
        ButtonAt(*stall, "PopupDialogMoney/Dialog/Buttons/ButtonOk").Click();
    }
    void Offer(int32_t bagCell, int32_t stallCell, std::string_view price)
    {
        DragAndDrop(bagCell, StallSlots(), stallCell);
        const bool isAccepted = stall->Host()->Find("PopupDialogMoney")->Active();
        if (isAccepted) EnterPrice(price);
    }
    std::string OpenStall()
    {
        ButtonAt(*stall, "Buttons/ButtonOk").Click();
        return TakeRequests();
    }

    static constexpr int32_t RedCell = 0, BlueCell = 1, SwordCell = 2; // of the bag
    Ref<PopupPrivateShopBuilder> stall;
};
}

TEST_F(StallBuilder, ItemsNeedRoom)
{
    Offer(RedCell, 7, "10");
    Offer(SwordCell, 2, "30");
    Offer(BlueCell, 14, "20");
    Offer(RedCell, 8, "99"); // refused: the lower half of the sword covers this cell
    EXPECT_EQ(OpenStall(), "Arven 2:2=30 7:0=10 14:1=20;");
    Offer(BlueCell, 5, "25");
    EXPECT_EQ(OpenStall(), "Arven 2:2=30 5:1=25 7:0=10;") << "an offered item should move to its new cell";
    SetItem(3, BottledShadow);
    Offer(3, 0, "1");
    EXPECT_EQ(OpenStall(), "Arven 2:2=30 5:1=25 7:0=10;") << "an item that can't be given away should be refused";
}

TEST_F(StallBuilder, MovedItemStaysOnOffer)
{
    Offer(RedCell, 7, "10");
    Offer(SwordCell, 2, "30");
    Offer(BlueCell, 5, "25");
    SetItem(BlueCell, Marble);       // isn't for sale at the price of a potion
    StallSlots().OverInItemEvent(2); // selects the offer in this cell
    ButtonAt(*stall, "Buttons/ButtonPrice").Click();
    player.SetItemData(ItemPos(SwordCell), {});
    SetItem(20, Sword); // moved within the bag while the price is typed
    EnterPrice("1");
    StallSlots().OverInItemEvent(7);
    ButtonAt(*stall, "Buttons/ButtonRemove").Click();
    player.SetItemData(ItemPos(20), {});
    SetItem(30, Sword);
    EXPECT_EQ(OpenStall(), "Arven 2:30=1;");
    Offer(RedCell, 7, "10");
    player.SetItemData(ItemPos(30), GameItemData(*player.GetItemData(ItemPos(RedCell))));
    SetItem(RedCell, Sword);
    EXPECT_EQ(OpenStall(), "Arven 2:0=1 7:30=10;") << "the two items have changed places";
}

TEST_F(StallBuilder, OfferStaysSelectedWhileWornItemAges)
{
    constexpr uint32_t Ring = 71001; // lasts for an hour while it is worn
    PutItem(ItemPos(Equipment_Unique1), Ring);
    Offer(RedCell, 7, "10");
    Frames(1);
    StallSlots().OverInItemEvent(7);
    connection->PassTime(30);
    WaitForReplies();
    Frames(1);
    EXPECT_TRUE(ButtonAt(*stall, "Buttons/ButtonRemove").Interactable);
    connection->inventory.ItemAt(ItemPos(RedCell))->Count--;
    connection->inventory.SendItemUpdate(ItemPos(RedCell));
    WaitForReplies();
    Frames(1);
    EXPECT_FALSE(ButtonAt(*stall, "Buttons/ButtonRemove").Interactable) << "the price was for the whole stack";
}

TEST_F(StallBuilder, NewStallIsEmpty)
{
    Offer(SwordCell, 2, "30");
    popup->OnClickClosePopup();
    Frames(1, 0.01);
    Open();
    Offer(RedCell, 0, "5");
    EXPECT_EQ(OpenStall(), "Arven 0:0=5;");
}
