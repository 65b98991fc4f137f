#include "runtime/Clock.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"
#include "text/Format.h"
#include <algorithm>

// The paths of the game services, and their common parts: settings, dates, and the delivery of items.
namespace DevServer
{
const std::map<std::string, WebServices::Handler> WebServices::GameHandlers{
    {"GET config/settings", &WebServices::GetSettings},
    {"GET mailbox/#/#", &WebServices::GetMails},
    {"POST mailbox/#/#/read/#", &WebServices::ReadMail},
    {"POST mailbox/#/#/claim/#", &WebServices::ClaimMail},
    {"GET mailbox/#/#/summary", &WebServices::GetMailSummary},
    {"GET daily-events/#/#/categories", &WebServices::GetEvents},
    {"GET daily-events/#/#/events/#", &WebServices::GetEvent},
    {"POST daily-events/#/#/events/#/claim/#", &WebServices::ClaimEventReward},
    {"POST daily-events/#/#/events/#/purchase", &WebServices::BuyEvent},
    {"GET attendance/#/#/monthly/#/#", &WebServices::GetMonth},
    {"POST attendance/#/#/mark", &WebServices::MarkDay},
    {"POST attendance/#/#/claim/#/#/#", &WebServices::ClaimDay},
};

Json WebServices::GetSettings(const Call&)
{
    const auto complete = [](const Json& setting) { return Complete(R"({"serverOverrides":null})", setting); };
    return Json::Object{{"settings", CompleteList(Data("settings"), complete)}};
}

// ---- dates

static std::string FormatTime(UtcTime time)
{
    // Format() only takes a LocalTime. This one still has the UTC time, because nothing adds the time zone.
    return Format("{0:yyyy-MM-ddTHH:mm:ss}", LocalTime(time.time_since_epoch()));
}

std::chrono::sys_days TodayUtc() { return std::chrono::floor<std::chrono::days>(Clock::UtcNow()); }
std::chrono::sys_days FirstDayOf(const Character& character)
{
    return character.playDays.empty() ? TodayUtc() : *character.playDays.begin();
}
std::string NowUtc() { return FormatTime(Clock::UtcNow()); }

void ResolveDates(Json& entry, std::chrono::sys_days firstDay)
{
    using namespace std::chrono;
    constexpr std::string_view Starts[] = {"sendDate", "startDate", "rewardClaimStartDate"},
                               Ends[] = {"expireDate", "endDate", "rewardClaimDeadline"};
    const auto resolve = [&](std::string_view name, Tick timeOfDay) {
        const Json* member = entry.Find(name);
        if (const auto* day = member ? member->As<int32_t>() : nullptr)
            entry[name] = FormatTime(firstDay + days(*day) + timeOfDay);
    };
    for (const std::string_view name : Starts)
        resolve(name, Tick(0));
    for (const std::string_view name : Ends)
        resolve(name, hours(24) - minutes(1));
}

// ---- items

Json AttachedItem(const Json& entry)
{
    return Complete(
        R"({"itemId":0,"itemCount":1,"itemName":"","socket0":0,"socket1":0,"socket2":0,"attrType0":0,"attrType1":0,"attrType2":0,"attrType3":0,
        "attrType4":0,"attrType5":0,"attrType6":0,"attrValue0":0,"attrValue1":0,"attrValue2":0,"attrValue3":0,"attrValue4":0,"attrValue5":0,"attrValue6":0})",
        entry);
}

// Sockets that aren't given stay those of a new item.
static void SetSocketsAndBonuses(GameItemData& stack, const Json& item)
{
    for (size_t i = 0; i < stack.Sockets.size(); ++i)
        if (const int32_t socket = Number(item, fmt::format("socket{}", i))) stack.Sockets[i] = uint32_t(socket);
    for (size_t i = 0; i < stack.Attr.size(); ++i)
        stack.Attr[i] = {uint8_t(Number(item, fmt::format("attrType{}", i))),
                         int16_t(Number(item, fmt::format("attrValue{}", i)))};
}

void WebServices::Deliver(const Call& call, const Json& items)
{
    if (!call.player) throw Refusal{.text = Token("WEB_NOT_PLAYING")};
    std::vector<GameItemData> stacks;
    for (const Json& item : *items.As<Json::Array>())
    {
        const auto count = uint32_t(std::max(Number(item, "itemCount"), 0));
        for (GameItemData& stack : MakeItems(uint32_t(Number(item, "itemId")), count))
        {
            SetSocketsAndBonuses(stack, item);
            stacks.push_back(stack);
        }
    }
    if (call.player->inventory.Put(stacks)) return;
    call.player->Inform(NoRoom);
    throw Refusal{.text = Token(NoRoom)};
}
}
