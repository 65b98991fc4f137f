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
// Returns the date from which the event's rewards can be claimed.
std::string FirstClaim(const Json& event)
{
    const std::string rule = Text(event, "rewardClaimType");
    return Text(event, rule == "oneventend" ? "endDate" : rule == "scheduled" ? "rewardClaimStartDate" : "startDate");
}

int32_t WhyNotClaim(const Json& event, const Json& reward) // 0: it can be claimed
{
    if (Is(reward, "isClaimed")) return REWARD_ALREADY_CLAIMED;
    if (!Is(event, "meetsConditions")) return REWARD_NOT_AVAILABLE;
    if (!Is(event, "hasAccess")) return PREMIUM_ACCESS_REQUIRED;
    if (Number(reward, "dayThreshold") > Number(event, "markedDays") || NowUtc() < FirstClaim(event))
        return REWARD_NOT_YET_AVAILABLE;
    const std::string end = Text(event, "rewardClaimDeadline");
    return !end.empty() && end < NowUtc() ? REWARD_CLAIM_EXPIRED : 0;
}

// Writes the event's dates and marked days for this character. Returns how often the event has begun anew, as it does
// after the last day for its rewards. Only the first time, some days are marked beforehand.
int32_t DateEvent(Json& event, const Character& character)
{
    using namespace std::chrono;
    const int32_t begin = Number(event, "startDate"), end = Number(event, "endDate");
    const int32_t length = std::max({begin, end, Number(event, "rewardClaimDeadline")}) - begin + 1;
    const int32_t times = std::max(int32_t((TodayUtc() - FirstDayOf(character)).count()) - begin, 0) / length;
    const sys_days first = FirstDayOf(character) + days(times * length);
    const auto isOfIt = [&](sys_days day) { return day >= first + days(begin) && day <= first + days(end); };
    event["totalDays"] = end - begin + 1;
    event["markedDays"] =
        (times ? 0 : Number(event, "markedDays")) + int32_t(std::ranges::count_if(character.days, isOfIt));
    TellDays(event, first);
    return times;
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
    const Guild* guild = _world.GuildOf(character.info.Id);
    return guild ? int32_t(guild->Info.GuildID) : 0;
}

Json WebServices::EventFor(const Call& call, const Json& entry)
{
    Json event = Complete(
        R"({"id":0,"name":"","displayName":"","description":"","image":"","startDate":0,"endDate":0,"rewardClaimType":"immediate",
        "status":"active","isPremium":false,"requiredProduct":null,"hasAccess":true,"totalDays":0,"markedDays":0,"isMarkedToday":true,"meetsConditions":true,
        "requiredConditions":null,"rewards":[]})",
        entry);
    const int32_t newIds = 1000 * DateEvent(event, *call.character), marked = Number(event, "markedDays");
    event["id"] = Number(event, "id") + newIds;
    if (const std::string image = Text(event, "image"); !image.empty()) event["image"] = call.Address(image);
    event["hasAccess"] = !Is(event, "isPremium") || call.Has(WebAction::BoughtEvent, Number(event, "id"));
    if (auto* conditions = event["requiredConditions"].As<Json::Array>())
        for (Json& condition : *conditions)
        {
            condition = Complete(
                R"({"conditionType":"","operator":"","requiredValue":"","requiredValueMax":"","description":""})",
                condition);
            const int32_t value = ValueOf(Text(condition, "conditionType"), *call.character);
            condition["currentValue"] = std::to_string(value);
            condition["isMet"] = IsMet(condition, value);
            if (!Is(condition, "isMet")) event["meetsConditions"] = false;
        }
    Json::Array markedDays;
    for (int32_t day = 1; day <= marked; ++day)
        markedDays.push_back(day);
    event["progress"] = Json::Object{{"markedDays", markedDays}, {"totalMarkedDays", marked}, {"isMarkedToday", true}};
    for (Json& reward : Entries(event["rewards"]))
    {
        reward = Complete(
            R"({"id":0,"dayThreshold":1,"displayName":"","isClaimed":false,"isAvailable":false,"items":[]})", reward);
        reward["id"] = Number(reward, "id") + newIds;
        reward["items"] = CompleteList(reward["items"], &AttachedItem);
        reward["isClaimed"] = call.Has(WebAction::ClaimedReward, Number(reward, "id"));
        reward["isAvailable"] = WhyNotClaim(event, reward) == 0;
    }
    return event;
}

Json WebServices::Events(const Call& call)
{
    Json categories = Data("events");
    for (Json& category : Entries(categories))
        category["events"] = CompleteList(category["events"], [&](const Json& entry) { return EventFor(call, entry); });
    return Json::Object{{"categories", categories}};
}

Json WebServices::FindEvent(const Call& call)
{
    for (Json& category : Entries(Data("events")))
        for (const Json& entry : Entries(category["events"]))
            if (Json event = EventFor(call, entry); Number(event, "id") == call.numbers[2]) return event;
    throw Refusal{EVENT_NOT_FOUND};
}

Json WebServices::Event(const Call& call)
{
    const Json event = FindEvent(call);
    return Json::Object{{"event", event},
                        {"hasAccess", *event.Find("hasAccess")},
                        {"progress", *event.Find("progress")},
                        {"rewards", *event.Find("rewards")}};
}

Json WebServices::ClaimEvent(const Call& call)
{
    Json event = FindEvent(call);
    const Json& reward = FindId(event["rewards"], call.numbers[3], REWARD_NOT_FOUND);
    if (const int32_t fault = WhyNotClaim(event, reward)) throw Refusal{fault};
    Deliver(call, *reward.Find("items"));
    call.Note(WebAction::ClaimedReward, call.numbers[3]);
    return Json::Object{{"rewardId", call.numbers[3]},
                        {"dayThreshold", Number(reward, "dayThreshold")},
                        {"items", *reward.Find("items")}};
}

// Sells access to an event. Players who have it don't pay again.
Json WebServices::BuyEvent(const Call& call)
{
    Json event = FindEvent(call);
    if (!Is(event, "meetsConditions") || Text(event, "endDate") < NowUtc()) throw Refusal{EVENT_NOT_ACTIVE};
    if (!Is(event, "hasAccess"))
    {
        const Json& price = event["requiredProduct"];
        if (Text(price, "productType") != "gold") throw Refusal{.text = Token("WEB_GOLD_ONLY")};
        if (!call.player || !call.player->inventory.Pay(Number(price, "price")))
        {
            if (call.player) call.player->Inform("SAY_NO_GOLD");
            throw Refusal{.text = Token("WEB_NOT_PAID")};
        }
        call.Note(WebAction::BoughtEvent, call.numbers[2]);
    }
    return Json::Object{{"eventId", call.numbers[2]}, {"productId", Number(event, "requiredProductId")}};
}
}
