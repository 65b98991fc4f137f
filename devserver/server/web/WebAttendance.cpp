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

// Returns the number by which a character's actions store a day: 20261224.
int32_t IdOfDay(year_month month, int32_t day)
{
    return (int(month.year()) * 100 + int32_t(unsigned(month.month()))) * 100 + day;
}

// Returns the days of the month for which the character has done the action; bit 0 is day 1.
int32_t DaysWith(const WebServices::Call& call, WebAction action, year_month month)
{
    uint32_t days = 0;
    for (int32_t day = 1; day <= 31; ++day)
        if (call.HasDone(action, IdOfDay(month, day))) days |= 1u << (day - 1);
    return int32_t(days);
}

// The path's arguments begin with year and month.
year_month RequestedMonth(const WebServices::Call& call)
{
    const year_month month = year(call.Argument(0)) / std::chrono::month(unsigned(call.Argument(1)));
    if (!month.ok()) throw WebServices::Refusal{INVALID_MONTH_OR_YEAR};
    return month;
}

year_month ThisMonth()
{
    const year_month_day today(TodayUtc());
    return today.year() / today.month();
}

Json CompleteReward(const WebServices::Call& call, year_month month, const Json& entry)
{
    Json reward = Complete(R"({"day":1,"isClaimed":false,"isSelectableReward":false,"rewards":[]})", entry);
    reward["isClaimed"] = call.HasDone(WebAction::ClaimedDay, IdOfDay(month, Number(reward, "day")));
    int32_t id = 0;
    for (Json& item : Entries(reward["rewards"]))
    {
        item = Complete(
            R"({"rewardItemId":0,"itemId":0,"quantity":1,"description":"","isAvailable":true,"isSelectable":false,"unavailableReason":null})",
            item);
        item["rewardItemId"] = ++id;
        item["isSelectable"] = IsTrue(reward, "isSelectableReward");
    }
    return reward;
}
}

Json WebServices::GetMonth(const Call& call)
{
    const year_month month = RequestedMonth(call);
    const auto complete = [&](const Json& entry) { return CompleteReward(call, month, entry); };
    return Json::Object{{"year", call.Argument(0)},
                        {"month", call.Argument(1)},
                        {"claimedDaysBitmap", DaysWith(call, WebAction::ClaimedDay, month)},
                        {"success", true},
                        {"markedDaysBitmap", DaysWith(call, WebAction::MarkedDay, month)},
                        {"startDay", 1},
                        {"endDay", int32_t(unsigned((month / last).day()))},
                        {"isActive", month == ThisMonth()},
                        {"monthlyRewards", CompleteList(Data("attendance"), complete)}};
}

Json WebServices::MarkDay(const Call& call)
{
    const auto day = int32_t(unsigned(year_month_day(TodayUtc()).day()));
    const int32_t today = IdOfDay(ThisMonth(), day);
    if (call.HasDone(WebAction::MarkedDay, today)) throw Refusal{RATE_LIMIT_EXCEEDED};
    call.MarkDone(WebAction::MarkedDay, today);
    throw Success{DAY_MARKED_SUCCESS};
}

Json WebServices::ClaimDay(const Call& call)
{
    const year_month month = RequestedMonth(call);
    const int32_t day = call.Argument(2);
    const Json::Array& entries = Entries(Data("attendance"));
    const auto entry = std::ranges::find(entries, day, [](const Json& one) { return Number(one, "day"); });
    if (entry == entries.end()) throw Refusal{NO_REWARD_DEFINITION};
    const int markedDays = std::popcount(uint32_t(DaysWith(call, WebAction::MarkedDay, month)));
    if (markedDays < day) throw Refusal{NOT_READY_FOR_DAY};

    Json reward = CompleteReward(call, month, *entry);
    if (IsTrue(reward, "isClaimed")) throw Refusal{REWARD_ALREADY_CLAIMED};
    if (IsTrue(reward, "isSelectableReward")) throw Refusal{NO_SELECTION_MADE}; // requests can't name a selection
    for (Json& item : Entries(reward["rewards"]))
        item["itemCount"] = Number(item, "quantity"); // as Deliver() expects it
    Deliver(call, reward["rewards"]);
    call.MarkDone(WebAction::ClaimedDay, IdOfDay(month, day));
    throw Success{REWARD_CLAIMED_SUCCESS};
}
}
