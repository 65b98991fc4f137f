#include "WebFixture.h"
#include "webapi/AccountDigest.h"
#include "webapi/Attendance.h"
#include "webapi/DailyEvents.h"
#include "webapi/ListCommands.h"
#include "webapi/MailBox.h"
#include "webapi/ReportServices.h"
#include "webapi/ShopService.h"
#include "webapi/WikiService.h"

using namespace GameMain;
using namespace GameMain::API;
using namespace GameMain::API::Testing;

namespace
{
struct Services : WebTest
{
    // Runs a command and returns its request: method, address and body.
    template<class Command, class... Args> std::string Sent(Args... args)
    {
        std::make_shared<Command>(args...)->Run();
        return TakeEvents() + http.last.body.value_or("");
    }
    // Returns a successful reply with this data.
    static std::string Reply(const std::string& data)
    {
        return R"({"status":true,"encrypted":false,"data":)" + data + "}";
    }
    OwnGameData data;
};
const std::string signature = R"({"sas":"abc","epochTime":5})"; // body of signed requests

constexpr std::string_view ItemText =
    R"({"itemId":27001,"itemCount":5,"itemName":"Potion","socket0":1,"socket1":2,"socket2":3,)"
    R"("attrType0":1,"attrType1":0,"attrType2":0,"attrType3":0,"attrType4":0,"attrType5":0,"attrType6":7,)"
    R"("attrValue0":50,"attrValue1":0,"attrValue2":0,"attrValue3":0,"attrValue4":0,"attrValue5":0,"attrValue6":-9})";
}

TEST_F(Services, CommandsSendTheirRequests)
{
    const std::string query = "?sas=abc&epochTime=5"; // the same signature without a body
    Farm::FarmId = 4;
    data.SetGameServer(std::make_shared<GameServer>());
    data.GetGameServer()->Id = 9;
    const std::pair<std::string, std::string> rows[] = {
        {Sent<CheckVersionCommand>(), R"(POST:http://list/api/farm{"version":")" + Device::Version() +
                                          R"(","platform":"Android","farm":"Corvane2"})"},
        {Sent<RegionCommand>(), "GET:http://list/api/region/4"},
        {Sent<ChannelCommand>(3), "GET:http://list/api/server/3/channels"},
        {Sent<AnnouncementCommand>(), "GET:http://list/api/farm/4/announcement"},
        {Sent<NoticeService>(), "GET:http://list/api/server/9/notices"},
        {Sent<MailBoxLocaleService>(3), "GET:http://list/api/server/3/locales"},
        {Sent<WikiChestLootService>(50011u), "POST:http://wiki/3/77/chest-loot/50011" + signature},
        {Sent<MailBoxGetMessagesService>(), "GET:http://game/mailbox/3/77" + query},
        {Sent<MailBoxReadMessageService>(12), "POST:http://game/mailbox/3/77/read/12" + signature},
        {Sent<MailBoxClaimRewardService>(12), "POST:http://game/mailbox/3/77/claim/12" + signature},
        {Sent<MailBoxGetSummaryService>(), "GET:http://game/mailbox/3/77/summary" + query},
        {Sent<DailyEventCategoriesService>(), "GET:http://game/daily-events/3/77/categories" + query},
        {Sent<DailyEventDetailService>(6), "GET:http://game/daily-events/3/77/events/6" + query},
        {Sent<DailyEventClaimService>(6, 8), "POST:http://game/daily-events/3/77/events/6/claim/8" + signature},
        {Sent<DailyEventPurchaseService>(6), "POST:http://game/daily-events/3/77/events/6/purchase" + signature},
        {Sent<AttendanceMonthlyService>(3u, 2025u), "GET:http://game/attendance/3/77/monthly/2025/3" + query},
        {Sent<AttendanceMark>(), "POST:http://game/attendance/3/77/mark" + signature},
        {Sent<AttendanceClaimDailySingleService>(3u, 2025u, 14u),
         "POST:http://game/attendance/3/77/claim/2025/3/14" + signature},
    };
    for (const auto& [sent, expected] : rows)
        EXPECT_EQ(sent, expected);
}

TEST_F(Services, RegionsAreRead)
{
    constexpr const char* Regions = R"([{"id": 1, "name": "Europe", "groups": [
        {"id": 2, "name": "Old", "is_recommended_server": false, "recommended_server_condition_type": "none",
         "servers": [
            {"id": 3, "internal_id": 30, "name": "Eagle", "is_new": true, "is_recommended": false,
             "current_user_count": 5, "in_maintanance": true, "auth_ip": "1.2.3.4", "auth_port": 11000},
            {"id": 4, "internal_id": "x", "name": "Falcon", "is_new": true, "is_recommended": false,
             "current_user_count": 5, "in_maintanance": true, "auth_ip": "1.2.3.4", "auth_port": 11000}]},
        {"id": 2, "name": "New", "is_recommended_server": false, "recommended_server_condition_type": "none",
         "servers": []}]}])";
    const auto regions = RunWithReply<RegionCommand>(Reply(Regions))->Response.Regions;
    ASSERT_EQ(regions.size(), 1u);
    EXPECT_EQ(regions[0]->GetGameServerGroup(2)->Name, "Old") << "the first group with an ID should count";
    EXPECT_EQ(regions[0]->GetGameServerGroup(3), nullptr);
    const auto old = regions[0]->ServerGroups[0];
    EXPECT_EQ(old->GetGameServer(30), nullptr) << "30 is the internal ID";
    EXPECT_FALSE(old->Recommendable());
    old->Servers[1]->IsRecommended = true;
    EXPECT_TRUE(old->Recommendable());
    const auto eagle = old->GetGameServer(3);
    EXPECT_EQ(fmt::format("{} {} {} {} {} {}:{}", eagle->InternalId, eagle->Name, eagle->IsNew, eagle->CurrentUserCount,
                          eagle->InMaintenance, eagle->AuthIp, eagle->AuthPort),
              "30 Eagle true 5 true 1.2.3.4:11000");
    EXPECT_EQ(old->GetGameServer(4)->InternalId, 0) << "an invalid internal ID should be ignored";
}

TEST_F(Services, ChannelsBeforeInvalidOneAreRead)
{
    constexpr const char* Channels =
        R"([{"name":"1","ip_address":"1.2.3.4","port":13000,"status":"FULL","is_premium":true},{"name":"2"}])";
    const auto command = RunWithReply<ChannelCommand>(Reply(Channels), 3);
    EXPECT_EQ(command->result(), kResult_Error);
    ASSERT_EQ(command->Response.Channels.size(), 1u);
    const GameServerChannel& first = *command->Response.Channels[0];
    EXPECT_EQ(fmt::format("{} {} {} {} {}", first.Name, first.IpAddress, first.Port, first.Status, first.IsPremium),
              "1 1.2.3.4 13000 FULL true");
}

TEST_F(Services, FarmAnnouncementsAndTextsAreRead)
{
    RunWithReply<CheckVersionCommand>(Reply(R"({"farm_id":6,"name":"Main","server_url":"a","download_url":"b"})"));
    EXPECT_EQ(fmt::format("{} {} {} {}", Farm::FarmId, Farm::Name, Farm::ServerUrl, Farm::DownloadUrl), "6 Main a b");

    const auto news = RunWithReply<AnnouncementCommand>(Reply(R"([{"title":"a","content":"b","is_pre_notice":true}])"));
    const Announcement& announcement = news->Response.Announcements.at(0);
    EXPECT_EQ(announcement.Title, "a");
    EXPECT_EQ(announcement.Message, "b");
    EXPECT_TRUE(announcement.IsPreNotice);

    constexpr const char* Texts = R"([{"key":"A","value":"1"},{"key":"A","value":"2"}])";
    const auto texts = RunWithReply<MailBoxLocaleService>(Reply(Texts), 3);
    EXPECT_EQ(texts->Response.Locales.at("A"), "1") << "the first text of a key should count";
}

TEST_F(Services, NoticesKeepTheirDisplayCount)
{
    data.SetGameServer(std::make_shared<GameServer>());
    const auto notice = [](int id, std::string_view date) {
        return fmt::format(
            R"({{"id":{},"content":"Hello","type":2,"display_date":"{}","display_interval":30,"repetition_count":-1}})",
            id, date);
    };
    constexpr std::string_view day = "2025-03-01 10:00:00";
    RunWithReply<NoticeService>(Reply("[" + notice(1, day) + "," + notice(2, day) + "]"));
    ASSERT_EQ(data.Notices.size(), 2u);
    EXPECT_EQ(data.Notices[0].Type, EnumNoticeType::SmallNotice);
    EXPECT_EQ(data.DictNoticeData[1].LastDisplayDate, NoDate);
    data.DictNoticeData[1].DisplayCount = 7;

    EXPECT_EQ(RunWithReply<NoticeService>(Reply("null"))->result(), kResult_Error);
    EXPECT_EQ(data.Notices.size(), 2u);
    EXPECT_EQ(RunWithReply<NoticeService>(Reply("[" + notice(1, day) + "," + notice(3, "soon") + "]"))->result(),
              kResult_Error);
    EXPECT_EQ(data.Notices.size(), 1u) << "notices before the damaged one should be read";
    EXPECT_EQ(data.DictNoticeData[1].DisplayCount, 7);
    EXPECT_EQ(data.DictNoticeData.size(), 2u);

    const auto endless = std::make_shared<NoticeService>();
    endless->Run();
    clock.Step(1e6);
    Frames(1, 0);
    EXPECT_EQ(endless->status(), kStatus_Running) << "this request should have no timeout";
}

TEST_F(Services, ReportsSendAccountDigest)
{
    // The MD5 hash of "zo?p?sssalt": other characters than ASCII become question marks.
    EXPECT_EQ(AccountDigest::CreateHash("zo\xC3\xAB", "p\xC3\xA4ss", "salt"), "19D7F61B16A8D2C8507DD17719DA9705");
    AccountDigest::SetLogin("bob", "secret");
    const std::string hash = AccountDigest::CreateHash("bob", "secret", "salt");
    const LocalTime time = std::chrono::local_days(std::chrono::year(2025) / 3 / 1) + std::chrono::milliseconds(1999);
    const std::string head = R"({"hash":")" + hash +
                             R"(","reporterCharacterName":"Selka","u":"bob","reportType":2,"characterName":"Arven",)";

    const ReportWhisperInput whispers{
        .ReportType = 2,
        .WhisperType = WHISPER_TYPE_CHAT,
        .CharacterName = "Arven",
        .ReporterCharacterName = "Selka",
        .Messages = {{.IsSelf = true, .Message = "Hi", .Time = time, .Hash = 4'000'000'000}},
    };
    EXPECT_EQ(Sent<ReportWhisperService>(3, whispers),
              "POST:http://report/3/whisper" + head +
                  R"("whisperType":0,"messages":[{"message":"Hi","time":1740787201,"self":true,"hash":4000000000}]})");
    EXPECT_THAT(Sent<ReportWhisperService>(3, ReportWhisperInput{}), testing::HasSubstr(R"("messages":[]})"));
    const ReportGeneralInput line{
        .ReportType = 2,
        .ChatType = CHAT_TYPE_PARTY,
        .CharacterName = "Arven",
        .Message = "Hi",
        .Time = time,
        .ReporterCharacterName = "Selka",
        .Hash = 9,
    };
    const auto general = std::make_shared<ReportGeneralService>(3, line);
    general->Run();
    EXPECT_EQ(TakeEvents() + *http.last.body,
              "POST:http://report/3/general" + head +
                  R"("chatType":3,"messages":[{"message":"Hi","time":1740787201,"hash":9,"self":false}]})");
    EXPECT_THAT(general->Trace(), testing::AllOf(testing::StartsWith("[ReportGeneralService]\n"),
                                                 testing::Not(testing::HasSubstr(hash))));
}

TEST_F(Services, MarketPagesAreRequestedFromMarketServer)
{
    AccountDigest::SetLogin("bob", "secret");
    ShopInput input;
    input.Type = 1;
    input.Attributes = {{.Type = 5, .Value = -20}};
    input.FilterAttributes = {{.Type = 7, .MinValue = 10, .MaxValue = 15}};
    input.ItemIds = {19, 29};
    input.QuantityEnd = 200;
    EXPECT_EQ(
        Sent<ShopService>(3, input),
        R"(POST:http://market/api/shop/3?page=1{"hash":")" + AccountDigest::Hash() +
            R"(","u":"bob","itemId":0,"type":1,"subType":0,"job":0,"levelStart":0,"levelEnd":0,"refineStart":0,"refineEnd":0,"minStack":0,"maxStack":200,)"
            R"("attributes":[{"type":5,"value":-20}],"filterAttributes":[{"type":7,"valMin":10,"valMax":15}],"itemIds":[19,29]})");
    for (const char* page : {"http://market/api/shop/3?page=2", "shop/3?page=2"})
    {
        const auto next = std::make_shared<ShopService>(3, ShopInput{});
        next->SetUrl(page);
        next->Run();
        EXPECT_EQ(TakeEvents(), "POST:http://market/api/shop/3?page=2");
        EXPECT_THAT(*http.last.body, testing::EndsWith(R"("attributes":[],"filterAttributes":[],"itemIds":[]})"));
    }
}

TEST_F(Services, MailsAreRead)
{
    const std::string items = "[" + std::string(ItemText) + "]";
    const std::string mail =
        R"({"id":1,"messageType":300,"category":1,"title":"T","content":"C","image":null,"hasAttachment":true,)"
        R"("sendDate":"soon","expireDate":null,"priority":2,"isRead":false,"isClaimed":false,"canClaim":true,"items":)" +
        items + "}";
    const auto box = RunWithReply<MailBoxGetMessagesService>(Reply(R"({"messages":[)" + mail + R"(],"summary":null})"));
    ASSERT_EQ(box->Response.Messages.size(), 1u);
    const MailboxMessageDto& message = box->Response.Messages[0];
    EXPECT_EQ(int(message.MessageType), 300 % 256) << "only the low byte should count";
    EXPECT_EQ(message.SendDate, NoDate);
    EXPECT_EQ(message.ExpireDate, std::nullopt);
    const MailboxItemDto& item = message.Items.at(0);
    EXPECT_EQ(item.Sockets[2], 3);
    EXPECT_EQ(item.AttrTypes[6], 7);
    EXPECT_EQ(item.AttrValues[6], -9);

    const auto summary = RunWithReply<MailBoxGetSummaryService>(
        Reply(R"({"summary":{"totalMessages":3,"unreadCount":2,"unclaimedCount":1}})"));
    EXPECT_EQ(summary->Response.Summary.UnreadCount, 2);
    EXPECT_TRUE(RunWithReply<MailBoxReadMessageService>(Reply(R"({"success":true})"), 1)->Response.Success);
    const auto claim = RunWithReply<MailBoxClaimRewardService>(Reply(R"({"items":)" + items + "}"), 1);
    EXPECT_EQ(claim->Response.Items.at(0).ItemName, "Potion");
    EXPECT_EQ(RunWithReply<MailBoxClaimRewardService>(Reply(R"({"items":null})"), 1)->result(), kResult_Error);
}

TEST_F(Services, ChestContentsAreRead)
{
    const auto read = [&](const std::string& items) {
        return RunWithReply<WikiChestLootService>(
                   R"({"status":true,"data":{"data":{"type":"all","items":)" + items + "}}}", 1u)
            ->Response;
    };
    EXPECT_EQ(read("null").Type, "all");
    EXPECT_EQ(read(R"([{"itemId":19,"quantity":2}])").Items.at(0).Quantity, 2);
}

TEST_F(Services, EventsAreRead)
{
    const std::string event =
        R"("id":6,"name":"n","displayName":"d","description":"x","image":"i","startDate":"2025-03-01","endDate":"2025-03-31",)"
        R"("rewardClaimDeadline":"soon","rewardClaimType":"immediate","status":"active","isPremium":true,)";
    const std::string reward =
        R"({"id":8,"dayThreshold":3,"displayItemId":null,"displayName":"r","isClaimed":false,"isAvailable":true,"items":[)" +
        std::string(ItemText) + "]}";
    const auto readEvents = [&](const std::string& days) {
        return RunWithReply<DailyEventCategoriesService>(Reply(
            R"({"categories":[{"id":1,"name":"n","displayName":"d","events":[{)" + event +
            R"("requiredProductId":4,"requiredProduct":{"productType":"gold","price":100},"hasAccess":false,"totalDays":7,)"
            R"("markedDays":2,"isMarkedToday":true,"meetsConditions":false,"requiredConditions":null,)"
            R"("progress":{"markedDays":[)" +
            days + R"(],"totalMarkedDays":2,"isMarkedToday":true},"rewards":[)" + reward + "]}]}]}"));
    };
    for (const char* invalidDays : {"1,2.5", "3000000000", "null"})
        EXPECT_EQ(readEvents(invalidDays)->result(), kResult_Error) << invalidDays;
    const auto command = readEvents("1,2");
    const EventSummaryDto& read = command->Response.Categories.at(0).Events.at(0);
    EXPECT_EQ(read.RewardClaimDeadline, std::nullopt);
    EXPECT_EQ(read.RequiredProduct->Price, 100);
    EXPECT_EQ(read.HasAccess, false);
    EXPECT_FALSE(read.MeetsConditions);
    EXPECT_FALSE(read.RequiredConditions);
    EXPECT_THAT(read.Progress.MarkedDays, testing::ElementsAre(1, 2));
    EXPECT_EQ(read.Rewards.at(0).DisplayItemId, std::nullopt);
    EXPECT_EQ(read.Rewards.at(0).Items.at(0).ItemId, 27001);

    const auto detail = RunWithReply<DailyEventDetailService>(
        Reply(R"({"event":null,"hasAccess":true,"progress":null,"rewards":[]})"), 6);
    EXPECT_EQ(detail->Response.Event.Id, 0);
    EXPECT_EQ(detail->Response.HasAccess, true);
    const auto claim =
        RunWithReply<DailyEventClaimService>(Reply(R"({"rewardId":8,"dayThreshold":3,"items":[]})"), 6, 8);
    EXPECT_EQ(claim->Response.DayThreshold, 3);
    const auto purchase = RunWithReply<DailyEventPurchaseService>(Reply(R"({"eventId":6,"productId":4})"), 6);
    EXPECT_EQ(purchase->Response.ProductId, 4);
}

TEST_F(Services, AttendanceMonthIsRead)
{
    const auto day = [](int number) {
        return fmt::format(R"({{"day":{},"isClaimed":true,"isSelectableReward":false,"rewards":[]}})", number);
    };
    const auto readMonth = [&](const std::string& rewards) {
        return RunWithReply<AttendanceMonthlyService>(
                   Reply(
                       R"({"year":70000,"month":3,"claimedDaysBitmap":1073741825,"success":true,"markedDaysBitmap":2,)"
                       R"("startDay":1,"endDay":31,"isActive":true,"monthlyRewards":)" +
                       rewards + "}"),
                   3u, 2025u)
            ->Response;
    };
    EXPECT_TRUE(readMonth("null").isOK);
    auto month = readMonth("[" + day(3) + "," + day(1) + "," + day(2) + "]");
    EXPECT_EQ(month.Year, 4464) << "only the low 16 bits should count";
    EXPECT_THAT(month.MonthlyRewards, testing::ElementsAre(testing::Field(&MonthlyRewardDayDto::Day, 1),
                                                           testing::Field(&MonthlyRewardDayDto::Day, 2),
                                                           testing::Field(&MonthlyRewardDayDto::Day, 3)));
    EXPECT_TRUE(month.IsDayClaimed(1) && month.IsDayClaimed(31));
    for (const int number : {0, 2, 32})
        EXPECT_FALSE(month.IsDayClaimed(number)) << number;
    month.MarkDay(5);
    month.MarkDay(32); // ignored
    EXPECT_EQ(month.MarkedDaysBitmap, 0b10010);
}
