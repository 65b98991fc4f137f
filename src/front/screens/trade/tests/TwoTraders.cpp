#include "controls/WorldTouch.h"
#include "model/GameOfflineShop.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "screens/chat/PanelChat.h"
#include "screens/items/tests/SecondPlayer.h"
#include "screens/market/tests/MarketTest.h"
#include "screens/trade/PopupExchange.h"
#include "screens/trade/PopupPrivateShopBuilder.h"
#include "testing/Fakes.h"
#include "testing/Fingers.h"
#include "ui/slots/MouseController.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001, Sword = 19, PetEgg = 55001;

// The player, Arven, trades with a second client, Selka, in several ways. Items and gold must change hands exactly
// once.
struct TwoTraders : MarketTest
{
    void SetUp() override
    {
        MarketTest::SetUp();
        selka.emplace(*this);
        selka->connection->SetPoint(POINT_GOLD, 100'000);
        selka->connection->inventory.Put(PetEgg, 1);
        WaitForReplies();
    }
    Ref<MainWindows> OpenWindows() override
    {
        API::RemoteConfig::Create(config);
        return MainWindows::OpenOnly(canvas, {&AddServerCommandWindows, &AddChatWindows, &AddTradeWindows,
                                              &AddMarketWindows, &AddCraftingWindows, &AddEventWindows});
    }

    // ---- Selka's side
    DevServer::ItemContainer& SelkasBag() const { return *selka->connection->inventory.ContainerOf(INVENTORY); }
    ItemPos FindSelkasItem(uint32_t itemId) const
    {
        for (const auto& [cell, item] : SelkasBag().Items)
            if (item.Vnum == itemId) return ItemPos(cell);
        return {};
    }
    int32_t SelkasGold() const { return selka->connection->Point(POINT_GOLD); }
    void RequestExchange() { selka->Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_START, hero.VID}); }
    void AcceptAsSelka() { selka->Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ACCEPT}); }

    bool IsExchangeOpen() const { return windows->IsOpen<PopupExchange>(); }
    static UIGridSlotList& Slots(const Component& window, const char* path)
    {
        return *Part(window, path)->Get<UIGridSlotList>();
    }

    TemporaryFolder folder; // for the pictures of mails
    API::RemoteConfig config;
    std::optional<SecondPlayer> selka;
};
}

TEST_F(TwoTraders, ChangedOfferRevokesAcceptance)
{
    RequestExchange();
    ASSERT_TRUE(FramesUntil([&] { return IsExchangeOpen(); }));
    const PopupExchange& window = windows->Get<PopupExchange>();
    const auto isAccepted = [&](const char* offer) {
        return Part(window, offer)->Find("Accepted")->Get<Toggle>()->On();
    };
    selka->Send(
        PacketCGExchange{._subheader = EXCHANGE_SUBHEADER_CG_ITEM_ADD, ._arg2 = 0, ._pos = FindSelkasItem(PetEgg)});
    ASSERT_TRUE(
        FramesUntil([&] { return Slots(window, "Window/OfferTarget/Slots").GetSlot(0)->GetItemIndex() == PetEgg; }));
    AcceptAsSelka();
    ASSERT_TRUE(FramesUntil([&] { return isAccepted("Window/OfferTarget"); }));

    const uint32_t potions = player.GetItemCountById(RedPotion);
    Slots(window, "Window/Bag/Slots").UseSlotEvent(player.GetItemById(RedPotion).first);
    WaitForReplies();
    EXPECT_FALSE(isAccepted("Window/OfferTarget")) << "a changed offer should revoke Selka's acceptance";
    Press(window, "Window/ButtonAccept");
    WaitForReplies();
    EXPECT_TRUE(IsExchangeOpen());
    AcceptAsSelka();
    ASSERT_TRUE(FramesUntil([&] { return !IsExchangeOpen(); }));
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(PetEgg), 1u);
    EXPECT_EQ(player.GetItemCountById(RedPotion), 0u);
    EXPECT_EQ(SelkasBag().Count(PetEgg), 0);
    EXPECT_GE(uint32_t(SelkasBag().Count(RedPotion)), potions);
}

// ---- an exchange that interrupts typing. The next keys must do nothing, and the typed text must be kept.

namespace
{
struct InterruptedTyping : TwoTraders
{
    void SetUp() override
    {
        TwoTraders::SetUp();
        canvas->Add<PlayerKeys>();
        RunFor(1.1); // if another test of this process has ended while typing, keys are still ignored
    }
    bool DoesQuickSlotKeyWork() // the key drinks a potion
    {
        const uint32_t potions = player.GetItemCountById(RedPotion);
        PressKey(Key::D1);
        WaitForReplies();
        return player.GetItemCountById(RedPotion) < potions;
    }
    bool DoesChatKeyWork()
    {
        PressKey(Key::Enter);
        RunFor(0.5);
        return windows->IsOpen<PanelChat>();
    }
    void StartExchange()
    {
        RequestExchange();
        EXPECT_TRUE(FramesUntil([&] { return IsExchangeOpen(); }));
        RunFor(0.2);
    }
    void EndExchange()
    {
        selka->Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_CANCEL});
        EXPECT_TRUE(FramesUntil([&] { return !IsExchangeOpen(); }));
        RunFor(0.2);
    }
};
}

TEST_F(InterruptedTyping, ChatKeepsItsText)
{
    EXPECT_TRUE(DoesChatKeyWork());
    Type("wait for m");
    StartExchange();
    EXPECT_FALSE(DoesQuickSlotKeyWork());
    EXPECT_FALSE(DoesChatKeyWork());
    EndExchange();
    EXPECT_FALSE(DoesQuickSlotKeyWork()) << "keys should be ignored right after the exchange";
    EXPECT_FALSE(DoesChatKeyWork());
    RunFor(1.2);
    EXPECT_TRUE(DoesQuickSlotKeyWork());
    EXPECT_TRUE(DoesChatKeyWork());
    EXPECT_EQ(Part(windows->Get<PanelChat>(), "Window/General/Input")->Get<InputField>()->Value(), "wait for m");
}

TEST_F(InterruptedTyping, DigitsOfGoldUseNoPotion)
{
    StartExchange();
    Press(windows->Get<PopupExchange>(), "Window/OfferSelf/Gold");
    Type("4");
    EndExchange();
    EXPECT_FALSE(DoesQuickSlotKeyWork()) << "the player may still be typing the amount of gold";
    RunFor(1.2);
    EXPECT_TRUE(DoesQuickSlotKeyWork());
}

TEST_F(InterruptedTyping, ExchangeTakesFocusFromMarket)
{
    const Ref<Object> level = Part(*OpenMarket(), "ImageBackground/Search/Rows/Level");
    level->Find("Toggle")->Get<Toggle>()->Set(true);
    level->Find("Min")->Get<InputField>()->Focus();
    StartExchange();
    EXPECT_FALSE(DoesQuickSlotKeyWork());
    Tap(Part(windows->Get<PopupExchange>(), "Window/OfferSelf"));
    EXPECT_FALSE(DoesChatKeyWork()) << "the chat shouldn't cover the offers";
    PressKey(Key::Back);
    EXPECT_FALSE(IsExchangeOpen());
}

// A busy player keeps the open window.
TEST_F(TwoTraders, ExchangeIsRefusedWhileStorageIsOpen)
{
    game.SendChatPacket("/safebox_password 000000", CHAT_TYPE_TALKING);
    WaitForReplies();
    RequestExchange();
    selka->WaitFor<PacketGCChat>([](const auto& chat) { return chat.Message == "<{SAY_BUSY}{Arven}>"; });
    game.SendChatPacket("/safebox_close", CHAT_TYPE_TALKING);
    WaitForReplies();
    EXPECT_FALSE(IsExchangeOpen());
    RequestExchange();
    EXPECT_TRUE(FramesUntil([&] { return IsExchangeOpen(); }));
}

// Selka sees the stall that the player has opened, and buys from it.
TEST_F(TwoTraders, StallSellsToOtherPlayer)
{
    const auto sellPotions = [this](const char* firstDigitOfPrice) { // two zeros follow
        connection->SendCommand("OpenPrivateShop");
        const auto stall = WaitForWindow<PopupPrivateShopBuilder>();
        const int32_t bagCell = player.GetItemById(RedPotion).first, stallCell = 4;
        MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, bagCell, int32_t(RedPotion), 1);
        Slots(*stall, "OtherInventory/Slots").SelectEmptySlotEvent(stallCell);
        for (const char* button : {firstDigitOfPrice, "Pad/Button0", "Pad/Button0", "Buttons/ButtonOk"})
            Press(*stall, fmt::format("PopupDialogMoney/Dialog/{}", button));
        Press(*stall, "Buttons/ButtonOk");
        WaitForReplies();
    };
    const auto shownCapacity = [this] {
        return Text(*WaitForWindow<PopupOfflineShopBuilder>(), "ShopInventory/Capacity");
    };
    const int32_t selkasPotions = SelkasBag().Count(RedPotion),
                  soldPotions = int32_t(player.GetItemCountById(RedPotion));
    sellPotions("Pad/Button9");
    EXPECT_EQ(player.GetItemCountById(RedPotion), 0u);
    EXPECT_EQ(shownCapacity(), "1/20") << "the owner should see the new shop";

    const auto sign = selka->WaitFor<PacketGCNewOfflineshop>([](const auto& packet) {
        return packet.SubHeader == SUBHEADER_GC_INSERT_SHOP_ENTITY &&
               packet.InsertShopEntity->Name.starts_with("Arven@");
    });
    selka->Send(PacketCGNewOfflineshop::SendOpenShop(sign.InsertShopEntity->VID));
    const auto shop = selka->WaitFor<PacketGCNewOfflineshop>(
        [](const auto& packet) { return packet.SubHeader == SUBHEADER_GC_SHOP_OPEN; });
    const OfflineshopItemInfo offer = shop.ShopOpen->Items.at(0);

    connection->inventory.Put(RedPotion, 1);
    WaitForReplies();
    sellPotions("Pad/Button5");
    EXPECT_EQ(shownCapacity(), "2/20");
    const auto buyRequest = PacketCGNewOfflineshop::SendBuyItem(offer.OwnerId, offer.ItemId, {900}, RedPotion, false);
    selka->Send(buyRequest);
    selka->Send(buyRequest); // two requests at once: only one may succeed
    ASSERT_TRUE(FramesUntil([&] { return shownCapacity() == "1/20"; }));
    EXPECT_EQ(SelkasGold(), 100'000 - 900);
    EXPECT_EQ(SelkasBag().Count(RedPotion), selkasPotions + soldPotions);
    EXPECT_EQ(server.GameWorld.offlineShops.at(connection->Id()).Earned, 900u);
}

TEST_F(TwoTraders, MarketFindsOtherPlayersOffer)
{
    constexpr uint32_t Price = 12'345;
    const uint32_t selkasId = selka->connection->Id();
    const auto selkasShop = [&]() -> const DevServer::OfflineShop& { return server.GameWorld.offlineShops[selkasId]; };
    selka->connection->inventory.Put(Sword, 1);
    selka->Send(PacketCGNewOfflineshop::SendShopCreate({.Name = "Old iron"}, {{FindSelkasItem(Sword), {Price}}}));
    ASSERT_TRUE(FramesUntil([&] { return selkasShop().IsOpen(); }));

    const auto market = OpenMarket();
    const auto filter = Part(*market, "ImageBackground")->Get<MarketFilter>();
    const auto offers =
        Part(*market, "ImageBackground/Result/Seen/Offers/List")->Get<ListViewOfflineShopSearchResult>();
    Press(*market, "ImageBackground/Search/ButtonSearch");
    ASSERT_TRUE(FramesUntil([&] { return filter->SearchButton().Interactable && offers->DataSource()->Count(); }));

    const int64_t gold = player.GetGoldAmount();
    game.SendOfflineShopBuyItem(selkasId, selkasShop().Items.at(0).ItemId, Price, Sword, /*isSearch=*/true);
    WaitForReplies();
    EXPECT_EQ(player.GetGoldAmount(), gold - Price);
    selka->WaitFor<PacketGCChat>(
        [](const auto& chat) { return chat.Message == fmt::format("OfflineShop_NotifySoldItem Arven {}", Sword); });
    EXPECT_EQ(selkasShop().Earned, Price);
}
