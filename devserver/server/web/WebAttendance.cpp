#include "runtime/Clock.h"
#include "server/web/WebServices.h"
#include <bit>

// The attendance calendar. Players mark each day on which they come; the reward at day n needs n marked days in its
// month.
namespace DevServer
{
namespace
{
using namespace std::chrono;

// 20261224
int32_t NumberOf(year_month month, int32_t day)
{
    return (int(month.year()) * 100 + int32_t(unsigned(month.month()))) * 100 + day;
}

int32_t DaysWith(const WebServices::Call& call, WebAction action, year_month month) // bit 0 is day 1
{
    uint32_t days = 0;
    for (int32_t day = 1; day <= 31; ++day)
        days |= uint32_t(call.Has(action, NumberOf(month, day))) << (day - 1);
    return int32_t(days);
}

year_month AskedMonth(const WebServices::Call& call)
{
    const year_month month = year(call.numbers[2]) / std::chrono::month(unsigned(call.numbers[3]));
    if (!month.ok()) throw WebServices::Refusal{INVALID_MONTH_OR_YEAR};
    return month;
}
year_month ThisMonth() { return year_month_day(TodayUtc()).year() / year_month_day(TodayUtc()).month(); }

Json RewardOf(const WebServices::Call& call, year_month month, const Json& entry)
{
    Json reward = Complete(R"({"day":1,"isClaimed":false,"isSelectableReward":false,"rewards":[]})", entry);
    reward["isClaimed"] = call.Has(WebAction::ClaimedDay, NumberOf(month, Number(reward, "day")));
    int32_t id = 0;
    for (Json& item : Entries(reward["rewards"]))
    {
        item = Complete(
            R"({"rewardItemId":0,"itemId":0,"quantity":1,"description":"","isAvailable":true,"isSelectable":false,"unavailableReason":null})",
            item);
        item["rewardItemId"] = ++id;
        item["isSelectable"] = Is(reward, "isSelectableReward");
    }
    return reward;
}
}

Json WebServices::Month(const Call& call)
{
    const year_month month = AskedMonth(call);
    return Json::Object{{"year", call.numbers[2]},
                        {"month", call.numbers[3]},
                        {"claimedDaysBitmap", DaysWith(call, WebAction::ClaimedDay, month)},
                        {"success", true},
                        {"markedDaysBitmap", DaysWith(call, WebAction::MarkedDay, month)},
                        {"startDay", 1},
                        {"endDay", int32_t(unsigned((month / last).day()))},
                        {"isActive", month == ThisMonth()},
                        {"monthlyRewards", CompleteList(Data("attendance"), [&](const Json& entry) {
                             return RewardOf(call, month, entry);
                         })}};
}

Json WebServices::MarkDay(const Call& call)
{
    const int32_t today = NumberOf(ThisMonth(), int32_t(unsigned(year_month_day(TodayUtc()).day())));
    if (call.Has(WebAction::MarkedDay, today)) throw Refusal{RATE_LIMIT_EXCEEDED};
    call.Note(WebAction::MarkedDay, today);
    throw Success{DAY_MARKED_SUCCESS};
}

Json WebServices::ClaimDay(const Call& call)
{
    const year_month month = AskedMonth(call);
    const int32_t day = call.numbers[4];
    for (const Json& entry : Entries(Data("attendance")))
    {
        if (Number(entry, "day") != day) continue;
        if (std::popcount(uint32_t(DaysWith(call, WebAction::MarkedDay, month))) < day)
            throw Refusal{NOT_READY_FOR_DAY};
        Json reward = RewardOf(call, month, entry);
        if (Is(reward, "isClaimed")) throw Refusal{REWARD_ALREADY_CLAIMED};
        if (Is(reward, "isSelectableReward")) throw Refusal{NO_SELECTION_MADE}; // requests can't name a selection
        for (Json& item : Entries(reward["rewards"]))
            item["itemCount"] = Number(item, "quantity");
        Deliver(call, reward["rewards"]);
        call.Note(WebAction::ClaimedDay, NumberOf(month, day));
        throw Success{REWARD_CLAIMED_SUCCESS};
    }
    throw Refusal{NO_REWARD_DEFINITION};
}
}
