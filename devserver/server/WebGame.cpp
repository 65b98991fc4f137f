#include "runtime/Clock.h"
#include "server/WebServices.h"
#include "text/Format.h"
#include <algorithm>

namespace DevServer
{
namespace
{
enum : int32_t { // why not, and twice: well done
    INVALID_MONTH_OR_YEAR = 1001,
    FUTURE_REWARDS_NOT_ALLOWED = 1003,
    DAY_NOT_MARKED = 2002,
    NOT_READY_FOR_DAY = 2003,
    DAY_MARKED_SUCCESS = 2004,
    REWARD_ALREADY_CLAIMED = 3001,
    REWARD_CLAIMED_SUCCESS = 3005,
    EVENT_NOT_FOUND = 8001,
    PREMIUM_ACCESS_REQUIRED = 8003,
    REWARD_NOT_FOUND = 8004,
    REWARD_NOT_AVAILABLE = 8005,
    MAILBOX_MESSAGE_NOT_FOUND = 9001,
    MAILBOX_ALREADY_CLAIMED = 9003,
    MAILBOX_NO_ATTACHMENT = 9004
};

using namespace std::chrono;
year_month_day Today() { return year_month_day(floor<days>(Clock::LocalNow())); }
std::string Day(int32_t fromToday) { return Format("{0:yyyy-MM-ddTHH:mm:ss}", LocalTime(floor<days>(Clock::LocalNow()) + days(fromToday))); }

Json Item(const Json& entry)
{
    return Complete(R"({"itemId":0,"itemCount":1,"itemName":"","socket0":0,"socket1":0,"socket2":0,"attrType0":0,"attrType1":0,"attrType2":0,"attrType3":0,
        "attrType4":0,"attrType5":0,"attrType6":0,"attrValue0":0,"attrValue1":0,"attrValue2":0,"attrValue3":0,"attrValue4":0,"attrValue5":0,"attrValue6":0})",
                    entry);
}

Json MailWithAll(const Json& entry)
{
    Json mail = Complete(R"({"id":0,"messageType":0,"category":0,"title":"","content":"","image":null,"hasAttachment":false,"sendDate":"","expireDate":null,
        "priority":0,"isRead":false,"isClaimed":false,"canClaim":false,"items":[]})",
                         entry);
    mail["sendDate"] = Day(-1);
    mail["items"] = CompleteList(mail["items"], &Item);
    mail["hasAttachment"] = !Entries(mail["items"]).empty();
    mail["canClaim"] = Is(mail, "hasAttachment") && !Is(mail, "isClaimed");
    return mail;
}

Json EventWithAll(const Json& entry)
{
    Json event = Complete(R"({"id":0,"name":"","displayName":"","description":"","image":"","startDate":"","endDate":"","rewardClaimType":"immediate",
        "status":"active","isPremium":false,"requiredProduct":null,"hasAccess":true,"totalDays":7,"markedDays":0,"isMarkedToday":true,"meetsConditions":true,
        "requiredConditions":null,"rewards":[]})",
                          entry);
    const int32_t marked = Number(event, "markedDays");
    event["startDate"] = Day(1 - marked);
    event["endDate"] = Day(1 - marked + Number(event, "totalDays"));
    Json::Array markedDays;
    for (int32_t day = 1; day <= marked; ++day) markedDays.push_back(day);
    event["progress"] = Json::Object{{"markedDays", markedDays}, {"totalMarkedDays", marked}, {"isMarkedToday", true}};
    for (Json& reward : Entries(event["rewards"]))
    {
        reward = Complete(R"({"id":0,"dayThreshold":1,"displayName":"","isClaimed":false,"isAvailable":false,"items":[]})", reward);
        reward["items"] = CompleteList(reward["items"], &Item);
        reward["isAvailable"] = Is(event, "hasAccess") && !Is(reward, "isClaimed") && Number(reward, "dayThreshold") <= marked;
    }
    return event;
}
}

const std::map<std::string, WebServices::Answer> WebServices::GameAnswers{
    {"GET config/settings", &WebServices::Settings},
    {"GET mailbox/#/#", &WebServices::Mails},
    {"POST mailbox/#/#/read/#", &WebServices::ReadMail},
    {"POST mailbox/#/#/claim/#", &WebServices::ClaimMail},
    {"GET mailbox/#/#/summary", &WebServices::MailSummary},
    {"GET daily-events/#/#/categories", &WebServices::Events},
    {"GET daily-events/#/#/events/#", &WebServices::Event},
    {"POST daily-events/#/#/events/#/claim/#", &WebServices::ClaimEvent},
    {"POST daily-events/#/#/events/#/purchase", &WebServices::BuyEvent},
    {"GET attendance/#/#/monthly/#/#", &WebServices::Month},
    {"POST attendance/#/#/mark", &WebServices::MarkDay},
    {"POST attendance/#/#/claim/#/#/#", &WebServices::ClaimDay},
};

Json WebServices::Settings(const Call&)
{
    return Json::Object{{"settings", CompleteList(Data("settings"), [](const Json& setting) { return Complete(R"({"serverOverrides":null})", setting); })}};
}

Json WebServices::Mails(const Call& call)
{
    Json all = MailSummary(call);
    all["messages"] = CompleteList(Data("mails"), &MailWithAll);
    return all;
}

Json WebServices::MailSummary(const Call&)
{
    int32_t unread = 0, unclaimed = 0;
    for (const Json& mail : Entries(Data("mails")))
    {
        unread += !Is(mail, "isRead");
        unclaimed += Is(MailWithAll(mail), "canClaim");
    }
    const int32_t total = int32_t(Entries(Data("mails")).size());
    return Json::Object{{"summary", Json::Object{{"totalMessages", total}, {"unreadCount", unread}, {"unclaimedCount", unclaimed}}}};
}

Json WebServices::ReadMail(const Call& call)
{
    FindId(Data("mails"), call.numbers[2], MAILBOX_MESSAGE_NOT_FOUND)["isRead"] = true;
    return Json::Object{{"success", true}};
}

Json WebServices::ClaimMail(const Call& call)
{
    Json& mail = FindId(Data("mails"), call.numbers[2], MAILBOX_MESSAGE_NOT_FOUND);
    if (Is(mail, "isClaimed")) throw Refusal{MAILBOX_ALREADY_CLAIMED};
    if (Entries(mail["items"]).empty()) throw Refusal{MAILBOX_NO_ATTACHMENT};
    mail["isClaimed"] = true;
    return Json::Object{{"items", CompleteList(mail["items"], &Item)}};
}

Json WebServices::Events(const Call&)
{
    Json categories = Data("events");
    for (Json& category : Entries(categories)) category["events"] = CompleteList(category["events"], &EventWithAll);
    return Json::Object{{"categories", categories}};
}

Json& WebServices::EventOf(const Call& call)
{
    for (Json& category : Entries(Data("events")))
        for (Json& event : Entries(category["events"]))
            if (Number(event, "id") == call.numbers[2]) return event;
    throw Refusal{EVENT_NOT_FOUND};
}

Json WebServices::Event(const Call& call)
{
    const Json event = EventWithAll(EventOf(call));
    return Json::Object{{"event", event}, {"hasAccess", *event.Find("hasAccess")}, {"progress", *event.Find("progress")}, {"rewards", *event.Find("rewards")}};
}

Json WebServices::ClaimEvent(const Call& call)
{
    Json event = EventWithAll(EventOf(call));
    if (!Is(event, "hasAccess")) throw Refusal{PREMIUM_ACCESS_REQUIRED};
    Json& reward = FindId(event["rewards"], call.numbers[3], REWARD_NOT_FOUND);
    if (!Is(reward, "isAvailable")) throw Refusal{REWARD_NOT_AVAILABLE};
    FindId(EventOf(call)["rewards"], call.numbers[3], REWARD_NOT_FOUND)["isClaimed"] = true;
    return Json::Object{{"rewardId", call.numbers[3]}, {"dayThreshold", Number(reward, "dayThreshold")}, {"items", reward["items"]}};
}

Json WebServices::BuyEvent(const Call& call)
{
    Json& event = EventOf(call);
    event["hasAccess"] = true;
    return Json::Object{{"eventId", call.numbers[2]}, {"productId", Number(event, "requiredProductId")}};
}

// The rewards go round: each day gives the next one.
Json WebServices::Month(const Call& call)
{
    const year_month month = year(call.numbers[2]) / std::chrono::month(unsigned(call.numbers[3]));
    if (!month.ok()) throw Refusal{INVALID_MONTH_OR_YEAR};
    const bool isActive = month == Today().year() / Today().month();
    const int32_t last = int32_t(unsigned((month / std::chrono::last).day())), claimed = isActive ? _claimedDays : 0;
    const Json::Array& rewards = Entries(Data("attendance"));
    Json::Array days;
    for (int32_t day = 1; day <= last && !rewards.empty(); ++day)
    {
        Json reward =
            Complete(R"({"rewardItemId":0,"itemId":0,"quantity":1,"description":"","isAvailable":true,"isSelectable":false,"unavailableReason":null})",
                     rewards[size_t(day - 1) % rewards.size()]);
        reward["rewardItemId"] = day;
        days.push_back(
            Json::Object{{"day", day}, {"isClaimed", bool(claimed >> (day - 1) & 1)}, {"isSelectableReward", false}, {"rewards", Json::Array{reward}}});
    }
    return Json::Object{{"year", call.numbers[2]},
                        {"month", call.numbers[3]},
                        {"claimedDaysBitmap", claimed},
                        {"success", true},
                        {"markedDaysBitmap", isActive ? _markedDays : 0},
                        {"startDay", 1},
                        {"endDay", last},
                        {"isActive", isActive},
                        {"monthlyRewards", days}};
}

Json WebServices::MarkDay(const Call&)
{
    const int32_t today = 1 << (unsigned(Today().day()) - 1);
    if (_markedDays & today) throw Refusal{NOT_READY_FOR_DAY};
    _markedDays |= today;
    throw Success{DAY_MARKED_SUCCESS};
}

Json WebServices::ClaimDay(const Call& call)
{
    const year_month_day date = year(call.numbers[2]) / month(unsigned(call.numbers[3])) / day(unsigned(call.numbers[4]));
    if (!date.ok() || date.year() / date.month() != Today().year() / Today().month()) throw Refusal{INVALID_MONTH_OR_YEAR};
    const int32_t bit = 1 << (unsigned(date.day()) - 1);
    if (date > Today()) throw Refusal{FUTURE_REWARDS_NOT_ALLOWED};
    if (!(_markedDays & bit)) throw Refusal{DAY_NOT_MARKED};
    if (_claimedDays & bit) throw Refusal{REWARD_ALREADY_CLAIMED};
    _claimedDays |= bit;
    throw Success{REWARD_CLAIMED_SUCCESS};
}
}
