#include "MarketTest.h"
#include "net/packets/CGOfflineShop.h"
#include "testing/Fingers.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Brakka = 502, Sword = 19, Potion = 27001;

struct OfflineShops : MarketTest
{
    GameOfflineShop& Model() const { return GameOfflineShop::Instance(); }
    static ShopGrid& Grid(const Component& window) { return *Part(window, "ShopInventory")->Get<ShopGrid>(); }
    static bool CanPress(const Component& window, std::string_view button)
    {
        return Part(window, button)->Get<Button>()->Interactable;
    }
    static void SelectInBag(const Component& window, int32_t cell)
    {
        Part(window, "Bag")->Get<UIInventory>()->SelectItemSlotEvent(cell % UIInventory::PageSize, cell);
    }
    static void Enter(const Component& window, std::string_view digits) // types a price and presses OK
    {
        for (const char digit : digits)
            Press(window, fmt::format("Dialogs/MoneyDialog/Dialog/Pad/Button{}", digit));
        Press(window, "Dialogs/MoneyDialog/Dialog/Buttons/ButtonOk");
    }
    static bool IsRefused(const Component& window) // also closes the message
    {
        const Ref<Object> error = Part(window, "Dialogs/ErrorDialog");
        const bool isShown = error->Active();
        if (isShown) error->Find("Background/Buttons/ButtonOk")->Get<Button>()->Click();
        return isShown;
    }
};
}

TEST_F(OfflineShops, BuysSelectedOffer)
{
    DevServer::OfflineShop& shop = server.Data.offlineShops.at(Brakka);
    shop.Items.assign(40,
                      {.OwnerId = Brakka, .PriceInfo = {1000}, .Item = {.Vnum = Potion, .Count = 1, .Attributes = {}}});
    for (uint32_t i = 0; i < 40; ++i)
        shop.Items[i].ItemId = i + 1;
    game.SendOfflineShopClick(shop.Vid());
    WaitForReplies();
    const auto window = Wait<PopupOfflineShop>();
    EXPECT_EQ(Text(*window, "ShopInventory/Header/TextTitle"), "Brakka's leftovers");
    EXPECT_TRUE(Part(*window, "ShopInventory/Pages/ButtonPage2")->Active());
    EXPECT_FALSE(Part(*window, "ShopInventory/Pages/ButtonPage3")->Active());
    EXPECT_FALSE(CanPress(*window, "Buttons/ButtonBuy"));
    Press(*window, "ShopInventory/Pages/ButtonPage2");
    Grid(*window).OfferTapped(37);
    ASSERT_TRUE(CanPress(*window, "Buttons/ButtonBuy"));
    Press(*window, "Buttons/ButtonBuy");
    EXPECT_EQ(Text(*window, "Dialogs/BuyDialog/Background/Count/Amount"), "1");
    const uint32_t before = player.GetItemCountById(Potion);
    Press(*window, "Dialogs/BuyDialog/Background/Buttons/ButtonOk");
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Potion), before + 1);
    EXPECT_FALSE(shop.Find(38));
    EXPECT_FALSE(CanPress(*window, "Buttons/ButtonBuy")) << "the button should be disabled after the purchase";

    connection->SetPoint(POINT_GOLD, 999);
    WaitForReplies();
    Grid(*window).OfferTapped(0);
    Press(*window, "Buttons/ButtonBuy");
    EXPECT_TRUE(IsRefused(*window));
    EXPECT_FALSE(Part(*window, "Dialogs/BuyDialog")->Active());
    windows->NotifyWorldEntered();
    EXPECT_FALSE(window) << "the window should close on another map";
}

TEST_F(OfflineShops, ServerCanCloseWindow)
{
    const auto window = OpenOwnShop();
    connection->Send(
        PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_ERROR, .ShopError = {{EnumOfflineShopError(40), false}}});
    WaitForReplies();
    EXPECT_TRUE(window);
    connection->Send(
        PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_ERROR, .ShopError = {{EnumOfflineShopError(40), true}}});
    WaitForReplies();
    EXPECT_FALSE(window);
}

TEST_F(OfflineShops, OffersOnlyUnchangedItemsAtFairPrices)
{
    connection->inventory.Give(Sword, 1);
    WaitForReplies();
    const int32_t cell = player.GetItemById(Sword).first,
                  price = MetaData::ItemData::GetEntityByKeyKey_Id(Sword)->GetSellPrice();
    auto window = OpenOwnShop();
    const auto offer = [&](std::string_view amount) {
        SelectInBag(*window, cell);
        Press(*window, "Buttons/ButtonShopSell");
        Enter(*window, amount);
    };
    offer("0");
    EXPECT_FALSE(IsRefused(*window));
    offer(std::to_string(price - 1));
    EXPECT_TRUE(IsRefused(*window));
    EXPECT_EQ(Model().GetTempItems().size(), 0u);
    offer(std::to_string(price));
    ASSERT_EQ(Model().GetTempItems().size(), 1u);
    EXPECT_EQ(Text(*window, "ShopInventory/Capacity"), "1/20");

    Grid(*window).OfferTapped(0);
    Press(*window, "Buttons/ButtonShopPrice");
    Press(*window, "Dialogs/PriceDialog/Background/Price/ButtonChange");
    Enter(*window, std::to_string(price * 10)); // replaces the old price instead of adding digits to it
    Press(*window, "Dialogs/PriceDialog/Background/Buttons/ButtonOk");
    EXPECT_EQ(Model().GetTempItems().at(0).PriceInfo.Gold, uint64_t(price) * 10);

    Put(cell, 20); // the cell has a better item now
    Press(*canvas->InChildren<PopupMain>(true), "Layers/Header/Menu/ButtonMenu");
    Press(*window, "Dialogs/ConfirmDialog/Dialog/Buttons/ButtonOk");
    EXPECT_TRUE(Model().GetTempItems().empty());
    WaitForReplies();
    EXPECT_FALSE(Model().IsMyShop());

    SelectInBag(*window, cell);
    Press(*window, "Buttons/ButtonShopSell");
    Put(cell, 3010); // the item changes while the price is typed
    Enter(*window, "9999999");
    EXPECT_TRUE(Model().GetTempItems().empty());
    Put(cell, Potion, 1);
    Model().AddTempItem({ItemPos(cell), {50}});
    Put(cell, Potion, 200);
    Model().DropChangedTempItems();
    EXPECT_TRUE(Model().GetTempItems().empty()) << "a stack that grew to 200 shouldn't keep the price of one";
}

TEST_F(OfflineShops, ShopHoldsTwentyItems)
{
    for (int32_t cell = 36; cell < 57; ++cell)
        Put(cell, Potion, 5);
    const auto window = OpenOwnShop();
    for (int32_t cell = 36; cell < 55; ++cell)
        Model().AddTempItem({ItemPos(cell), {1000}});
    ShopEvents::Instance().OfflineShopRefresh(false);
    EXPECT_EQ(Text(*window, "ShopInventory/Capacity"), "19/20");
    SelectInBag(*window, 55);
    Press(*window, "Buttons/ButtonShopSell");
    // Accepts the suggested price: that of the other potions.
    Press(*window, "Dialogs/MoneyDialog/Dialog/Buttons/ButtonOk");
    EXPECT_EQ(Text(*window, "ShopInventory/Capacity"), "<color=#ff0000>20/20</color>");
    SelectInBag(*window, 56);
    Press(*window, "Buttons/ButtonShopSell");
    EXPECT_FALSE(Part(*window, "Dialogs/MoneyDialog")->Active());
    EXPECT_EQ(Model().GetTempItems().size(), 20u);
}

TEST_F(OfflineShops, OwnerOpensShopRemovesItemAndCloses)
{
    connection->inventory.Give(Sword, 1);
    connection->inventory.Give(3010, 1);
    WaitForReplies();
    auto window = OpenOwnShop();
    for (const uint32_t item : {Sword, 3010u})
        Model().AddTempItem({ItemPos(player.GetItemById(item).first), {900'000}});
    ItemEvents::Instance().OnRefreshInventory();
    const auto askShell = [&](const char* dialog) {
        const Ref<Object> menu = canvas->InChildren<PopupMain>(true)->Host()->Find("Layers/Header/Menu");
        for (size_t i = 0; i < menu->ChildCount(); ++i)
            if (menu->Child(i)->Active()) menu->Child(i)->Get<Button>()->Click();
        Press(*window, dialog);
        WaitForReplies();
    };
    Part(*window, "ShopInventory/Header/InputShopTitle")->Get<InputField>()->Set("  ");
    askShell("Dialogs/ConfirmDialog/Dialog/Buttons/ButtonOk");
    EXPECT_TRUE(IsRefused(*window)) << "a shop without a name should be refused";
    Part(*window, "ShopInventory/Header/InputShopTitle")->Get<InputField>()->Set(" Arven's ");
    askShell("Dialogs/ConfirmDialog/Dialog/Buttons/ButtonOk");
    ASSERT_TRUE(Model().IsMyShop());
    window = Wait<PopupOfflineShopBuilder>();
    EXPECT_EQ(Part(*window, "ShopInventory/Header/InputShopTitle")->Get<InputField>()->Value(), "Arven's");
    EXPECT_TRUE(Part(*window, "ShopInventory/Time")->Active());

    Grid(*window).OfferTapped(0);
    Press(*window, "Buttons/ButtonShopDelete");
    ShopEvents::Instance().OfflineShopRefresh(true); // somebody buys something else meanwhile
    Press(*window, "Dialogs/ConfirmDialog/Dialog/Buttons/ButtonOk");
    WaitForReplies();
    EXPECT_EQ(Model().GetMyShop().Items.size(), 1u);
    askShell("Dialogs/ConfirmDialog/Dialog/Buttons/ButtonOk");
    EXPECT_TRUE(Model().IsBuilding());

    server.Data.offlineShops.at(connection->Id()).Earned = 1500;
    connection->Command("ShowOfflineShop");
    WaitForReplies();
    const auto safebox = Wait<PopupOfflineShopSafebox>();
    WaitForReplies();
    EXPECT_EQ(Text(*safebox, "ShopInventory/Header/Gold/Amount"), "1.500");
    Grid(*safebox).OfferTapped(0);
    Frames(1, 0.01);
    TapTwice(MiddleOf(Part(*safebox, "Buttons/Row/ButtonTakeItem")));
    EXPECT_FALSE(Part(*safebox, "Dialogs/MoneyDialog")->Active()) << "the second tap shouldn't take the gold";
    Press(*safebox, "Buttons/Row/ButtonTakeMoney");
    const int64_t gold = player.GetGoldAmount();
    Enter(*safebox, "9999");
    WaitForReplies();
    EXPECT_EQ(player.GetGoldAmount(), gold + 1500);
    EXPECT_EQ(Model().GetSafebox().Items.size(), 1u);
    EXPECT_FALSE(CanPress(*safebox, "Buttons/Row/ButtonTakeMoney"));
}

// The server refuses the new shop, then opens it. The open window must show each change.
TEST_F(OfflineShops, OpenWindowFollowsServer)
{
    Put(36, Potion, 5);
    const auto window = OpenOwnShop();
    const Ref<Object> menu = canvas->InChildren<PopupMain>(true)->Host()->Find("Layers/Header/Menu");
    const auto state = [&] {
        const Ref<InputField> title = Part(*window, "ShopInventory/Header/InputShopTitle")->Get<InputField>();
        return fmt::format("{} {}{} {}{}", Text(*window, "ShopInventory/Capacity"),
                           menu->Child(0)->Active() ? "open" : "", menu->Child(1)->Active() ? "close" : "",
                           title->Interactable ? "any name" : "", title->Value());
    };
    Model().AddTempItem({ItemPos(36), {1000}});
    ShopEvents::Instance().OfflineShopRefresh(false);
    EXPECT_EQ(state(), "1/20 open any name");
    connection->Send(
        PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_ERROR, .ShopError = {{ERROR_CANNOT_CREATE_SHOP}}});
    WaitForReplies();
    EXPECT_EQ(state(), "0/20 open any name");
    const OfflineshopItemInfo offer{
        .OwnerId = 1, .ItemId = 2, .PriceInfo = {1000}, .Item = {.Vnum = Potion, .Count = 1, .Attributes = {}}};
    connection->Send(PacketGCNewOfflineshop{.SubHeader = SUBHEADER_GC_SHOP_REFRESH_OWNER,
                                            .ShopOpenOwner = {{{.Name = "Arven@Herbs", .Count = 1}, {offer}}}});
    WaitForReplies();
    EXPECT_EQ(state(), "1/20 close Herbs");
}

TEST_F(OfflineShops, SafeboxIsRequestedWhileShown)
{
    connection->Leave<PacketCGNewOfflineshop>();
    windows->OpenPopup(EnumMainMenu::OfflineShopRemote, EnumSubMenu::OfflineShopSafebox);
    Wait<PopupOfflineShopSafebox>();
    const auto tab = [this](const char* name) {
        canvas->InChildren<PopupMain>(true)->Host()->Find("Layers/ToggleList")->Find(name)->Get<Toggle>()->Set(true);
        Frames(2, 0.01);
    };
    tab("Toggle0");
    Wait<PopupOfflineShopFilter>();
    tab("Toggle1");
    const auto asked = [this] {
        connection->Leave<PacketCGPong>();
        connection->Ping();
        auto& requests = connection->Unanswered;
        EXPECT_TRUE(FramesUntil([&] { return !requests.empty() && requests.back()->OpCode == PacketCGPong::Header; }));
        std::vector<EnumNewOfflineshopSubHeader> all;
        for (const auto& request : requests)
            if (request->OpCode == PacketCGNewOfflineshop::Header)
                all.push_back(request->As<PacketCGNewOfflineshop>()._subHeader);
        requests.clear();
        return all;
    };
    EXPECT_THAT(asked(), testing::ElementsAre(SUBHEADER_CG_SHOP_SAFEBOX_OPEN, SUBHEADER_CG_SHOP_SAFEBOX_CLOSE,
                                              SUBHEADER_CG_SHOP_SAFEBOX_OPEN));
    windows->ClosePopup();
    Frames(1, 0.01);
    EXPECT_THAT(asked(), testing::ElementsAre(SUBHEADER_CG_SHOP_SAFEBOX_CLOSE));
}
