#include "WebTest.h"
#include "model/GameMail.h"
#include "runtime/Clock.h"
#include "screens/events/PopupAttendance.h"
#include "screens/events/PopupDailyEvent.h"
#include "screens/events/PopupMailBox.h"
#include "screens/events/PopupMailBoxNew.h"
#include "testing/Fingers.h"
#include "ui/PopupDialogs.h"

using namespace GameMain;
using namespace GameMain::Testing;
using DevServer::Complete;

namespace
{
constexpr int32_t Potion = 27001, Tea = 27201;
constexpr const char* GeneralError = "Something went wrong. Please try again later.;";

struct MailBoxes : WebTest
{
    static Json Attachment() { return AttachedItem(Json::Object{{"itemId", Potion}, {"itemCount", 300}}); }
    static Json Mail(int32_t id)
    {
        Json mail = Complete(
            R"({"messageType":0,"category":0,"title":"T","content":"C","image":null,"hasAttachment":true,"sendDate":"2026-12-01",
            "expireDate":null,"priority":0,"isRead":true,"isClaimed":false,"canClaim":true})",
            Json::Object{{"id", id}});
        mail["items"] = Json::Array{Attachment()};
        return mail;
    }
};

struct Attendances : WebTest
{
    using Window = PopupAttendance::PopupAttendance;
    static Json Reward(int32_t day, bool isClaimed)
    {
        const Json item = Complete(
            R"({"rewardItemId":1,"quantity":2,"description":"","isAvailable":true,"isSelectable":false,"unavailableReason":""})",
            Json::Object{{"itemId", Potion}});
        return Json::Object{
            {"day", day}, {"isClaimed", isClaimed}, {"isSelectableReward", false}, {"rewards", Json::Array{item}}};
    }
    // The month of `date`, with rewards for one and two marked days. `markedDays` has a bit for each day.
    static Json Month(Date date, int32_t markedDays)
    {
        return Json::Object{{"year", int32_t(int(date.year()))},
                            {"month", int32_t(unsigned(date.month()))},
                            {"claimedDaysBitmap", 0},
                            {"success", true},
                            {"markedDaysBitmap", markedDays},
                            {"startDay", 1},
                            {"endDay", 31},
                            {"isActive", true},
                            {"monthlyRewards", Json::Array{Reward(1, false), Reward(2, false)}}};
    }
    static Date Today() { return Date(DevServer::TodayUtc()); }
    static int32_t Bit(Date date) { return 1 << (unsigned(date.day()) - 1); }
    static std::string MonthRequest(Date date)
    {
        return fmt::format("/monthly/{}/{};", int(date.year()), unsigned(date.month()));
    }

    void OpenCalendar()
    {
        window = windows->Open<Window>().Host();
        Frames(1, 0.01);
        markButton = window->Find("Window/Calendar/ButtonMark")->Get<Button>();
    }
    void OpenRewards() // with one marked day
    {
        OpenCalendar();
        Reply(Month(Today(), Bit(Today())));
        SelectRewardsTab();
        RunFor(0.5); // new content ignores touches for a moment
        TakeWebRequests();
    }
    void SelectRewardsTab()
    {
        window->Find("Window/Tabs/Rewards")->Get<Button>()->Click();
        Frames(2, 0.01);
    }
    Ref<Object> RewardRow(const char* markedDays) const
    {
        using Row = PopupAttendance::ListViewAttendanceRewardItemComponent;
        for (const auto& row : window->Find("Window/Rewards/List")->AllInChildren<Row>())
            if (Text(*row, "Days/Text") == markedDays) return row->Host();
        return {};
    }

    Ref<Object> window; // null until it is opened
    Ref<Button> markButton;
};

struct DailyEvents : WebTest
{
    using Card = UI::PopupDailyEvent::ListViewDailyEventItemComponent;
    static Json Reward(int32_t id, int32_t days, bool isAvailable)
    {
        return Json::Object{{"id", id},
                            {"dayThreshold", days},
                            {"displayName", "r"},
                            {"isClaimed", false},
                            {"isAvailable", isAvailable},
                            {"items", Json::Array{AttachedItem(Json::Object{{"itemId", Tea}})}}};
    }
    // An event with two marked days. Its rewards for two and five days have the IDs 11 and 12 (for event 1).
    static Json Event(int32_t id, bool hasAccess)
    {
        Json event = Complete(
            R"({"name":"","description":"","image":"","startDate":"2026-12-01","endDate":"2026-12-31","rewardClaimType":"immediate",
            "status":"","isPremium":true,"requiredProduct":{"productType":"gold","price":500},"totalDays":9,"markedDays":2,"isMarkedToday":true,
            "meetsConditions":true,"requiredConditions":null,"progress":null})",
            Json::Object{{"id", id}, {"displayName", fmt::format("Event {}", id)}, {"hasAccess", hasAccess}});
        event["rewards"] = Json::Array{Reward(id * 10 + 1, 2, hasAccess), Reward(id * 10 + 2, 5, false)};
        return event;
    }
    // Opens the window with two categories of one event each. The player has joined only the first event.
    void OpenEvents(const Json& joinedEvent = Event(1, true))
    {
        window = OpenScreen<UI::PopupDailyEvent::PopupDailyEvent>(canvas);
        const auto category = [](int32_t id, const Json& event) {
            return Json::Object{
                {"id", id}, {"name", ""}, {"displayName", std::to_string(id)}, {"events", Json::Array{event}}};
        };
        Reply(Json::Object{{"categories", Json::Array{category(1, joinedEvent), category(2, Event(2, false))}}});
        Frames(2, 0.01);
        TakeWebRequests();
    }
    void ShowCategory(size_t number) const // from 1, as child 0 is the template
    {
        window->Host()->Find("Tabs")->Child(number)->Get<Toggle>()->Set(true);
        Frames(2, 0.01);
    }
    Ref<Object> EventCard() const { return window->Host()->FindInChildren<Card>()->Host(); }
    Ref<Object> FirstReward() const { return EventCard()->Find("Rewards/Content/0"); }
    void ClaimFirstReward() const { FirstReward()->Find("Slot")->FindInChildren<UISlotTouchHandler>()->OnClickEvent(); }
    bool IsFirstRewardClaimed() const { return FirstReward()->Find("Claimed")->Active(); }

    Ref<UI::PopupDailyEvent::PopupDailyEvent> window;
};
}

// ---- mails

TEST_F(MailBoxes, FailedRequestDoesntLookLikeEmptyBox)
{
    const Ref<PopupMailBoxNew> window = OpenScreen<PopupMailBoxNew>(canvas);
    EXPECT_EQ(TakeWebRequests(), ";"); // the address of the list ends with the player
    ReplyBadGateway();
    EXPECT_EQ(TakeMessages(), GeneralError);
    EXPECT_FALSE(window->Host()->Find("Empty")->Active()) << "there may be messages";
}

TEST_F(MailBoxes, MailShowsItsPicture)
{
    OpenScreen<PopupMailBoxNew>(canvas);
    Json mail = Mail(1);
    mail["image"] = "http://pictures/raven.jpeg";
    mail["expireDate"] = "2099-01-01";
    Reply(Json::Object{{"messages", Json::Array{mail}}, {"summary", Json()}});
    Frames(2, 0.01);
    EXPECT_EQ(http->last.url, "http://pictures/raven.jpeg");
    http->Answer("", 404);
}

TEST_F(MailBoxes, EachAttachmentIsGivenOnce)
{
    const Ref<PopupMailBoxNew> window = OpenScreen<PopupMailBoxNew>(canvas);
    Reply(Json::Object{{"messages", Json::Array{Mail(1), Mail(2)}}, {"summary", Json()}});
    Frames(2, 0.01);
    TakeWebRequests();
    const Ref<ListViewMailBoxNew> list = window->Host()->Find("List")->Get<ListViewMailBoxNew>();
    const Ref<Button> claim = ButtonAt(*window, "Detail/Reward/ButtonClaim");
    ASSERT_TRUE(claim->Interactable);
    claim->Click();
    claim->Click();
    EXPECT_EQ(TakeWebRequests(), "/claim/1;");
    EXPECT_FALSE(claim->Interactable);
    list->Select(1);
    EXPECT_TRUE(claim->Interactable) << "the other message can still be claimed";
    list->Select(0);
    EXPECT_FALSE(claim->Interactable);

    ReplyBadGateway();
    EXPECT_TRUE(claim->Interactable) << "a failed request shouldn't count as a claim";
    claim->Click();
    ReplyError(DevServer::MAILBOX_MESSAGE_EXPIRED);
    EXPECT_TRUE(claim->Interactable) << "a refused request shouldn't count as a claim";
    EXPECT_EQ(TakeMessages(), "");
    claim->Click();
    list->Select(1);
    Reply(Json::Object{{"items", Json::Array{Attachment()}}});
    EXPECT_EQ(TakeMessages(), "27001 x255;") << "a stack holds at most 255 pieces";
    EXPECT_TRUE(claim->Interactable) << "the reply belongs to the first message";
    claim->Click();
    ReplyError(DevServer::MAILBOX_ALREADY_CLAIMED);
    EXPECT_FALSE(claim->Interactable) << "the reply to an earlier claim was lost";
    list->Select(0);
    EXPECT_FALSE(claim->Interactable);
}

TEST_F(MailBoxes, GameMailsShowWithoutTheirTexts)
{
    GameData::Instance().SetGameServer(std::make_shared<GameServer>());
    GameData::Instance().SetGameRegion(std::make_shared<GameRegion>());
    const Ref<PopupMailBox> window = OpenScreen<PopupMailBox>(canvas);
    ReplyBadGateway();
    EXPECT_FALSE(window->Host()->Find("Loading")->Active());
    const auto& mails = *window->Host()->Find("List")->Get<ListViewMailBox>()->DataSource();
    // As in devserver/testing/test-world.json. The second mail has two rewards.
    ASSERT_EQ(mails.Count(), 4u) << "rewards can be taken without the texts";

    constexpr uint32_t SkillBook = 50300; // doesn't stack
    while (connection->inventory.Put(SkillBook))
    {
    }
    const MailBoxRow mailWithRewards = mails[1];
    mailWithRewards->OnClick(*mailWithRewards);
    WaitForReplies();
    EXPECT_FALSE(mails[1]->IsTaken()) << "the bag is full";
    connection->inventory.Take(SkillBook, 5); // room for both rewards
    mails[1]->OnClick(*mails[1]);
    WaitForReplies();
    EXPECT_TRUE(mails[1]->IsTaken());

    Press(windows->Get<UI::Dialogs::PopupDialogInfo>(), "Dialog/Buttons/ButtonOk"); // the text of the mail
    RunFor(0.5);
    Ref<Object> button; // of a mail that the player hasn't read
    window->Host()->Find("List")->Get<ListViewMailBox>()->ForEachVisibleRow([&](const auto& row) {
        if (row.Host()->Find("Unread")->Active()) button = row.Host()->Find("ButtonRead");
    });
    const int32_t unreadCount = GameMail::Instance().GetUnreadCount();
    Finger finger;
    finger.Down(button);
    GameMail::Instance().OnMailsUpdated(); // by the server's reply to another mail
    finger.Up();
    EXPECT_EQ(GameMail::Instance().GetUnreadCount(), unreadCount - 1) << "the press should stay valid";
}

// ---- attendance

TEST_F(Attendances, WindowCanBeClosedWhileLoading)
{
    OpenCalendar();
    Tap(window->Find("Window/Close"));
    RunFor(0.5);
    ASSERT_FALSE(window->Active());
    ReplyBadGateway();
    EXPECT_EQ(TakeMessages(), "") << "the player has closed the window, so the error doesn't matter";
    TakeWebRequests();
    OpenCalendar();
    EXPECT_EQ(TakeWebRequests(), MonthRequest(Today()));
}

TEST_F(Attendances, CalendarShowsMonthRequestedLast)
{
    const Date today = Today();
    const Date lastMonth(std::chrono::sys_days(today) - std::chrono::days(unsigned(today.day())));
    OpenCalendar();
    const Ref<Object> loading = window->Find("Window/Loading");
    window->Find("Window/Calendar/ButtonPrev")->Get<Button>()->Click();
    Reply(Month(today, 0));
    EXPECT_TRUE(loading->Active()) << "the reply for the previous month is still missing";
    EXPECT_FALSE(markButton->Interactable);
    Reply(Month(lastMonth, 0));
    EXPECT_FALSE(loading->Active());
    EXPECT_FALSE(markButton->Interactable) << "only today can be marked";
    window->Find("Window/Calendar/ButtonNext")->Get<Button>()->Click();
    Reply(Month(today, 0));
    EXPECT_TRUE(markButton->Interactable);

    const auto calendar = window->Find("Window/Calendar/Days")->Get<PopupAttendance::Attendance>();
    for (const size_t day : {size_t(0), size_t(10), size_t(11), calendar->GetDays().size() - 1})
        Tap(calendar->GetDays()[day]->Host());
    EXPECT_EQ(calendar->SelectedDate(), today) << "today should stay selected, whatever day is tapped";
}

TEST_F(Attendances, DayIsMarkedOnlyByServer)
{
    const Date today = Today();
    OpenCalendar();
    Reply(Month(today, 0));
    RunFor(0.5); // new content ignores touches for a moment
    TakeWebRequests();
    Tap(markButton->Host());
    Tap(markButton->Host());
    EXPECT_EQ(TakeWebRequests(), "/mark;") << "the second tap should hit the loading panel";
    ReplyBadGateway();
    EXPECT_EQ(TakeWebRequests(), MonthRequest(today)) << "the month should be reloaded after a failure, too";
    Reply(Month(today, 0));
    EXPECT_TRUE(markButton->Interactable) << "the day wasn't marked";
    Tap(markButton->Host());
    ReplyError(DevServer::RATE_LIMIT_EXCEEDED);
    Reply(Month(today, Bit(today)));
    EXPECT_FALSE(markButton->Interactable) << "the day is marked, as the month says";
}

TEST_F(Attendances, RewardsNeedMarkedDays)
{
    OpenRewards();
    EXPECT_FALSE(RewardRow("1")->Find("Lock")->Active());
    EXPECT_TRUE(RewardRow("2")->Find("Lock")->Active());

    const Date today = Today();
    const Ref<Object> claim = RewardRow("1")->Find("ButtonClaim");
    Tap(claim);
    Tap(claim);
    EXPECT_EQ(TakeWebRequests(), fmt::format("/claim/{}/{}/1;", int(today.year()), unsigned(today.month())));
    ReplyBadGateway();
    EXPECT_EQ(TakeMessages(), GeneralError);
    EXPECT_TRUE(claim->Active());
    Press(windows->Get<UI::Dialogs::PopupDialogInfo>(), "Dialog/Buttons/ButtonOk");
    RunFor(0.5);

    Tap(claim);
    ReplyError(DevServer::REWARD_ALREADY_CLAIMED);
    EXPECT_EQ(TakeMessages(), "");
    EXPECT_TRUE(RewardRow("1")->Find("Claimed")->Active()) << "the reply to an earlier claim was lost";
}

TEST_F(Attendances, ClaimCountsAfterMonthWasReloaded)
{
    OpenRewards();
    Tap(RewardRow("1")->Find("ButtonClaim"));
    window->SetActive(false);
    RunFor(0.5); // fades out
    window->SetActive(true);
    Frames(1, 0.01);
    ASSERT_EQ(http->waiting.size(), 2u) << "the claim, and the request for the month";
    std::swap(http->waiting[0], http->waiting[1]);
    Reply(Month(Today(), Bit(Today())));
    SelectRewardsTab();
    http->Answer(fmt::format(R"({{"status":true,"encrypted":false,"errorCode":{},"data":null}})",
                             int32_t(DevServer::REWARD_CLAIMED_SUCCESS)));
    Frames(2, 0.01);
    EXPECT_TRUE(RewardRow("1")->Find("Claimed")->Active());
    EXPECT_FALSE(RewardRow("1")->Find("ButtonClaim")->Active());
    EXPECT_EQ(TakeMessages(), "");
}

TEST_F(Attendances, CalendarFollowsTheDate)
{
    const Date firstDay = Today();
    OpenCalendar();
    Reply(Month(firstDay, Bit(firstDay)));
    EXPECT_FALSE(markButton->Interactable);
    TakeWebRequests();
    constexpr double Day = 24 * 3600; // seconds
    Clock::Skip(Day);
    Frames(1, 0.01);
    EXPECT_EQ(TakeWebRequests(), MonthRequest(Today()));
    Reply(Month(Today(), Bit(firstDay)));
    EXPECT_TRUE(markButton->Interactable) << "the new day can be marked, too";

    window->SetActive(false);
    Clock::Skip(31 * Day);
    RunFor(0.5);
    OpenCalendar();
    EXPECT_EQ(TakeWebRequests(), MonthRequest(Today())) << "the window should open at the new month";
}

// ---- daily events

TEST_F(DailyEvents, EachRewardIsGivenOnce)
{
    OpenEvents();
    ClaimFirstReward();
    ClaimFirstReward();
    EXPECT_EQ(TakeWebRequests(), "/events/1/claim/11;");
    ReplyError(DevServer::REWARD_CLAIM_EXPIRED);
    EXPECT_EQ(TakeMessages(), "The time to claim this reward is over.;");
    ClaimFirstReward();
    ReplyBadGateway();
    EXPECT_EQ(TakeMessages(), ""); // unlike in the attendance window, this failure isn't shown
    EXPECT_FALSE(IsFirstRewardClaimed());
    ClaimFirstReward();
    ShowCategory(2); // the card shows another event when the reply comes
    Reply(Json::Object{
        {"rewardId", 11}, {"dayThreshold", 2}, {"items", Json::Array{AttachedItem(Json::Object{{"itemId", Tea}})}}});
    EXPECT_EQ(TakeMessages(), "27201 x1;");
    EXPECT_FALSE(IsFirstRewardClaimed());
    ShowCategory(1);
    EXPECT_TRUE(IsFirstRewardClaimed());
}

TEST_F(DailyEvents, RewardsStayInPlaceAfterClaim)
{
    Json event = Event(1, true);
    Json::Array manyRewards; // more than the card can show at once
    for (int32_t days = 1; days <= 9; ++days)
        manyRewards.push_back(Reward(10 + days, days, true));
    event["rewards"] = manyRewards;
    OpenEvents(event);
    const Ref<ScrollArea> rewards = EventCard()->Find("Rewards")->Get<ScrollArea>();
    rewards->SetPosition({1, 1});
    ClaimFirstReward();
    Reply(Json::Object{{"rewardId", 11}, {"dayThreshold", 1}, {"items", Json::Array()}});
    EXPECT_TRUE(IsFirstRewardClaimed());
    EXPECT_EQ(rewards->Position().x, 1);
}

TEST_F(DailyEvents, PendingClaimOfClosedWindowBlocksNothing)
{
    OpenEvents();
    ClaimFirstReward();
    Destroy(window->Host());
    Frames(1, 0.01);
    ReplyError(DevServer::REWARD_NOT_AVAILABLE);
    OpenEvents();
    ClaimFirstReward();
    EXPECT_EQ(TakeWebRequests(), "/events/1/claim/11;");
    ReplyError(DevServer::REWARD_ALREADY_CLAIMED);
    EXPECT_TRUE(IsFirstRewardClaimed()) << "the reply to an earlier claim was lost";
}

TEST_F(DailyEvents, EventIsBoughtOnce)
{
    OpenEvents();
    ShowCategory(2);
    const auto purchaseButton = [&] { return EventCard()->Find("ButtonPurchase")->Get<Button>(); };
    purchaseButton()->Click();
    EXPECT_EQ(TakeMessages(), "Event 2;");
    ShowCategory(1);
    confirmDialog(); // buys the event of the dialog, whichever the card shows
    confirmDialog();
    EXPECT_EQ(TakeWebRequests(), "/events/2/purchase;");
    ShowCategory(2);
    EXPECT_FALSE(purchaseButton()->Interactable);
    ReplyError(0); // refused without a reason
    EXPECT_TRUE(purchaseButton()->Interactable);
    EXPECT_FALSE(EventCard()->Find("Joined")->Active());
    purchaseButton()->Click();
    confirmDialog();
    Reply(Json::Object{{"eventId", 2}, {"productId", 1}});
    EXPECT_TRUE(EventCard()->Find("Joined")->Active());
    EXPECT_EQ(TakeWebRequests(), "/events/2/purchase;/events/2;") << "joining should reload the rewards";
    Reply(Json::Object{{"event", Json()},
                       {"hasAccess", true},
                       {"progress", Json()},
                       {"rewards", Json::Array{Reward(21, 2, true), Reward(22, 5, false)}}});
    EXPECT_TRUE(FirstReward()->Find("Claim")->Active());
}
