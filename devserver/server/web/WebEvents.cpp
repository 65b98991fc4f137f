#include "core/GameTypes.h"
#include "runtime/Fields.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"
#include <algorithm>

// Events that reward days of play. `markedDays` in the world's file are a gift to new players.
namespace DevServer
{
namespace
{
// When an event begins anew, its IDs and those of its rewards grow by this number, so that players can claim again.
constexpr int32_t IdsPerRepetition = 1000;

// Returns the date from which the event's rewards can be claimed.
std::string ClaimStart(const Json& event)
{
    const std::string rule = Text(event, "rewardClaimType");
    if (rule == "oneventend") return Text(event, "endDate");
    if (rule == "scheduled") return Text(event, "rewardClaimStartDate");
    return Text(event, "startDate");
}

// Returns why the reward can't be claimed; none if it can.
std::optional<WebCode> ClaimRefusal(const Json& event, const Json& reward)
{
    if (IsTrue(reward, "isClaimed")) return REWARD_ALREADY_CLAIMED;
    if (!IsTrue(event, "meetsConditions")) return REWARD_NOT_AVAILABLE;
    if (!IsTrue(event, "hasAccess")) return PREMIUM_ACCESS_REQUIRED;
    if (Number(reward, "dayThreshold") > Number(event, "markedDays") || NowUtc() < ClaimStart(event))
        return REWARD_NOT_YET_AVAILABLE;
    const std::string deadline = Text(event, "rewardClaimDeadline");
    if (!deadline.empty() && deadline < NowUtc()) return REWARD_CLAIM_EXPIRED;
    return {};
}

// Writes the event's dates and marked days for this character. Returns how often the event has begun anew, as it does
// after the last day for its rewards. Only the first time, some days are marked beforehand.
int32_t ScheduleEvent(Json& event, const Character& character)
{
    using namespace std::chrono;
    const int32_t start = Number(event, "startDate"),
                  end = Number(event, "endDate"); // days since the first day of play
    const int32_t length = std::max({start, end, Number(event, "rewardClaimDeadline")}) - start + 1;
    const auto daysSinceFirst = int32_t((TodayUtc() - FirstDayOf(character)).count());
    const int32_t repetitions = std::max(daysSinceFirst - start, 0) / length;
    const sys_days firstDay = FirstDayOf(character) + days(repetitions * length);

    const auto isDuringEvent = [&](sys_days day) {
        return day >= firstDay + days(start) && day <= firstDay + days(end);
    };
    const auto playedDays = int32_t(std::ranges::count_if(character.playDays, isDuringEvent));
    const int32_t givenDays = repetitions ? 0 : Number(event, "markedDays");
    event["totalDays"] = end - start + 1;
    event["markedDays"] = givenDays + playedDays;
    ResolveDates(event, firstDay);
    return repetitions;
}

bool IsMet(const Json& condition, int32_t value)
{
    const auto number = [&](std::string_view name) {
        int32_t read = 0;
        ReadField(Text(condition, name), read);
        return read;
    };
    const int32_t wanted = number("requiredValue");
    const std::string comparison = Text(condition, "operator");
    if (comparison == "GreaterThan") return value > wanted;
    if (comparison == "GreaterThanOrEqual") return value >= wanted;
    if (comparison == "LessThan") return value < wanted;
    if (comparison == "LessThanOrEqual") return value <= wanted;
    if (comparison == "Between") return value >= wanted && value <= number("requiredValueMax");
    return value == wanted;
}
}

int32_t WebServices::ValueOf(const std::string& condition, const Character& character)
{
    if (condition == "Level") return character.info.Level;
    if (condition == "Job") return character.info.Job;
    if (condition == "Gender") return int32_t(RaceToSex(character.info.Job));
    if (condition == "AccountAge") return int32_t((TodayUtc() - FirstDayOf(character)).count());
    if (condition != "GuildId") return 0; // other conditions are about payments, and nobody pays
    const Guild* guild = _world.guilds.Of(character.info.Id);
    return guild ? int32_t(guild->Info.GuildID) : 0;
}

// Fills in how the character meets the event's conditions.
void WebServices::CheckConditions(Json& event, const Character& character)
{
    auto* conditions = event["requiredConditions"].As<Json::Array>();
    if (!conditions) return;
    for (Json& condition : *conditions)
    {
        condition =
            Complete(R"({"conditionType":"","operator":"","requiredValue":"","requiredValueMax":"","description":""})",
                     condition);
        const int32_t value = ValueOf(Text(condition, "conditionType"), character);
        condition["currentValue"] = std::to_string(value);
        condition["isMet"] = IsMet(condition, value);
        if (!IsTrue(condition, "isMet")) event["meetsConditions"] = false;
    }
}

// Returns the event as the call's character sees it.
Json WebServices::CompleteEvent(const Call& call, const Json& entry)
{
    Json event = Complete(
        R"({"id":0,"name":"","displayName":"","description":"","image":"","startDate":0,"endDate":0,"rewardClaimType":"immediate",
        "status":"active","isPremium":false,"requiredProduct":null,"hasAccess":true,"totalDays":0,"markedDays":0,"isMarkedToday":true,"meetsConditions":true,
        "requiredConditions":null,"rewards":[]})",
        entry);
    const int32_t idOffset = IdsPerRepetition * ScheduleEvent(event, *call.character);
    event["id"] = Number(event, "id") + idOffset;
    if (const std::string image = Text(event, "image"); !image.empty()) event["image"] = call.AddressOf(image);
    event["hasAccess"] = !IsTrue(event, "isPremium") || call.HasDone(WebAction::BoughtEvent, Number(event, "id"));
    CheckConditions(event, *call.character);

    const int32_t markedCount = Number(event, "markedDays");
    Json::Array markedDays; // clients want a list: 1, 2, ...
    for (int32_t day = 1; day <= markedCount; ++day)
        markedDays.push_back(day);
    event["progress"] =
        Json::Object{{"markedDays", markedDays}, {"totalMarkedDays", markedCount}, {"isMarkedToday", true}};

    for (Json& reward : Entries(event["rewards"]))
    {
        reward = Complete(
            R"({"id":0,"dayThreshold":1,"displayName":"","isClaimed":false,"isAvailable":false,"items":[]})", reward);
        reward["id"] = Number(reward, "id") + idOffset;
        reward["items"] = CompleteList(reward["items"], &AttachedItem);
        reward["isClaimed"] = call.HasDone(WebAction::ClaimedReward, Number(reward, "id"));
        reward["isAvailable"] = !ClaimRefusal(event, reward);
    }
    return event;
}

Json WebServices::GetEvents(const Call& call)
{
    const auto complete = [&](const Json& entry) { return CompleteEvent(call, entry); };
    Json categories = Data("events");
    for (Json& category : Entries(categories))
        category["events"] = CompleteList(category["events"], complete);
    return Json::Object{{"categories", categories}};
}

// Returns the event that the path names: "daily-events/1/77/events/5".
Json WebServices::FindEvent(const Call& call)
{
    const int32_t eventId = call.Argument(0);
    for (Json& category : Entries(Data("events")))
        for (const Json& entry : Entries(category["events"]))
            if (Json event = CompleteEvent(call, entry); Number(event, "id") == eventId) return event;
    throw Refusal{EVENT_NOT_FOUND};
}

Json WebServices::GetEvent(const Call& call)
{
    const Json event = FindEvent(call);
    return Json::Object{{"event", event},
                        {"hasAccess", *event.Find("hasAccess")},
                        {"progress", *event.Find("progress")},
                        {"rewards", *event.Find("rewards")}};
}

Json WebServices::ClaimEventReward(const Call& call)
{
    const int32_t rewardId = call.Argument(1);
    Json event = FindEvent(call);
    const Json& reward = FindById(event["rewards"], rewardId, REWARD_NOT_FOUND);
    if (const auto refusal = ClaimRefusal(event, reward)) throw Refusal{*refusal};
    Deliver(call, *reward.Find("items"));
    call.MarkDone(WebAction::ClaimedReward, rewardId);
    return Json::Object{
        {"rewardId", rewardId}, {"dayThreshold", Number(reward, "dayThreshold")}, {"items", *reward.Find("items")}};
}

// Sells access to an event. Players who have it don't pay again.
Json WebServices::BuyEvent(const Call& call)
{
    const int32_t eventId = call.Argument(0);
    Json event = FindEvent(call);
    if (!IsTrue(event, "meetsConditions") || Text(event, "endDate") < NowUtc()) throw Refusal{EVENT_NOT_ACTIVE};
    if (!IsTrue(event, "hasAccess"))
    {
        const Json& price = event["requiredProduct"];
        if (Text(price, "productType") != "gold") throw Refusal{.text = Token("WEB_GOLD_ONLY")};
        if (!call.player || !call.player->inventory.Pay(Number(price, "price")))
        {
            if (call.player) call.player->Inform("SAY_NO_GOLD");
            throw Refusal{.text = Token("WEB_NOT_PAID")};
        }
        call.MarkDone(WebAction::BoughtEvent, eventId);
    }
    return Json::Object{{"eventId", eventId}, {"productId", Number(event, "requiredProductId")}};
}
}
