#include "controls/WorldTouch.h"
#include "model/GameOfflineShop.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "screens/chat/PanelChat.h"
#include "screens/events/PopupAttendance.h"
#include "screens/events/PopupMailBoxNew.h"
#include "screens/items/tests/SecondPlayer.h"
#include "screens/market/tests/MarketTest.h"
#include "screens/trade/PopupExchange.h"
#include "screens/trade/PopupPrivateShopBuilder.h"
#include "testing/Fakes.h"
#include "testing/Fingers.h"
#include "ui/slots/MouseController.h"
#include "webapi/ApiDecryption.h"
#include "webapi/DailyEvents.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Potion = 27001, Sword = 19, Egg = 55001, Stone = 28030;

// The player trades with Selka, a second client, in several ways. Items and gold must change hands exactly once.
struct TwoTraders : MarketTest
{
    void SetUp() override
    {
        MarketTest::SetUp();
        selka.emplace(*this);
        selka->connection->SetPoint(POINT_GOLD, 100'000);
        selka->connection->Give(Egg, 1);
        WaitForReplies();
    }
    Ref<MainWindows> OpenWindows() override
    {
        API::RemoteConfig::Create(config);
        return MainWindows::OpenOnly(canvas, {&AddServerCommandWindows, &AddChatWindows, &AddTradeWindows,
                                              &AddMarketWindows, &AddCraftingWindows, &AddEventWindows});
    }
    DevServer::ItemContainer& Hers() const { return *selka->connection->ContainerOf(INVENTORY); }
    ItemPos HerItem(uint32_t vnum) const
    {
        const auto found = std::ranges::find(Hers().Items, vnum, [](const auto& entry) { return entry.second.Vnum; });
        return found == Hers().Items.end() ? ItemPos() : ItemPos(found->first);
    }
    int32_t HerGold() const { return selka->connection->Point(POINT_GOLD); }
    bool Waits(const std::function<bool()>& until) const { return FramesUntil(until); }
    static UIGridSlotList& Slots(const Component& window, const char* path)
    {
        return *Part(window, path)->Get<UIGridSlotList>();
    }

    OwnFolder folder; // for the pictures of mails
    API::RemoteConfig config;
    std::optional<SecondPlayer> selka;
};
}

TEST_F(TwoTraders, ChangedOfferRevokesAcceptance)
{
    selka->Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_START, hero.VID});
    ASSERT_TRUE(Waits([&] { return windows->IsOpen<PopupExchange>(); }));
    const PopupExchange& window = windows->Get<PopupExchange>();
    selka->Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ITEM_ADD, 0, 0, HerItem(Egg)});
    ASSERT_TRUE(Waits([&] { return Slots(window, "Window/OfferTarget/Slots").GetSlot(0)->GetItemIndex() == Egg; }));
    selka->Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ACCEPT});
    const auto hasAccepted = [&](const char* side) {
        return Part(window, side)->Find("Accepted")->Get<Toggle>()->On();
    };
    ASSERT_TRUE(Waits([&] { return hasAccepted("Window/OfferTarget"); }));

    const uint32_t potions = player.GetItemCountById(Potion);
    Slots(window, "Window/Bag/Slots").UseSlotEvent(player.GetItemById(Potion).first);
    WaitForReplies();
    EXPECT_FALSE(hasAccepted("Window/OfferTarget")) << "a changed offer should revoke Selka's acceptance";
    Press(window, "Window/ButtonAccept");
    WaitForReplies();
    EXPECT_TRUE(windows->IsOpen<PopupExchange>());
    selka->Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_ACCEPT});
    ASSERT_TRUE(Waits([&] { return !windows->IsOpen<PopupExchange>(); }));
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(Egg), 1u);
    EXPECT_EQ(player.GetItemCountById(Potion), 0u);
    EXPECT_EQ(Hers().Count(Egg), 0);
    EXPECT_GE(uint32_t(Hers().Count(Potion)), potions);
}

// If a trade interrupts typing, the next keys must do nothing, and the typed text must be kept.
TEST_F(TwoTraders, TradeInterruptsTypingSafely)
{
    canvas->Add<PlayerKeys>();
    const auto drinks = [this] {
        const uint32_t before = player.GetItemCountById(Potion);
        PressKey(Key::D1);
        WaitForReplies();
        return player.GetItemCountById(Potion) < before;
    };
    const auto trade = [&](bool isOn) {
        selka->Send(PacketCGExchange{isOn ? EXCHANGE_SUBHEADER_CG_START : EXCHANGE_SUBHEADER_CG_CANCEL, hero.VID});
        EXPECT_TRUE(Waits([&] { return windows->IsOpen<PopupExchange>() == isOn; }));
        Frames(2);
    };
    const auto opensChat = [this] {
        PressKey(Key::Enter);
        Frames(5);
        return windows->IsOpen<PanelChat>();
    };
    EXPECT_TRUE(opensChat());
    Type("wait for m");
    trade(true);
    EXPECT_FALSE(drinks() || opensChat());
    trade(false);
    EXPECT_FALSE(drinks() || opensChat()) << "keys should be ignored right after the trade";
    Frames(12);
    EXPECT_TRUE(drinks());
    EXPECT_TRUE(opensChat());
    EXPECT_EQ(Part(windows->Get<PanelChat>(), "Window/General/Input")->Get<InputField>()->Value(), "wait for m");
    PressKey(Key::Back);

    trade(true);
    Press(windows->Get<PopupExchange>(), "Window/OfferSelf/Gold");
    Type("4");
    trade(false);
    EXPECT_FALSE(drinks()) << "a key meant for the amount of gold should be ignored";
    Frames(12);
    EXPECT_TRUE(drinks());

    const Ref<Object> level = Part(*OpenMarket(), "ImageBackground/Search/Rows/Level");
    level->Find("Toggle")->Get<Toggle>()->Set(true);
    level->Find("Min")->Get<InputField>()->Focus();
    trade(true);
    EXPECT_FALSE(drinks());
    Tap(Part(windows->Get<PopupExchange>(), "Window/OfferSelf"));
    EXPECT_FALSE(opensChat()) << "the chat shouldn't cover the offers";
    PressKey(Key::Back);
    EXPECT_FALSE(windows->IsOpen<PopupExchange>());
}

// A busy player keeps the open window.
TEST_F(TwoTraders, TradeIsRefusedWhileStorageIsOpen)
{
    const auto ask = [this] { selka->Send(PacketCGExchange{EXCHANGE_SUBHEADER_CG_START, hero.VID}); };
    game.SendChatPacket("/safebox_password 000000", CHAT_TYPE_TALKING);
    WaitForReplies();
    ask();
    selka->WaitFor<PacketGCChat>([](const auto& told) { return told.Message == "<{SAY_BUSY}{Arven}>"; });
    game.SendChatPacket("/safebox_close", CHAT_TYPE_TALKING);
    WaitForReplies();
    EXPECT_FALSE(windows->IsOpen<PopupExchange>());
    ask();
    EXPECT_TRUE(Waits([&] { return windows->IsOpen<PopupExchange>(); }));
}

// Selka sees the stall that the player has opened, and buys from it.
TEST_F(TwoTraders, StallSellsToOtherPlayer)
{
    const auto layOut = [this](const char* price) {
        connection->Command("OpenPrivateShop");
        const auto stall = Wait<PopupPrivateShopBuilder>();
        const int32_t cell = player.GetItemById(Potion).first;
        MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, cell, int32_t(Potion), 1);
        Slots(*stall, "OtherInventory/Slots").SelectEmptySlotEvent(4);
        for (const char* key : {price, "Pad/Button0", "Pad/Button0", "Buttons/ButtonOk"})
            Press(*stall, fmt::format("PopupDialogMoney/Dialog/{}", key));
        Press(*stall, "Buttons/ButtonOk");
        WaitForReplies();
    };
    const int32_t before = Hers().Count(Potion), pieces = int32_t(player.GetItemCountById(Potion));
    layOut("Pad/Button9");
    EXPECT_EQ(player.GetItemCountById(Potion), 0u);
    EXPECT_EQ(Text(*Wait<PopupOfflineShopBuilder>(), "ShopInventory/Capacity"), "1/20")
        << "the owner should see the new shop";
    const auto sign = selka->WaitFor<PacketGCNewOfflineshop>([](const auto& told) {
        return told.SubHeader == SUBHEADER_GC_INSERT_SHOP_ENTITY && told.InsertShopEntity->Name.starts_with("Arven@");
    });
    selka->Send(PacketCGNewOfflineshop::SendOpenShop(sign.InsertShopEntity->VID));
    const auto isShown = [](const auto& told) { return told.SubHeader == SUBHEADER_GC_SHOP_OPEN; };
    const OfflineshopItemInfo offer = selka->WaitFor<PacketGCNewOfflineshop>(isShown).ShopOpen->Items.at(0);
    const auto buy = PacketCGNewOfflineshop::SendBuyItem(offer.OwnerId, offer.ItemId, {900}, Potion, false);

    connection->Give(Potion, 1);
    WaitForReplies();
    layOut("Pad/Button5");
    EXPECT_EQ(Text(*Wait<PopupOfflineShopBuilder>(), "ShopInventory/Capacity"), "2/20");
    selka->Send(buy);
    selka->Send(buy); // two requests at once: only one may succeed
    ASSERT_TRUE(Waits([&] { return Text(*Wait<PopupOfflineShopBuilder>(), "ShopInventory/Capacity") == "1/20"; }));
    EXPECT_EQ(HerGold(), 100'000 - 900);
    EXPECT_EQ(Hers().Count(Potion), before + pieces);
    EXPECT_EQ(server.Data.offlineShops.at(connection->Id()).Earned, 900u);
}

TEST_F(TwoTraders, MarketFindsOtherPlayersOffer)
{
    selka->connection->Give(Sword, 1);
    selka->Send(PacketCGNewOfflineshop::SendShopCreate({.Name = "Old iron"}, {{HerItem(Sword), {12'345}}}));
    ASSERT_TRUE(Waits([&] { return server.Data.offlineShops[selka->connection->Id()].IsOpen(); }));
    const auto market = OpenMarket();
    const auto filter = Part(*market, "ImageBackground")->Get<MarketFilter>();
    Press(*market, "ImageBackground/Search/ButtonSearch");
    const auto offers =
        Part(*market, "ImageBackground/Result/Seen/Offers/List")->Get<ListViewOfflineShopSearchResult>();
    ASSERT_TRUE(Waits([&] { return filter->SearchButton().Interactable && offers->DataSource()->Count(); }));
    const int64_t gold = player.GetGoldAmount();
    game.SendOfflineShopBuyItem(selka->connection->Id(),
                                server.Data.offlineShops[selka->connection->Id()].Items.at(0).ItemId, 12'345, Sword,
                                true);
    WaitForReplies();
    EXPECT_EQ(player.GetGoldAmount(), gold - 12'345);
    selka->WaitFor<PacketGCChat>(
        [](const auto& told) { return told.Message == fmt::format("OfflineShop_NotifySoldItem Arven {}", Sword); });
    EXPECT_EQ(server.Data.offlineShops[selka->connection->Id()].Earned, 12'345u);
}

// Items from the web services arrive in the bag exactly once.
TEST_F(TwoTraders, MailAndRewardsArriveOnce)
{
    API::ApiDecryption::Initialize(API::WebSettings::Current().PassPhrase);
    game.SendChatPacket("/in_game_mall", CHAT_TYPE_TALKING);
    WaitForReplies();
    ASSERT_TRUE(player.GetMallUrlParameters().IsValid());
    const uint32_t potions = player.GetItemCountById(Potion);
    windows->OpenPopup(EnumMainMenu::MailBox, EnumSubMenu::MailBox);
    const auto mails = Wait<PopupMailBoxNew>();
    const auto claim = Part(*mails, "Detail/Reward/ButtonClaim")->Get<Button>();
    ASSERT_TRUE(Waits([&] { return Part(*mails, "Detail")->Active() && claim->Interactable; }));
    claim->Click();
    EXPECT_TRUE(Waits([&] { return player.GetItemCountById(Potion) == potions + 20; }));
    windows->ClosePopup();

    const auto ask = [this](const auto& service) {
        service->Run();
        EXPECT_TRUE(Waits([&] { return service->status() == API::kStatus_Finished; }));
        WaitForReplies();
        return service->isAllOK();
    };
    const int64_t gold = player.GetGoldAmount();
    for (int times = 0; times < 2; ++times)
        EXPECT_TRUE(ask(std::make_shared<API::DailyEventPurchaseService>(2)));
    EXPECT_EQ(player.GetGoldAmount(), gold - 50'000) << "the event should be paid only once";
    EXPECT_TRUE(ask(std::make_shared<API::DailyEventClaimService>(2, 7)));
    EXPECT_FALSE(ask(std::make_shared<API::DailyEventClaimService>(2, 7)));
    EXPECT_EQ(player.GetItemCountById(27002), 50u);
    while (connection->Give(Stone, 1))
    {
    }
    EXPECT_FALSE(ask(std::make_shared<API::DailyEventClaimService>(1, 1)))
        << "a claim without room in the bag should fail";
    connection->Take(ItemPos(player.GetItemById(Stone).first));
    EXPECT_TRUE(ask(std::make_shared<API::DailyEventClaimService>(1, 1))) << "the reward shouldn't be lost";

    const Ref<Object> calendar = windows->Open<PopupAttendance::PopupAttendance>().Host();
    const auto mark = calendar->Find("Window/Calendar/ButtonMark")->Get<Button>();
    const auto hasLoaded = [&] { return !calendar->Find("Window/Loading")->Active(); };
    Frames(1, 0.01);
    ASSERT_TRUE(Waits(hasLoaded));
    mark->Click();
    ASSERT_TRUE(Waits([&] { return !mark->Interactable && hasLoaded(); }));
    calendar->Find("Window/Tabs/Rewards")->Get<Button>()->Click();
    Frames(2, 0.01);
    for (const auto& row :
         calendar->Find("Window/Rewards/List")->AllInChildren<PopupAttendance::ListViewAttendanceRewardItemComponent>())
        if (Text(*row, "Days/Text") == "1") Press(*row, "ButtonClaim");
    EXPECT_TRUE(Waits([&] { return player.GetItemCountById(Potion) == potions + 30; }));
}
