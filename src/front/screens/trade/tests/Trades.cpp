#include "TradeTest.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/PopupEvents.h"
#include "screens/trade/PopupEventTrade.h"
#include "screens/trade/PopupExchange.h"
#include "ui/slots/MouseController.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Red = 27001, Sword = 10, BottledShadow = 27302, Gift = 50010;
using Exchanges = TradeTest;
using PlayedExchanges = ItemScreenTest; // the server answers
using EventTrades = TradeTest;
}

TEST_F(Exchanges, EachChangeIsRequested)
{
    Put(0, Red, 5);
    const Ref<PopupExchange> window = OpenScreen<PopupExchange>(canvas);
    ExchangeEvents::Instance().EventExchangeStart.Add(*window, [window] { window->Open(); });
    const auto tell = [&](const PacketGCExchange& told) {
        connection->Send(told);
        WaitForReplies();
    };
    tell({EXCHANGE_SUBHEADER_GC_START, false, hero.VID});
    const Ref<UIInventory> bag = window->Host()->Find("Window/Bag")->Get<UIInventory>();
    Put(2, Red);
    for (const int32_t cell : {0, 2})
        bag->UseSlotEvent(cell);
    EXPECT_EQ(TakeRequests(), "ITEM_ADD 0 0 0;ITEM_ADD 0 1 2;")
        << "each item should get its own cell, even before the server answers";
    Put(1, BottledShadow);
    Put(3, Sword);
    for (const auto& [dropped, cell] : {std::pair(0, 3), {2, 3}, {3, 11}, {1, 3}}) // the last one can't be given away
    {
        MouseController::Instance().AttachObject(SLOT_TYPE_INVENTORY, dropped, int32_t(player.GetItemIndex(dropped)),
                                                 1);
        Grid(*window, "Window/OfferSelf/Slots").SelectEmptySlotEvent(cell);
        EXPECT_FALSE(MouseController::Instance().IsAttached());
    }
    EXPECT_EQ(TakeRequests(), "ITEM_ADD 0 3 0;ITEM_ADD 0 2 2;ITEM_ADD 0 4 3;")
        << "an item that doesn't fit should get another cell";
    for (int32_t cell = 0; cell < 12; ++cell)
        tell({EXCHANGE_SUBHEADER_GC_ITEM_ADD, true, Red, ItemPos(cell), uint32_t(cell + 1)});
    UIGridSlotList& own = Grid(*window, "Window/OfferSelf/Slots");
    EXPECT_FALSE(own.GetSlot(0)->Host()->Find("Count")->Active());
    EXPECT_TRUE(own.GetSlot(1)->Host()->Find("Count")->Active());
    EXPECT_TRUE(bag->GetGridSlot()->GetSlot(0)->IsDisabled()) << "an offered item should be disabled in the bag";
    bag->UseSlotEvent(0);
    EXPECT_EQ(TakeRequests(), "ITEM_ADD 0 255 0;") << "no cell is free";

    // Gold can be offered only once.
    std::string asked;
    ExchangeEvents::Instance().EventDialogMoneyOpen.Add(
        *window, [&](const std::function<void(uint64_t)>& ok, const ClickAction&, uint64_t, int64_t most) {
            asked += fmt::format("most {};", most);
            ok(100);
        });
    PopupEvents::Instance().EventErrorMessage.Add(*window, [&](const std::string& text) { asked += text; });
    Button& gold = ButtonAt(*window, "Window/OfferSelf/Gold");
    gold.Click();
    EXPECT_EQ(TakeRequests(), "ELK_ADD 100 0 65535;");
    tell({EXCHANGE_SUBHEADER_GC_ELK_ADD, true, 100});
    gold.Click();
    EXPECT_EQ(TakeRequests(), "");
    EXPECT_EQ(asked, "most 250000;You can offer gold only once in a trade.");

    // A change revokes the acceptance, and the player can accept again.
    const auto accepted = [&](const char* side) {
        return window->Host()->Find(side)->Find("Accepted")->Get<Toggle>()->On();
    };
    Button& accept = ButtonAt(*window, "Window/ButtonAccept");
    accept.Click();
    EXPECT_EQ(TakeRequests(), "ACCEPT 0 0 65535;");
    EXPECT_TRUE(accepted("Window/OfferSelf"));
    tell({EXCHANGE_SUBHEADER_GC_ACCEPT, false, 1});
    tell({EXCHANGE_SUBHEADER_GC_ACCEPT, true, 0});
    EXPECT_FALSE(accepted("Window/OfferSelf"));
    EXPECT_TRUE(accepted("Window/OfferTarget"));
    accept.Click();
    EXPECT_EQ(TakeRequests(), "ACCEPT 0 0 65535;");

    ButtonAt(*window, "Window/Close").Click();
    EXPECT_EQ(TakeRequests(), "CANCEL 0 0 65535;");
    EXPECT_EQ(GameExchange::Instance().Self.Gold, 0u);
    tell({EXCHANGE_SUBHEADER_GC_START, false, hero.VID});
    EXPECT_FALSE(own.GetSlot(1)->IsItem());
    EXPECT_TRUE(accept.Interactable);

    Frames(11);
    tell({EXCHANGE_SUBHEADER_GC_ITEM_ADD, false, Red, ItemPos(0), 1});
    Tap(accept.Host());
    EXPECT_EQ(TakeRequests(), "") << "a tap right after a change should be ignored";
    Frames(11);
    Tap(accept.Host());
    EXPECT_EQ(TakeRequests(), "ACCEPT 0 0 65535;");

    // A new trade ignores taps for a moment, unless the player has asked for it.
    const auto isHeard = [&](uint32_t asked) {
        GameExchange::Instance().RequestedVID = asked;
        tell({EXCHANGE_SUBHEADER_GC_START, false, hero.VID});
        Frames(4);
        Tap(accept.Host());
        return !TakeRequests().empty();
    };
    EXPECT_FALSE(isHeard(0));
    Frames(10);
    EXPECT_TRUE(isHeard(hero.VID));
    Frames(10);
    EXPECT_FALSE(isHeard(0)) << "an earlier request shouldn't count";
}

TEST_F(PlayedExchanges, TradeSwapsBothOffers)
{
    constexpr uint32_t Ilveth = 501, Tea = 27201;
    RegisterTradeScreens();
    const Ref<PopupExchange> window = OpenScreen<PopupExchange>(canvas);
    ExchangeEvents::Instance().EventExchangeStart.Add(*window, [window] { window->Open(); });
    ExchangeEvents::Instance().EventExchangeEnd.Add(*window, [window] { window->Host()->SetActive(false); });
    const auto slots = [&](const char* side) -> UIGridSlotList& {
        return *window->Host()->Find(side)->Get<UIGridSlotList>();
    };
    game.SendExchangeStartPacket(Ilveth);
    WaitForReplies();
    EXPECT_EQ(slots("Window/OfferTarget/Slots").GetSlot(0)->GetItemIndex(), Tea);
    slots("Window/Bag/Slots").UseSlotEvent(0);
    WaitForReplies();
    EXPECT_EQ(slots("Window/OfferSelf/Slots").GetSlot(0)->GetItemIndex(), Red);
    EXPECT_TRUE(slots("Window/Bag/Slots").GetSlot(0)->IsDisabled());
    window->Host()->Find("Window/ButtonAccept")->Get<Button>()->Click();
    WaitForReplies();
    EXPECT_FALSE(window->Host()->Active());
    EXPECT_EQ(player.GetItemCountById(Red), 0u);
    EXPECT_EQ(player.GetItemCountById(Tea), 1u);
}

TEST_F(EventTrades, ServerGetsOneAnswer)
{
    QuestManager& quests = *canvas->Add<QuestManager>();
    quests.SetQuestRewardItems({{4'000'000, 1, 0, 0, 0, 0, REWARD_LIMIT_TYPE_NONE, 0},
                                {Gift, 1, Red, 5, 0, 0, REWARD_LIMIT_TYPE_COUNT, 3},
                                {Gift, 1, 0, 0, 1, 0, REWARD_LIMIT_TYPE_COUNT, 0},
                                {Gift, 1, 0, 0, 1, 3600, REWARD_LIMIT_TYPE_TIME, 60},
                                {Gift, 1, 0, 0, 1, 3600, REWARD_LIMIT_TYPE_TIME, 0}});
    const Ref<PopupEventTrade> trade = OpenScreen<PopupEventTrade>(canvas);
    const Ref<EventTradeView> list = trade->Host()->Find("Window/List")->Get<EventTradeView>();
    Ref<Button> first;
    for (int looks = 0; looks < 3; ++looks) // rows are reused for other offers each time
    {
        trade->Host()->SetActive(false);
        trade->Host()->SetActive(true);
        Frames(2, 0.01);
        std::string rows;
        first = {};
        list->ForEachVisibleRow([&](const auto& row) {
            const Ref<Button> buy = row.Host()->Find("ButtonBuy")->template Get<Button>();
            if (!first) first = buy;
            rows += buy->Interactable ? Text(row, "ButtonBuy/Text") + ";" : "(" + Text(row, "ButtonBuy/Text") + ");";
            EXPECT_EQ(row.Host()->template Get<Panel>()->State, buy->Interactable ? "" : "disabled") << looks;
        });
        EXPECT_EQ(rows, "Buy;(Sold out);(1m);Buy;");
    }
    const glm::vec2 place = MiddleOf(first->Host());
    Tap(first->Host());
    EXPECT_EQ(TakeRequests(), "offer 2;") << "the unknown first offer should be counted";
    EXPECT_TRUE(EventSystem::Current()->IsInputBlocked(place, {}))
        << "a quick second tap shouldn't reach what is below";
    EXPECT_FALSE(trade->Host()->Active());
    CharacterEvents::Instance().GameOver();
    EXPECT_EQ(TakeRequests(), "") << "there should be no second answer";
    trade->Host()->SetActive(true);
    ButtonAt(*trade, "Window/Close").Click();
    EXPECT_EQ(TakeRequests(), "offer 0;");
}
