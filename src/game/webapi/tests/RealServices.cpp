#include "WebFixture.h"
#include "server/Server.h"
#include "testing/TestWorld.h"
#include "webapi/AccountDigest.h"
#include "webapi/Attendance.h"
#include "webapi/ConfigService.h"
#include "webapi/DailyEvents.h"
#include "webapi/ListCommands.h"
#include "webapi/MailBox.h"
#include "webapi/RemoteConfig.h"
#include "webapi/ReportServices.h"
#include "webapi/ShopService.h"
#include "webapi/WikiService.h"

using namespace GameMain;
using namespace GameMain::API;
using namespace GameMain::API::Testing;

namespace
{
// Tests the client with the development server, over this machine's network. The expected mails, events and servers are
// those of devserver/world.json.
struct RealServices : WebTest
{
    RealServices()
    {
        Http::UseNetwork();
        WebSettings::Use(
            WebSettings::Read(*Files::Read("assets/services.json"), fmt::format("127.0.0.1:{}", web.Port())));
        AccountDigest::SetLogin("corvane", "corvane");
        RemoteConfig::Create(config);
        playerLink.PlayerId = int32_t(arven.info.Id);
        playerLink.Sas = server.GameWorld.SignLink(arven.info.Id, "5"); // playerLink.EpochTime, see WebTest
    }
    template<class Command, class... Args> std::shared_ptr<Command> Run(Args... args)
    {
        const auto command = std::make_shared<Command>(args...);
        command->Run();
        EXPECT_TRUE(FramesUntil([&] { return command->status() == kStatus_Finished; }));
        return command;
    }
    // Runs a command and returns the server's message for the player, such as the reason of a refusal.
    template<class Command, class... Args> std::string Message(Args... args)
    {
        return Run<Command>(args...)->Response.errorMessage.value_or("");
    }

    DevServer::Server server{DevServer::Testing::TestWorld()};
    DevServer::WebServices& web = *server.Web;
    DevServer::Character& arven = server.GameWorld.accounts.front().characters[0];
    OwnGameData data;
    RemoteConfig config;
};
}

TEST_F(RealServices, ListServerReturnsGameServers)
{
    EXPECT_TRUE(Run<CheckVersionCommand>()->isAllOK());
    const auto regions = Run<RegionCommand>()->Response.Regions;
    ASSERT_EQ(regions.size(), 2u);
    const auto aurel = regions[0]->ServerGroups.at(0)->Servers.at(0);
    EXPECT_EQ(aurel->AuthPort, server.AccountPort());
    EXPECT_TRUE(regions[1]->ServerGroups.at(0)->Servers.at(0)->InMaintenance);
    const auto channels = Run<ChannelCommand>(aurel->Id)->Response.Channels;
    ASSERT_EQ(channels.size(), 4u);
    EXPECT_EQ(fmt::format("{} {} {}", channels[2]->Name, channels[2]->Status, channels[2]->Port),
              fmt::format("3 FULL {}", server.GamePort()));
    EXPECT_EQ(Message<ChannelCommand>(9), "There is no such server.\n");
    EXPECT_TRUE(Run<AnnouncementCommand>()->Response.Announcements.empty());
    data.SetGameServer(aurel);
    Run<NoticeService>();
    EXPECT_EQ(data.Notices.size(), 1u);
    EXPECT_EQ(Run<MailBoxLocaleService>(1)->Response.Locales.size(), 8u);
    Run<ConfigService>();
    EXPECT_TRUE(config.Global.IsAttendanceEnabled);
    EXPECT_FALSE(config.GetServerConfig(2, false).IsAttendanceEnabled);
}

// Claims are in front/screens/trade/tests/TwoTraders.cpp, as they need a bag.
TEST_F(RealServices, MailsAndEventsAreReadAndInvalidClaimsRefused)
{
    const auto mails = Run<MailBoxGetMessagesService>()->Response.Messages;
    EXPECT_EQ(mails.at(0).Items.at(0).ItemCount, 20);
    // The mail expires at the end of the sixth day after the player's first one, which is 31 May 2026 here.
    EXPECT_EQ(mails.at(0).ExpireDate,
              LocalTime(std::chrono::local_days(std::chrono::year(2026) / 6 / 6) + std::chrono::minutes(24 * 60 - 1)));
    EXPECT_THAT(web.Requests.back().head,
                testing::StartsWith(fmt::format("GET /mailbox/3/{}?sas=", playerLink.PlayerId)));
    EXPECT_EQ(web.Requests.back().Header("Content-Type"), "");
    EXPECT_TRUE(Run<MailBoxReadMessageService>(1)->Response.Success);
    EXPECT_EQ(Run<MailBoxGetSummaryService>()->Response.Summary.UnreadCount, int32_t(mails.size()) - 1);
    // The numbers are the ID of a mail, or those of an event and its reward.
    const std::pair<std::string, const char*> refused[] = {
        {Message<MailBoxClaimRewardService>(1), "You aren't in the game.\n"},
        {Message<MailBoxClaimRewardService>(5), "MAILBOX_MESSAGE_EXPIRED"},
        {Message<MailBoxClaimRewardService>(6), "MAILBOX_NO_ATTACHMENT"},
        {Message<DailyEventClaimService>(2, 7), "DAILY_REWARD_PREMIUM_ACCESS_REQUIRED"},
        {Message<DailyEventClaimService>(1, 5), "DAILY_REWARD_REWARD_NOT_YET_AVAILABLE"},  // too few days
        {Message<DailyEventClaimService>(3, 11), "DAILY_REWARD_REWARD_NOT_YET_AVAILABLE"}, // from tomorrow
        {Message<DailyEventClaimService>(5, 19), "DAILY_REWARD_REWARD_NOT_AVAILABLE"},     // a condition
        {Message<DailyEventPurchaseService>(5), "DAILY_REWARD_EVENT_NOT_ACTIVE"}};
    for (const auto& [message, expected] : refused)
        EXPECT_EQ(message, expected);
    const auto event = Run<DailyEventCategoriesService>()->Response.Categories.at(1).Events.at(1);
    EXPECT_FALSE(event.MeetsConditions);
    EXPECT_EQ(event.RequiredConditions->at(0).CurrentValue, "42"); // Arven's level
    EXPECT_TRUE(Run<DailyEventDetailService>(4)->Response.Rewards.at(0).IsAvailable)
        << "its rewards should be available after its end";
    playerLink.PlayerId++;
    EXPECT_EQ(Message<MailBoxGetSummaryService>(), "ATTENDANCE_SAS_INVALID_SIGNATURE")
        << "the link belongs to another player";
    playerLink.Sas.clear();
    EXPECT_TRUE(Run<WikiChestLootService>(50006u)->isAllOK()); // needs no signature
}

TEST_F(RealServices, EventsBeginAgainAfterTheirEnd)
{
    using std::chrono::days;
    const auto today = DevServer::TodayUtc();
    arven.playDays = {today - days(22), today - days(1), today}; // events are scheduled from the first of them
    arven.webActions = {{DevServer::WebAction::ClaimedReward, 1}};
    // ID (1000 more for an event that has begun again), marked and total days, and whether the first reward is claimed.
    std::string events;
    const auto command = Run<DailyEventCategoriesService>();
    for (const auto& category : command->Response.Categories)
        for (const auto& event : category.Events)
            events +=
                fmt::format("{} {}/{} {}, ", event.Id, event.MarkedDays, event.TotalDays, event.Rewards[0].IsClaimed);
    // An event begins again after the last day for its rewards: the first one today, the last one long enough ago to be
    // over once more.
    EXPECT_EQ(events, "1001 1/28 false, 1002 2/23 false, 1003 2/22 false, 1005 2/20 false, 1004 0/11 false, ")
        << "events that were over should have begun again";
    EXPECT_EQ(Message<DailyEventClaimService>(1001, 1001), "DAILY_REWARD_REWARD_NOT_YET_AVAILABLE");
    EXPECT_EQ(Run<MailBoxGetMessagesService>()->Response.Messages.size(), 2u) << "the other mails should have expired";
}

TEST_F(RealServices, AttendanceUsesUtcDays)
{
    clock.offset = -std::chrono::hours(3); // local time is still on the previous day
    // Only the first is in May.
    arven.webActions = {{DevServer::WebAction::MarkedDay, 20260502}, {DevServer::WebAction::MarkedDay, 20260430}};
    // The arguments are the month, the year, and how many days must be marked for the reward.
    EXPECT_EQ(Message<AttendanceClaimDailySingleService>(5u, 2026u, 2u), "ATTENDANCE_NOT_READY_FOR_DAY");
    EXPECT_EQ(Message<AttendanceMark>(), "ATTENDANCE_DAY_MARKED_SUCCESS");
    EXPECT_EQ(Message<AttendanceMark>(), "ATTENDANCE_RATE_LIMIT_EXCEEDED");
    EXPECT_EQ(Message<AttendanceClaimDailySingleService>(5u, 2026u, 2u), "You aren't in the game.\n")
        << "two days are marked";
    EXPECT_EQ(Message<AttendanceClaimDailySingleService>(5u, 2026u, 4u), "ATTENDANCE_NO_REWARD_DEFINITION");
    const auto month = Run<AttendanceMonthlyService>(5u, 2026u)->Response;
    EXPECT_EQ(month.MarkedDaysBitmap, 1 << 30 | 1 << 1) << "the 2nd and the 31st";
    EXPECT_TRUE(month.IsActive);
    EXPECT_THAT(month.MonthlyRewards,
                testing::Contains(testing::Field(&MonthlyRewardDayDto::IsSelectableReward, true)));
    EXPECT_FALSE(Run<AttendanceMonthlyService>(4u, 2026u)->Response.IsActive);
}

TEST_F(RealServices, MarketAndReportsNeedValidAccount)
{
    constexpr int32_t Any = -1;
    ShopInput wanted{.Type = Any,
                     .SubType = Any,
                     .Attributes = {},
                     .FilterAttributes = {},
                     .Job = Any,
                     .LevelStart = Any,
                     .LevelEnd = Any,
                     .ItemId = Any,
                     .ItemIds = {},
                     .RefineStart = Any,
                     .RefineEnd = Any,
                     .QuantityStart = Any,
                     .QuantityEnd = Any};
    const auto first = Run<ShopService>(1, wanted);
    ASSERT_TRUE(first->isAllOK());
    EXPECT_EQ(*first->Response.content->Find("data")->Find("total"), Json(40)); // offers in test-world.json
    const std::string next = *first->Response.content->Find("data")->Find("next_page_url")->As<std::string>();
    const auto second = std::make_shared<ShopService>(1, wanted);
    second->SetUrl(next);
    second->Run();
    ASSERT_TRUE(FramesUntil([&] { return second->status() == kStatus_Finished; }));
    EXPECT_EQ(*second->Response.content->Find("data")->Find("current_page"), Json(2)) << next;
    wanted.ItemIds = {19};
    EXPECT_EQ(*Run<ShopService>(1, wanted)->Response.content->Find("data")->Find("total"), Json(1));

    EXPECT_TRUE(Run<ReportWhisperService>(1, ReportWhisperInput{})->isAllOK());
    AccountDigest::SetLogin("corvane", "wrong");
    EXPECT_EQ(Message<ReportGeneralService>(1, ReportGeneralInput{}), "This isn't your account.\n");
}

TEST_F(RealServices, FailuresEndInTime)
{
    for (const DevServer::WebFault fault : {DevServer::WebFault::Wrong, DevServer::WebFault::Huge})
    {
        web.Fault = fault;
        EXPECT_EQ(Run<MailBoxGetSummaryService>()->result(), kResult_Error);
    }
    web.Fault = DevServer::WebFault::Normal;
    web.Delay = 2;                                                       // seconds
    const auto patient = std::make_shared<RegionCommand>();              // times out after 30 s
    const auto impatient = std::make_shared<MailBoxGetSummaryService>(); // times out after 5 s
    patient->Run();
    impatient->Run();
    ASSERT_TRUE(FramesUntil([&] { return web.Requests.size() == 4; })); // with the two above
    clock.Step(1);
    Frames(1, 0);
    EXPECT_EQ(patient->status(), kStatus_Running);
    web.Fault = DevServer::WebFault::Silent;
    clock.Step(4);
    Frames(1, 0);
    EXPECT_EQ(impatient->result(), kResult_Timeout);
    web.Fault = DevServer::WebFault::Normal;
    EXPECT_TRUE(FramesUntil([&] { return patient->status() == kStatus_Finished; }));
    EXPECT_TRUE(patient->isAllOK()) << "other requests should go on";
}

TEST_F(RealServices, ManyRequestsEndExactlyOnce)
{
    constexpr int Count = 100;
    int ended = 0;
    for (int i = 0; i < Count; ++i)
    {
        const auto command = std::make_shared<MailBoxGetSummaryService>();
        command->Finished.Add(*this, [&](const auto& sender) { ended += sender.isAllOK(); });
        command->Run();
    }
    EXPECT_TRUE(FramesUntil([&] { return ended == Count; }));
    Frames(3);
    EXPECT_EQ(ended, Count);
}
