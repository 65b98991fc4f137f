#include "MarketTest.h"
#include "net/packets/CGOfflineShop.h"
#include "testing/Fingers.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Brakka = 502; // PID of a shop's owner
constexpr uint32_t Sword = 19, BetterSword = 20, LongSword = 3010, Potion = 27001;

struct OfflineShops : MarketTest
{
    GameOfflineShop& Model() const { return GameOfflineShop::Instance(); }
    static ShopGrid& Grid(const Component& window) { return *Part(window, "ShopInventory")->Get<ShopGrid>(); }
    static bool IsEnabled(const Component& window, std::string_view button)
    {
        return Part(window, button)->Get<Button>()->Interactable;
    }
    static void SelectInBag(const Component& window, int32_t cell)
    {
        Part(window, "Bag")->Get<UIInventory>()->SelectItemSlotEvent(cell % UIInventory::PageSize, cell);
    }
    static void EnterAmount(const Component& window, std::string_view digits) // of gold, then presses OK
    {
        for (const char digit : digits)
            Press(window, fmt::format("Dialogs/MoneyDialog/Dialog/Pad/Button{}", digit));
        Press(window, "Dialogs/MoneyDialog/Dialog/Buttons/ButtonOk");
    }
    static bool CloseErrorMessage(const Component& window) // returns false if there is none
    {
        const Ref<Object> error = Part(window, "Dialogs/ErrorDialog");
        if (!error->Active()) return false;
        error->Find("Background/Buttons/ButtonOk")->Get<Button>()->Click();
        return true;
    }
    // The menu in the header of the surrounding window has the buttons that open and close the shop.
    Ref<Object> ShopMenu() const { return canvas->FindInChildren<PopupMain>(true)->Host()->Find("Layers/Header/Menu"); }
    // Opens the player's shop, or closes it if it is open, and confirms that.
    void ToggleShop(const Component& window)
    {
        const Ref<Object> menu = ShopMenu();
        for (size_t i = 0; i < menu->ChildCount(); ++i)
            if (menu->Child(i)->Active()) menu->Child(i)->Get<Button>()->Click();
        Press(window, "Dialogs/ConfirmDialog/Dialog/Buttons/ButtonOk");
        WaitForReplies();
    }
    // Returns the requests about offline shops that the server has recorded since the last call.
    std::vector<EnumNewOfflineshopSubHeader> TakeShopRequests()
    {
        std::vector<EnumNewOfflineshopSubHeader> all;
        for (const auto& request : TakePackets())
            if (request->OpCode == PacketCGNewOfflineshop::Header)
                all.push_back(request->As<PacketCGNewOfflineshop>()._subHeader);
        return all;
    }
};
}

TEST_F(OfflineShops, BuysSelectedOffer)
{
    constexpr uint32_t OfferCount = 40, Price = 1000;
    DevServer::OfflineShop& shop = server.GameWorld.offlineShops.at(Brakka);
    shop.Items.assign(
        OfferCount, {.OwnerId = Brakka, .PriceInfo = {Price}, .Item = {.Vnum = Potion, .Count = 1, .Attributes = {}}});
    for (uint32_t i = 0; i < OfferCount; ++i)
        shop.Items[i].ItemId = i + 1;
    game.SendOfflineShopClick(shop.Vid());
    WaitForReplies();
    const auto window = WaitForWindow<PopupOfflineShop>();
    EXPECT_EQ(Text(*window, "ShopInventory/Header/TextTitle"), "Brakka's leftovers");
    EXPECT_TRUE(Part(*window, "ShopInventory/Pages/ButtonPage2")->Active());
    EXPECT_FALSE(Part(*window, "ShopInventory/Pages/ButtonPage3")->Active());
    EXPECT_FALSE(IsEnabled(*window, "Buttons/ButtonBuy"));
    Press(*window, "ShopInventory/Pages/ButtonPage2");
    Grid(*window).OfferTapped(37);
    ASSERT_TRUE(IsEnabled(*window, "Buttons/ButtonBuy"));
    Press(*window, "Buttons/ButtonBuy");
    EXPECT_EQ(Text(*window, "Dialogs/BuyDialog/Background/Count/Amount"), "1");
    const uint32_t oldCount = player.GetItemCountById(Potion);
    Press(*window, "Dialogs/BuyDialog/Background/Buttons/ButtonOk");
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Potion), oldCount + 1);
    EXPECT_FALSE(shop.Find(38)) << "the offer in cell 37 has the ID 38 and should be sold";
    EXPECT_FALSE(IsEnabled(*window, "Buttons/ButtonBuy")) << "the button should be disabled after the purchase";

    connection->SetPoint(POINT_GOLD, Price - 1);
    WaitForReplies();
    Grid(*window).OfferTapped(0);
    Press(*window, "Buttons/ButtonBuy");
    EXPECT_TRUE(CloseErrorMessage(*window));
    EXPECT_FALSE(Part(*window, "Dialogs/BuyDialog")->Active());
    windows->NotifyWorldEntered();
    EXPECT_FALSE(window) << "the window should close on another map";
}

TEST_F(OfflineShops, ServerCanCloseWindow)
{
    const auto window = OpenOwnShop();
    const auto sendError = [this](bool closesWindow) {
        constexpr auto UnknownError = EnumOfflineShopError(40);
        connection->Send(
            PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_ERROR, .ShopError = {{UnknownError, closesWindow}}});
        WaitForReplies();
    };
    sendError(false);
    EXPECT_TRUE(window);
    sendError(true);
    EXPECT_FALSE(window);
}

TEST_F(OfflineShops, PriceMustBeHighEnoughAndItemUnchanged)
{
    connection->inventory.Put(Sword, 1);
    WaitForReplies();
    const int32_t cell = player.GetItemById(Sword).first;
    const int32_t minPrice = MetaData::ItemData::GetEntityByKeyKey_Id(Sword)->GetSellPrice();
    const auto window = OpenOwnShop();
    const auto offer = [&](std::string_view price) {
        SelectInBag(*window, cell);
        Press(*window, "Buttons/ButtonShopSell");
        EnterAmount(*window, price);
    };
    offer("0");
    EXPECT_FALSE(CloseErrorMessage(*window)); // a toast reports this error
    offer(std::to_string(minPrice - 1));
    EXPECT_TRUE(CloseErrorMessage(*window));
    EXPECT_EQ(Model().GetTempItems().size(), 0u);
    offer(std::to_string(minPrice));
    ASSERT_EQ(Model().GetTempItems().size(), 1u);
    EXPECT_EQ(Text(*window, "ShopInventory/Capacity"), "1/20");

    Grid(*window).OfferTapped(0);
    Press(*window, "Buttons/ButtonShopPrice");
    Press(*window, "Dialogs/PriceDialog/Background/Price/ButtonChange");
    EnterAmount(*window, std::to_string(minPrice * 10)); // replaces the old price instead of adding digits to it
    Press(*window, "Dialogs/PriceDialog/Background/Buttons/ButtonOk");
    EXPECT_EQ(Model().GetTempItems().at(0).PriceInfo.Gold, uint64_t(minPrice) * 10);

    Put(cell, BetterSword); // the old price mustn't apply to it
    // The first button of the menu opens the shop.
    Press(*canvas->FindInChildren<PopupMain>(true), "Layers/Header/Menu/ButtonMenu");
    Press(*window, "Dialogs/ConfirmDialog/Dialog/Buttons/ButtonOk");
    EXPECT_TRUE(Model().GetTempItems().empty());
    WaitForReplies();
    EXPECT_FALSE(Model().IsMyShop());

    SelectInBag(*window, cell);
    Press(*window, "Buttons/ButtonShopSell");
    Put(cell, LongSword); // the item changes while the price is typed
    EnterAmount(*window, "9999999");
    EXPECT_TRUE(Model().GetTempItems().empty());
    Put(cell, Potion, 1);
    Model().AddTempItem({ItemPos(cell), {50}});
    Put(cell, Potion, 200);
    Model().DropChangedTempItems();
    EXPECT_TRUE(Model().GetTempItems().empty()) << "a stack that grew to 200 shouldn't keep the price of one";
}

TEST_F(OfflineShops, MovedItemsStayOnOffer)
{
    constexpr int32_t FirstCell = 36, SecondCell = 37;
    Put(FirstCell, Sword);
    Put(SecondCell, LongSword);
    Model().AddTempItem({ItemPos(FirstCell), {1000}});
    Model().AddTempItem({ItemPos(SecondCell), {2000}});
    Put(FirstCell, LongSword); // the player tidies the bag before opening the shop
    Put(SecondCell, Sword);
    Model().DropChangedTempItems();
    const auto offers = Model().GetTempItems();
    ASSERT_EQ(offers.size(), 2u);
    EXPECT_EQ(offers[0].Pos, ItemPos(SecondCell));
    EXPECT_EQ(offers[0].PriceInfo.Gold, 1000u);
}

TEST_F(OfflineShops, ShopHoldsTwentyItems)
{
    // Twenty cells of the bag's second page, which is empty. One more item follows.
    constexpr int32_t FirstCell = 36, LastCell = FirstCell + 19;
    for (int32_t cell = FirstCell; cell <= LastCell + 1; ++cell)
        Put(cell, Potion, 5);
    const auto window = OpenOwnShop();
    for (int32_t cell = FirstCell; cell < LastCell; ++cell)
        Model().AddTempItem({ItemPos(cell), {1000}});
    ShopEvents::Instance().OfflineShopRefresh(false);
    EXPECT_EQ(Text(*window, "ShopInventory/Capacity"), "19/20");
    SelectInBag(*window, LastCell);
    Press(*window, "Buttons/ButtonShopSell");
    // Accepts the suggested price: that of the other potions.
    Press(*window, "Dialogs/MoneyDialog/Dialog/Buttons/ButtonOk");
    EXPECT_EQ(Text(*window, "ShopInventory/Capacity"), "<color=#ff0000>20/20</color>");
    SelectInBag(*window, LastCell + 1);
    Press(*window, "Buttons/ButtonShopSell");
    EXPECT_FALSE(Part(*window, "Dialogs/MoneyDialog")->Active());
    EXPECT_EQ(Model().GetTempItems().size(), 20u);
}

TEST_F(OfflineShops, OwnerOpensAndClosesShopAndEmptiesSafebox)
{
    connection->inventory.Put(Sword, 1);
    connection->inventory.Put(LongSword, 1);
    WaitForReplies();
    auto window = OpenOwnShop();
    for (const uint32_t item : {Sword, LongSword})
        Model().AddTempItem({ItemPos(player.GetItemById(item).first), {900'000}});
    ItemEvents::Instance().OnRefreshInventory();
    Part(*window, "ShopInventory/Header/InputShopTitle")->Get<InputField>()->Set("  ");
    ToggleShop(*window);
    EXPECT_TRUE(CloseErrorMessage(*window)) << "a shop without a name should be refused";
    Part(*window, "ShopInventory/Header/InputShopTitle")->Get<InputField>()->Set(" Arven's ");
    ToggleShop(*window);
    ASSERT_TRUE(Model().IsMyShop());
    window = WaitForWindow<PopupOfflineShopBuilder>();
    EXPECT_EQ(Part(*window, "ShopInventory/Header/InputShopTitle")->Get<InputField>()->Value(), "Arven's");
    EXPECT_TRUE(Part(*window, "ShopInventory/Time")->Active());

    Grid(*window).OfferTapped(0);
    Press(*window, "Buttons/ButtonShopDelete");
    ShopEvents::Instance().OfflineShopRefresh(true); // as if another item were sold while the dialog is open
    Press(*window, "Dialogs/ConfirmDialog/Dialog/Buttons/ButtonOk");
    WaitForReplies();
    EXPECT_EQ(Model().GetMyShop().Items.size(), 1u);
    ToggleShop(*window);
    EXPECT_TRUE(Model().IsBuilding());

    // The safebox has both items now.
    server.GameWorld.offlineShops.at(connection->Id()).Earned = 1500;
    connection->SendCommand("ShowOfflineShop");
    WaitForReplies();
    const auto safebox = WaitForWindow<PopupOfflineShopSafebox>();
    WaitForReplies();
    EXPECT_EQ(Text(*safebox, "ShopInventory/Header/Gold/Amount"), "1.500");
    Grid(*safebox).OfferTapped(0);
    Frames(1, 0.01);
    TapTwice(CentreOf(Part(*safebox, "Buttons/Row/ButtonTakeItem")));
    EXPECT_FALSE(Part(*safebox, "Dialogs/MoneyDialog")->Active()) << "the second tap shouldn't take the gold";
    Press(*safebox, "Buttons/Row/ButtonTakeMoney");
    const int64_t gold = player.GetGoldAmount();
    EnterAmount(*safebox, "9999"); // more than there is
    WaitForReplies();
    EXPECT_EQ(player.GetGoldAmount(), gold + 1500);
    EXPECT_EQ(Model().GetSafebox().Items.size(), 1u);
    EXPECT_FALSE(IsEnabled(*safebox, "Buttons/Row/ButtonTakeMoney"));
}

// The server refuses the new shop, then opens it. The open window must show each change.
TEST_F(OfflineShops, OpenWindowFollowsServer)
{
    Put(36, Potion, 5);
    const auto window = OpenOwnShop();
    const Ref<Object> menu = ShopMenu();
    // "1/20 open any name" is the number of items, the visible menu buttons, and the name if it can't be changed.
    const auto describe = [&] {
        const Ref<InputField> title = Part(*window, "ShopInventory/Header/InputShopTitle")->Get<InputField>();
        return fmt::format("{} {}{} {}{}", Text(*window, "ShopInventory/Capacity"),
                           menu->Child(0)->Active() ? "open" : "", menu->Child(1)->Active() ? "close" : "",
                           title->Interactable ? "any name" : "", title->Value());
    };
    Model().AddTempItem({ItemPos(36), {1000}});
    ShopEvents::Instance().OfflineShopRefresh(false);
    EXPECT_EQ(describe(), "1/20 open any name");
    connection->Send(
        PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_ERROR, .ShopError = {{ERROR_CANNOT_CREATE_SHOP}}});
    WaitForReplies();
    EXPECT_EQ(describe(), "0/20 open any name");
    const OfflineshopItemInfo offer{
        .OwnerId = 1, .ItemId = 2, .PriceInfo = {1000}, .Item = {.Vnum = Potion, .Count = 1, .Attributes = {}}};
    connection->Send(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_REFRESH_OWNER,
                                            .ShopOpenOwner = {{{.Name = "Arven@Herbs", .Count = 1}, {offer}}}});
    WaitForReplies();
    EXPECT_EQ(describe(), "1/20 close Herbs");
}

TEST_F(OfflineShops, SafeboxIsRequestedWhileShown)
{
    Record<PacketCGNewOfflineshop>();
    windows->OpenPopup(EnumMainMenu::OfflineShopRemote, EnumSubMenu::OfflineShopSafebox);
    WaitForWindow<PopupOfflineShopSafebox>();
    const auto selectTab = [this](const char* name) {
        canvas->FindInChildren<PopupMain>(true)
            ->Host()
            ->Find("Layers/ToggleList")
            ->Find(name)
            ->Get<Toggle>()
            ->Set(true);
        Frames(2, 0.01);
    };
    selectTab("Toggle0");
    WaitForWindow<PopupOfflineShopFilter>();
    selectTab("Toggle1");
    EXPECT_THAT(TakeShopRequests(),
                testing::ElementsAre(SUBHEADER_CG_SHOP_SAFEBOX_OPEN, SUBHEADER_CG_SHOP_SAFEBOX_CLOSE,
                                     SUBHEADER_CG_SHOP_SAFEBOX_OPEN));
    windows->ClosePopup();
    Frames(1, 0.01);
    EXPECT_THAT(TakeShopRequests(), testing::ElementsAre(SUBHEADER_CG_SHOP_SAFEBOX_CLOSE));
}
