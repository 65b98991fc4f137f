#include "WebTest.h"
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
using MailBoxes = WebTest;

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
    static Json Month(Date date, int32_t marked, bool isClaimed = false)
    {
        return Json::Object{{"year", int32_t(int(date.year()))},
                            {"month", int32_t(unsigned(date.month()))},
                            {"claimedDaysBitmap", 0},
                            {"success", true},
                            {"markedDaysBitmap", marked},
                            {"startDay", 1},
                            {"endDay", 31},
                            {"isActive", true},
                            {"monthlyRewards", Json::Array{Reward(1, isClaimed), Reward(2, false)}}};
    }
    static Date Today() { return Date(DevServer::TodayUtc()); }
    static int32_t Bit(Date date) { return 1 << (unsigned(date.day()) - 1); }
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
    Ref<UI::PopupDailyEvent::PopupDailyEvent> Open()
    {
        const auto window = OpenScreen<UI::PopupDailyEvent::PopupDailyEvent>(canvas);
        const auto category = [](int32_t id) {
            return Json::Object{{"id", id},
                                {"name", ""},
                                {"displayName", std::to_string(id)},
                                {"events", Json::Array{Event(id, id == 1)}}};
        };
        Answer(Json::Object{{"categories", Json::Array{category(1), category(2)}}});
        Frames(2, 0.01);
        Sent();
        return window;
    }
    static void ShowCategory(const Component& window, size_t number) // from 1
    {
        window.Host()->Find("Tabs")->Child(number)->Get<Toggle>()->Set(true);
        Frames(2, 0.01);
    }
    static Ref<Object> CardOf(const Component& window) { return window.Host()->FindInChildren<Card>()->Host(); }
    static void Claim(const Component& window) // claims the first reward
    {
        CardOf(window)
            ->Find("Rewards/Content/0/Slot")
            ->Get<UISlot>()
            ->Host()
            ->FindInChildren<UISlotTouchHandler>()
            ->OnClickEvent();
    }
};
}

TEST_F(MailBoxes, EachAttachmentIsGivenOnce)
{
    const Ref<PopupMailBoxNew> lost = OpenScreen<PopupMailBoxNew>(canvas);
    Break();
    EXPECT_EQ(Told(), "Something went wrong. Please try again later.;");
    EXPECT_FALSE(lost->Host()->Find("Empty")->Active()) << "there may be messages";
    Destroy(lost->Host());
    Sent();
    const Ref<PopupMailBoxNew> window = OpenScreen<PopupMailBoxNew>(canvas);
    EXPECT_EQ(Sent(), ";");
    const auto mail = [](int32_t id, const char* end) {
        Json told = Complete(
            R"({"messageType":0,"category":0,"title":"T","content":"C","image":null,"hasAttachment":true,"sendDate":"2026-12-01","priority":0,
            "isRead":true,"isClaimed":false,"canClaim":true})",
            Json::Object{{"id", id}, {"expireDate", end ? Json(end) : Json()}});
        told["items"] = Json::Array{AttachedItem(Json::Object{{"itemId", Potion}, {"itemCount", 300}})};
        if (end) told["image"] = "http://pictures/raven.jpeg";
        return told;
    };
    Answer(Json::Object{{"messages", Json::Array{mail(1, nullptr), mail(2, "2099-01-01")}}, {"summary", Json()}});
    Frames(2, 0.01);
    EXPECT_EQ(http->last.url, "http://pictures/raven.jpeg");
    http->Answer("", 404);
    const Ref<ListViewMailBoxNew> list = window->Host()->Find("List")->Get<ListViewMailBoxNew>();
    const Ref<Button> claim = ButtonAt(*window, "Detail/Reward/ButtonClaim");
    ASSERT_TRUE(claim->Interactable);
    claim->Click();
    claim->Click();
    EXPECT_EQ(Sent(), "/claim/1;");
    EXPECT_FALSE(claim->Interactable);
    list->Select(1);
    EXPECT_TRUE(claim->Interactable) << "the other message can still be claimed";
    list->Select(0);
    EXPECT_FALSE(claim->Interactable);

    // Neither a failed request nor a refusal counts as a reward.
    Break();
    EXPECT_TRUE(claim->Interactable);
    claim->Click();
    Refuse(DevServer::MAILBOX_MESSAGE_EXPIRED);
    EXPECT_TRUE(claim->Interactable);
    EXPECT_EQ(Told(), "");
    claim->Click();
    list->Select(1);
    Answer(Json::Object{{"items", Json::Array{AttachedItem(Json::Object{{"itemId", Potion}, {"itemCount", 300}})}}});
    EXPECT_EQ(Told(), "27001 x255;") << "a stack holds at most 255 pieces";
    EXPECT_TRUE(claim->Interactable) << "the answer belongs to the first message";
    claim->Click();
    Refuse(DevServer::MAILBOX_ALREADY_CLAIMED);
    EXPECT_FALSE(claim->Interactable) << "the answer to an earlier claim came too late";
    list->Select(0);
    EXPECT_FALSE(claim->Interactable);
}

TEST_F(MailBoxes, GameMailsShowWithoutTheirTexts)
{
    GameData::Instance().SetGameServer(std::make_shared<GameServer>());
    GameData::Instance().SetGameRegion(std::make_shared<GameRegion>());
    const Ref<PopupMailBox> window = OpenScreen<PopupMailBox>(canvas);
    Break();
    EXPECT_FALSE(window->Host()->Find("Loading")->Active());
    const auto& letters = *window->Host()->Find("List")->Get<ListViewMailBox>()->DataSource();
    ASSERT_EQ(letters.Count(), 4u) << "rewards can be taken without the texts";

    constexpr uint32_t Filling = 50300;
    while (connection->inventory.Give(Filling))
    {
    }
    for (const bool hasRoom : {false, true})
    {
        if (hasRoom) connection->inventory.TakeOwned(Filling, 5);
        const MailBoxRow chestAndKey = letters[1];
        chestAndKey->OnClick(*chestAndKey);
        WaitForReplies();
        EXPECT_EQ(letters[1]->IsTaken(), hasRoom);
    }
}

TEST_F(Attendances, CalendarShowsOnlyServerState)
{
    const Date today = Today();
    const Ref<Object> window = windows->Open<Window>().Host();
    Frames(1, 0.01);
    Tap(window->Find("Window/Close"));
    Frames(5, 0.1);
    ASSERT_FALSE(window->Active()) << "the window can be closed while it waits for an answer";
    Break();
    EXPECT_EQ(Told(), "");
    Sent();
    windows->Open<Window>();
    Frames(1, 0.01);
    const auto mark = window->Find("Window/Calendar/ButtonMark")->Get<Button>();
    const auto loading = window->Find("Window/Loading");
    const std::string thisMonth = fmt::format("/monthly/{}/{};", int(today.year()), unsigned(today.month()));
    EXPECT_EQ(Sent(), thisMonth);

    // The player goes to the previous month, whose answer comes last.
    window->Find("Window/Calendar/ButtonPrev")->Get<Button>()->Click();
    Answer(Month(today, 0));
    EXPECT_TRUE(loading->Active());
    EXPECT_FALSE(mark->Interactable);
    const Date before(std::chrono::sys_days(today) - std::chrono::days(unsigned(today.day())));
    Answer(Month(before, 0));
    EXPECT_FALSE(loading->Active());
    EXPECT_FALSE(mark->Interactable);
    window->Find("Window/Calendar/ButtonNext")->Get<Button>()->Click();
    Answer(Month(today, 0));
    ASSERT_TRUE(mark->Interactable);

    const auto days = window->Find("Window/Calendar/Days")->Get<PopupAttendance::Attendance>();
    for (const size_t day : {size_t(0), size_t(10), size_t(11), days->GetDays().size() - 1})
        Tap(days->GetDays()[day]->Host());
    EXPECT_EQ(days->SelectedDate(), today) << "today stays selected, whatever day is tapped";

    Sent();
    Tap(mark->Host());
    Tap(mark->Host());
    EXPECT_EQ(Sent(), "/mark;") << "the second tap hits the loading panel";
    Break();
    EXPECT_EQ(Sent(), thisMonth);
    Answer(Month(today, 0));
    EXPECT_TRUE(mark->Interactable) << "the day wasn't marked";
    Tap(mark->Host());
    Refuse(DevServer::RATE_LIMIT_EXCEEDED);
    Answer(Month(today, Bit(today)));
    EXPECT_FALSE(mark->Interactable);

    // The reward of one marked day.
    window->Find("Window/Tabs/Rewards")->Get<Button>()->Click();
    Frames(2, 0.01);
    const auto row = [&](const char* days) {
        for (const auto& one : window->Find("Window/Rewards/List")
                                   ->AllInChildren<PopupAttendance::ListViewAttendanceRewardItemComponent>())
            if (Text(*one, "Days/Text") == days) return one->Host();
        return Ref<Object>();
    };
    EXPECT_FALSE(row("1")->Find("Lock")->Active());
    EXPECT_TRUE(row("2")->Find("Lock")->Active());
    Sent();
    const auto claim = row("1")->Find("ButtonClaim");
    Tap(claim);
    Tap(claim);
    EXPECT_EQ(Sent(), fmt::format("/claim/{}/{}/1;", int(today.year()), unsigned(today.month())));
    Break();
    EXPECT_EQ(Told(), "Something went wrong. Please try again later.;");
    EXPECT_TRUE(claim->Active());
    Press(windows->Get<UI::Dialogs::PopupDialogInfo>(), "Dialog/Buttons/ButtonOk");
    Frames(5, 0.1);

    // The month is reloaded before the answer to a claim.
    Tap(claim);
    window->SetActive(false);
    Frames(5, 0.1); // fades out
    window->SetActive(true);
    Frames(1, 0.01);
    ASSERT_EQ(http->waiting.size(), 2u);
    const auto answer = http->waiting.front();
    http->waiting.pop_front();
    Answer(Month(today, Bit(today)));
    window->Find("Window/Tabs/Rewards")->Get<Button>()->Click();
    http->waiting.push_front(answer);
    http->Answer(R"({"status":true,"encrypted":false,"errorCode":3005,"data":null})");
    Frames(2, 0.01);
    EXPECT_TRUE(row("1")->Find("Claimed")->Active());
    EXPECT_FALSE(row("1")->Find("ButtonClaim")->Active());
    EXPECT_EQ(Told(), "");

    // A new day can be marked, too.
    Sent();
    Clock::Skip(24 * 3600);
    Frames(1, 0.01);
    EXPECT_THAT(Sent(), testing::StartsWith("/monthly/"));
    Answer(Month(Today(), Bit(today)));
    EXPECT_EQ(mark->Interactable, Today() != today);
    Tap(row("1")->Find("ButtonClaim"));
    Refuse(DevServer::REWARD_ALREADY_CLAIMED);
    EXPECT_EQ(Told(), "");
    EXPECT_TRUE(row("1")->Find("Claimed")->Active()) << "an earlier claim succeeded, but its answer came too late";
    Sent();

    window->SetActive(false);
    Clock::Skip(31 * 24 * 3600);
    Frames(5, 0.1);
    windows->Open<Window>();
    Frames(1, 0.01);
    EXPECT_EQ(Sent(), fmt::format("/monthly/{}/{};", int(Today().year()), unsigned(Today().month())))
        << "the window opens at the new month";
}

TEST_F(DailyEvents, EachRewardIsGivenOnce)
{
    const auto window = Open();
    Claim(*window);
    Claim(*window);
    EXPECT_EQ(Sent(), "/events/1/claim/11;");
    Refuse(DevServer::REWARD_CLAIM_EXPIRED);
    EXPECT_EQ(Told(), "The time to claim this reward is over.;");
    Claim(*window);
    Break();
    EXPECT_EQ(Told(), "");
    EXPECT_FALSE(CardOf(*window)->Find("Rewards/Content/0/Claimed")->Active());
    Claim(*window);
    ShowCategory(*window, 2); // the card shows another event when the answer comes
    Answer(Json::Object{
        {"rewardId", 11}, {"dayThreshold", 2}, {"items", Json::Array{AttachedItem(Json::Object{{"itemId", Tea}})}}});
    EXPECT_EQ(Told(), "27201 x1;");
    EXPECT_FALSE(CardOf(*window)->Find("Rewards/Content/0/Claimed")->Active());
    ShowCategory(*window, 1);
    EXPECT_TRUE(CardOf(*window)->Find("Rewards/Content/0/Claimed")->Active());

    // A window that closes with a pending claim doesn't block the claims of the next one.
    Destroy(window->Host());
    const auto next = Open();
    Claim(*next);
    Destroy(next->Host());
    Frames(1, 0.01);
    Refuse(DevServer::REWARD_NOT_AVAILABLE);
    const auto third = Open();
    Claim(*third);
    EXPECT_EQ(Sent(), "/events/1/claim/11;");
    Refuse(DevServer::REWARD_ALREADY_CLAIMED);
    EXPECT_TRUE(CardOf(*third)->Find("Rewards/Content/0/Claimed")->Active())
        << "the answer to an earlier claim came too late";
}

TEST_F(DailyEvents, EventIsBoughtOnce)
{
    const auto window = Open();
    ShowCategory(*window, 2);
    const auto buy = [&] { return CardOf(*window)->Find("ButtonPurchase")->Get<Button>(); };
    buy()->Click();
    EXPECT_EQ(Told(), "Event 2;");
    ShowCategory(*window, 1);
    answerOk(); // buys the event of the dialog, whichever the card shows
    answerOk();
    EXPECT_EQ(Sent(), "/events/2/purchase;");
    ShowCategory(*window, 2);
    EXPECT_FALSE(buy()->Interactable);
    Refuse(0);
    EXPECT_TRUE(buy()->Interactable);
    EXPECT_FALSE(CardOf(*window)->Find("Joined")->Active());
    buy()->Click();
    answerOk();
    Answer(Json::Object{{"eventId", 2}, {"productId", 1}});
    EXPECT_TRUE(CardOf(*window)->Find("Joined")->Active());
    EXPECT_EQ(Sent(), "/events/2/purchase;/events/2;") << "joining reloads the rewards";
    Answer(Json::Object{{"event", Json()},
                        {"hasAccess", true},
                        {"progress", Json()},
                        {"rewards", Json::Array{Reward(21, 2, true), Reward(22, 5, false)}}});
    EXPECT_TRUE(CardOf(*window)->Find("Rewards/Content/0/Claim")->Active());
}
