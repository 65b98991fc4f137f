#include "runtime/Clock.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"
#include "text/Format.h"
#include <algorithm>

namespace DevServer
{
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
    return Json::Object{{"settings", CompleteList(Data("settings"), [](const Json& setting) {
                             return Complete(R"({"serverOverrides":null})", setting);
                         })}};
}

// ---- days

std::chrono::sys_days TodayUtc() { return std::chrono::floor<std::chrono::days>(Clock::UtcNow()); }
std::chrono::sys_days FirstDayOf(const Character& character)
{
    return character.days.empty() ? TodayUtc() : *character.days.begin();
}

namespace
{
std::string Written(UtcTime time) { return Format("{0:yyyy-MM-ddTHH:mm:ss}", LocalTime(time.time_since_epoch())); }
}
std::string NowUtc() { return Written(Clock::UtcNow()); }

void TellDays(Json& entry, std::chrono::sys_days first)
{
    using namespace std::chrono;
    constexpr std::string_view Starts[] = {"sendDate", "startDate", "rewardClaimStartDate"},
                               Ends[] = {"expireDate", "endDate", "rewardClaimDeadline"};
    const auto tell = [&](std::string_view name, Tick at) {
        if (const Json* day = entry.Find(name); day && day->As<int32_t>())
            entry[name] = Written(first + days(*day->As<int32_t>()) + at);
    };
    for (const std::string_view name : Starts)
        tell(name, Tick(0));
    for (const std::string_view name : Ends)
        tell(name, hours(24) - minutes(1));
}

// ---- items

Json AttachedItem(const Json& entry)
{
    return Complete(
        R"({"itemId":0,"itemCount":1,"itemName":"","socket0":0,"socket1":0,"socket2":0,"attrType0":0,"attrType1":0,"attrType2":0,"attrType3":0,
        "attrType4":0,"attrType5":0,"attrType6":0,"attrValue0":0,"attrValue1":0,"attrValue2":0,"attrValue3":0,"attrValue4":0,"attrValue5":0,"attrValue6":0})",
        entry);
}

void WebServices::Deliver(const Call& call, const Json& items)
{
    if (!call.player) throw Refusal{.text = Token("WEB_NOT_PLAYING")};
    std::vector<GameItemData> stacks;
    for (const Json& told : *items.As<Json::Array>())
        for (GameItemData& stack :
             MakeItems(uint32_t(Number(told, "itemId")), uint32_t(std::max(Number(told, "itemCount"), 0))))
        {
            for (size_t i = 0; i < stack.Sockets.size(); ++i)
                if (const int32_t socket = Number(told, fmt::format("socket{}", i)))
                    stack.Sockets[i] = uint32_t(socket);
            for (size_t i = 0; i < stack.Attr.size(); ++i)
                stack.Attr[i] = {uint8_t(Number(told, fmt::format("attrType{}", i))),
                                 int16_t(Number(told, fmt::format("attrValue{}", i)))};
            stacks.push_back(stack);
        }
    if (call.player->inventory.Give(stacks)) return;
    call.player->Inform(NoRoom);
    throw Refusal{.text = Token(NoRoom)};
}
}
