#include "TradeTest.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/PopupEvents.h"
#include "screens/trade/PopupEventTrade.h"
#include "screens/trade/PopupExchange.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001, Sword = 10, GiftBox = 50010;
constexpr uint32_t BottledShadow = 27302; // can't be given away

// The window of an exchange. The test plays the server: it records the requests and sends the replies itself.
struct Exchanges : TradeTest
{
    void SetUp() override
    {
        TradeTest::SetUp();
        window = OpenScreen<PopupExchange>(canvas);
        ExchangeEvents::Instance().EventExchangeStart.Add(*window, [this] { window->Open(); });
        StartExchange();
        bag = window->Host()->Find("Window/Bag")->Get<UIInventory>();
    }
    void SendToClient(const PacketGCExchange& packet)
    {
        connection->Send(packet);
        WaitForReplies();
    }
    // The player is also the partner.
    void StartExchange() { SendToClient({.Subheader = EXCHANGE_SUBHEADER_GC_START, .Arg1 = hero.VID}); }
    void AddPotions(bool isMe, int32_t cell, uint32_t count)
    {
        SendToClient({.Subheader = EXCHANGE_SUBHEADER_GC_ITEM_ADD,
                      .IsMe = isMe,
                      .Arg1 = RedPotion,
                      .Arg2 = ItemPos(cell),
                      .Arg3 = count});
    }
    void SetAccepted(bool isMe, bool isAccepted)
    {
        SendToClient({.Subheader = EXCHANGE_SUBHEADER_GC_ACCEPT, .IsMe = isMe, .Arg1 = isAccepted});
    }
    UIGridSlotList& OwnOffer() const { return Slots(*window, "Window/OfferSelf/Slots"); }
    Button& AcceptButton() const { return ButtonAt(*window, "Window/ButtonAccept"); }
    bool IsMarkedAsAccepted(const char* offer) const
    {
        return window->Host()->Find(offer)->Find("Accepted")->Get<Toggle>()->On();
    }

    Ref<PopupExchange> window;
    Ref<UIInventory> bag;
};

using PlayedExchanges = ItemScreenTest; // with a server that replies
}

TEST_F(Exchanges, EachItemGetsItsOwnCell)
{
    SetItem(0, RedPotion, 5);
    SetItem(1, BottledShadow);
    SetItem(2, RedPotion);
    SetItem(3, Sword);
    bag->UseSlotEvent(0);
    bag->UseSlotEvent(2);
    EXPECT_EQ(TakeRequests(), "add 0 to 0;add 2 to 1;") << "the first cell is taken even before the server replies";
    DragAndDrop(0, OwnOffer(), 3);
    DragAndDrop(2, OwnOffer(), 3);
    DragAndDrop(3, OwnOffer(), 11);
    EXPECT_EQ(TakeRequests(), "add 0 to 3;add 2 to 2;add 3 to 4;")
        << "an item that doesn't fit should get another cell";
    DragAndDrop(1, OwnOffer(), 3);
    EXPECT_EQ(TakeRequests(), "") << "an item that can't be given away should be refused";
}

TEST_F(Exchanges, BagDisablesOfferedItem)
{
    SetItem(0, RedPotion, 5);
    bag->UseSlotEvent(0);
    TakeRequests();
    for (int32_t cell = 0; cell < int32_t(GameExchange::EXCHANGE_ITEM_MAX_NUM); ++cell)
        AddPotions(true, cell, uint32_t(cell + 1));
    EXPECT_FALSE(OwnOffer().GetSlot(0)->Host()->Find("Count")->Active()) << "a single item needs no number";
    EXPECT_TRUE(OwnOffer().GetSlot(1)->Host()->Find("Count")->Active());
    EXPECT_TRUE(bag->GetGridSlot()->GetSlot(0)->IsDisabled());
    bag->UseSlotEvent(0);
    EXPECT_EQ(TakeRequests(), "add 0 to 255;") << "no cell is free, so the server has to refuse the item";
}

TEST_F(Exchanges, GoldCanBeOfferedOnce)
{
    std::string dialogs;
    ExchangeEvents::Instance().EventDialogMoneyOpen.Add(
        *window, [&](const std::function<void(uint64_t)>& ok, const ClickAction&, uint64_t, int64_t max) {
            dialogs += fmt::format("up to {};", max);
            ok(100);
        });
    PopupEvents::Instance().EventErrorMessage.Add(*window, [&](const std::string& text) { dialogs += text; });
    Button& goldButton = ButtonAt(*window, "Window/OfferSelf/Gold");
    goldButton.Click();
    EXPECT_EQ(TakeRequests(), "add 100 gold;");
    SendToClient({.Subheader = EXCHANGE_SUBHEADER_GC_ELK_ADD, .IsMe = true, .Arg1 = 100});
    goldButton.Click();
    EXPECT_EQ(TakeRequests(), "");
    EXPECT_EQ(dialogs, "up to 250000;You can offer gold only once in a trade."); // all gold of the player
}

TEST_F(Exchanges, PlayerCanAcceptAgainAfterChange)
{
    AcceptButton().Click();
    EXPECT_EQ(TakeRequests(), "accept;");
    EXPECT_TRUE(IsMarkedAsAccepted("Window/OfferSelf"));
    SetAccepted(false, true);
    SetAccepted(true, false);
    EXPECT_FALSE(IsMarkedAsAccepted("Window/OfferSelf"));
    EXPECT_TRUE(IsMarkedAsAccepted("Window/OfferTarget"));
    AcceptButton().Click();
    EXPECT_EQ(TakeRequests(), "accept;");
}

TEST_F(Exchanges, NextExchangeBeginsEmpty)
{
    AddPotions(true, 1, 2);
    SendToClient({.Subheader = EXCHANGE_SUBHEADER_GC_ELK_ADD, .IsMe = true, .Arg1 = 100});
    AcceptButton().Click();
    TakeRequests();
    ButtonAt(*window, "Window/Close").Click();
    EXPECT_EQ(TakeRequests(), "cancel;");
    EXPECT_EQ(GameExchange::Instance().Self.Gold, 0u);
    StartExchange();
    EXPECT_FALSE(OwnOffer().GetSlot(1)->IsItem());
    EXPECT_TRUE(AcceptButton().Interactable);
}

TEST_F(Exchanges, TapRightAfterChangeIsIgnored)
{
    RunFor(1.1); // longer than UnexpectedContentDelay, in which the new window ignores taps
    AddPotions(false, 0, 1);
    Tap(AcceptButton().Host());
    EXPECT_EQ(TakeRequests(), "");
    RunFor(1.1);
    Tap(AcceptButton().Host());
    EXPECT_EQ(TakeRequests(), "accept;");
}

TEST_F(Exchanges, UnexpectedExchangeIgnoresTapsForLonger)
{
    const auto tapSoonAfterStart = [&](uint32_t requestedVid) {
        RunFor(1);
        GameExchange::Instance().RequestedVID = requestedVid;
        StartExchange();
        RunFor(0.4); // longer than ExpectedContentDelay, but shorter than UnexpectedContentDelay
        Tap(AcceptButton().Host());
        return TakeRequests();
    };
    constexpr uint32_t Nobody = 0;
    EXPECT_EQ(tapSoonAfterStart(Nobody), "");
    EXPECT_EQ(tapSoonAfterStart(hero.VID), "accept;");
    EXPECT_EQ(tapSoonAfterStart(Nobody), "") << "an earlier request shouldn't count";
}

TEST_F(PlayedExchanges, TradeSwapsBothOffers)
{
    constexpr uint32_t IlvethVid = 501, Tea = 27201; // Ilveth offers tea, and accepts as soon as the player does
    RegisterTradeScreens();
    const Ref<PopupExchange> window = OpenScreen<PopupExchange>(canvas);
    ExchangeEvents::Instance().EventExchangeStart.Add(*window, [window] { window->Open(); });
    ExchangeEvents::Instance().EventExchangeEnd.Add(*window, [window] { window->Host()->SetActive(false); });
    const auto slots = [&](const char* path) -> UIGridSlotList& {
        return *window->Host()->Find(path)->Get<UIGridSlotList>();
    };
    game.SendExchangeStartPacket(IlvethVid);
    WaitForReplies();
    EXPECT_EQ(slots("Window/OfferTarget/Slots").GetSlot(0)->GetItemIndex(), Tea);
    slots("Window/Bag/Slots").UseSlotEvent(0);
    WaitForReplies();
    EXPECT_EQ(slots("Window/OfferSelf/Slots").GetSlot(0)->GetItemIndex(), RedPotion);
    EXPECT_TRUE(slots("Window/Bag/Slots").GetSlot(0)->IsDisabled());
    window->Host()->Find("Window/ButtonAccept")->Get<Button>()->Click();
    WaitForReplies();
    EXPECT_FALSE(window->Host()->Active());
    EXPECT_EQ(player.GetItemCountById(RedPotion), 0u);
    EXPECT_EQ(player.GetItemCountById(Tea), 1u);
}

// ---- the trade of an event

namespace
{
struct EventTrades : TradeTest
{
    void SetUp() override
    {
        TradeTest::SetUp();
        constexpr uint32_t UnknownItem = 4'000'000, Minute = 60;
        const QuestRewardItem limited{.ItemId = GiftBox,
                                      .Count = 1,
                                      .RequiredItemId = RedPotion,
                                      .RequiredCount = 5,
                                      .LimitType = REWARD_LIMIT_TYPE_COUNT,
                                      .Limit = 3};
        QuestRewardItem soldOut = limited;
        soldOut.Limit = 0;
        const QuestRewardItem availableLater{.ItemId = GiftBox,
                                             .Count = 1,
                                             .RequiredGold = 1,
                                             .Time = 60 * Minute,
                                             .LimitType = REWARD_LIMIT_TYPE_TIME,
                                             .Limit = Minute};
        QuestRewardItem availableNow = availableLater;
        availableNow.Limit = 0;
        canvas->Add<QuestManager>()->SetQuestRewardItems(
            {{.ItemId = UnknownItem, .Count = 1}, limited, soldOut, availableLater, availableNow});
        trade = OpenScreen<PopupEventTrade>(canvas);
        OpenWindow();
    }
    void OpenWindow() const
    {
        trade->Host()->SetActive(true);
        Frames(2, 0.01);
    }
    std::vector<Ref<Button>> VisibleBuyButtons() const
    {
        std::vector<Ref<Button>> buttons;
        trade->Host()->Find("Window/List")->Get<EventTradeView>()->ForEachVisibleRow([&](const auto& row) {
            buttons.push_back(row.Host()->Find("ButtonBuy")->template Get<Button>());
        });
        return buttons;
    }

    Ref<PopupEventTrade> trade;
};
}

TEST_F(EventTrades, ButtonsShowLimits)
{
    for (int round = 0; round < 3; ++round) // rows are reused for other offers each time
    {
        std::string texts; // those of disabled buttons are in brackets
        for (const Ref<Button>& button : VisibleBuyButtons())
        {
            const std::string text = button->Host()->Find("Text")->Get<Label>()->Text();
            texts += button->Interactable ? text + ";" : "(" + text + ");";
            EXPECT_EQ(button->Host()->Parent()->Get<Panel>()->State, button->Interactable ? "" : "disabled") << round;
        }
        EXPECT_EQ(texts, "Buy;(Sold out);(1m);Buy;");
        trade->Host()->SetActive(false);
        OpenWindow();
    }
}

TEST_F(EventTrades, ServerGetsOneReply)
{
    const Ref<Object> button = VisibleBuyButtons().front()->Host();
    const glm::vec2 buttonPosition = CentreOf(button);
    Tap(button);
    EXPECT_EQ(TakeRequests(), "offer 2;") << "the unknown first offer should be counted";
    EXPECT_TRUE(EventSystem::Current()->IsInputBlocked(buttonPosition, {}))
        << "a quick second tap shouldn't reach what is below";
    EXPECT_FALSE(trade->Host()->Active());
    CharacterEvents::Instance().GameOver();
    EXPECT_EQ(TakeRequests(), "") << "there should be no second reply";
    trade->Host()->SetActive(true);
    ButtonAt(*trade, "Window/Close").Click();
    EXPECT_EQ(TakeRequests(), "offer 0;");
}
