#pragma once
#include "webapi/WebCommand.h"
#include <algorithm>

// Requests for the calendar in which a player marks each day and claims its reward. How to run a request: WebCommand.h.
// `Fields` lists what is read from the reply: see JsonRecord.h.
namespace GameMain::API
{
struct RewardDisplayDto
{
    int32_t RewardItemId = 0; // number of this reward
    int32_t ItemId = 0;       // the kind of item
    int32_t Quantity = 0;
    std::string Description;
    bool IsAvailable = true, IsSelectable = false;
    std::string UnavailableReason;

    static void Fields(auto& self, auto&& json)
    {
        json("rewardItemId", self.RewardItemId);
        json("itemId", self.ItemId);
        json("quantity", self.Quantity);
        json("description", self.Description);
        json("isAvailable", self.IsAvailable);
        json("isSelectable", self.IsSelectable);
        json("unavailableReason", self.UnavailableReason);
    }
};

struct MonthlyRewardDayDto
{
    int32_t Day = 0; // number of marked days that the rewards need, not a day of the month
    std::vector<RewardDisplayDto> Rewards;
    bool IsClaimed = false;
    bool IsMarked = false;           // never read; IsDayMarked() knows the marked days
    bool IsSelectableReward = false; // the player gets only one of the rewards, and chooses it

    static void Fields(auto& self, auto&& json)
    {
        json("day", self.Day);
        json("isClaimed", self.IsClaimed);
        json("isSelectableReward", self.IsSelectableReward);
        json("rewards", self.Rewards);
    }
};

class GetMonthlyDailyRewardsResponse
{
public:
    int16_t Year = 0;
    int8_t Month = 0;
    int32_t ClaimedDaysBitmap = 0;                   // bit 0 = the rewards whose Day is 1
    std::vector<MonthlyRewardDayDto> MonthlyRewards; // by day
    std::string Message;                             // never sent
    bool Success = false;
    int32_t MarkedDaysBitmap = 0;    // bit 0 = the first of the month
    int8_t StartDay = 0, EndDay = 0; // of the campaign
    bool IsActive = false;

    bool IsDayClaimed(int32_t day) const { return ClaimedDaysBitmap & Bit(day); }
    bool IsDayMarked(int32_t day) const { return MarkedDaysBitmap & Bit(day); }
    void MarkDayClaimed(int32_t day) { ClaimedDaysBitmap |= Bit(day); }
    void MarkDay(int32_t day) { MarkedDaysBitmap |= Bit(day); }

    static void Fields(auto& self, auto&& json)
    {
        json("year", self.Year);
        json("month", self.Month);
        json("claimedDaysBitmap", self.ClaimedDaysBitmap);
        json("success", self.Success);
        json("markedDaysBitmap", self.MarkedDaysBitmap);
        json("startDay", self.StartDay);
        json("endDay", self.EndDay);
        json("isActive", self.IsActive);
        json.OrNull("monthlyRewards", self.MonthlyRewards);
        std::ranges::stable_sort(self.MonthlyRewards, {}, &MonthlyRewardDayDto::Day);
    }

private:
    static constexpr int32_t Bit(int32_t day) { return day >= 1 && day <= 31 ? 1 << (day - 1) : 0; }
};

// Replies that no request uses yet.
struct GetDailyRewardStatusResponse
{
    bool HasClaimedToday = false, CanClaimToday = false;
    int16_t CurrentStreak = 0;
    std::vector<RewardDisplayDto> AvailableRewards;
    bool IsSelectableReward = false;
    int32_t ClaimedDaysBitmap = 0;
    int8_t CurrentMonth = 0;
    int16_t CurrentYear = 0;
};
struct GrantedRewardDto
{
    int32_t ItemId = 0, Quantity = 0;
    std::string Description, Source;
};
struct MarkDailyRewardResponse
{
    bool Success = false;
    std::string Message;
    int16_t NewStreak = 0;
};
struct ClaimDailyRewardResponse : MarkDailyRewardResponse
{
    std::vector<GrantedRewardDto> GrantedRewards;
};

struct AttendanceMonthlyService final : GameApiServerCommand<GetMonthlyDailyRewardsResponse>
{
    AttendanceMonthlyService(uint32_t month, uint32_t year)
        : GameApiServerCommand(Method::Get, "attendance/" + PlayerPath("/monthly/{}/{}", year, month))
    {
    }
};

// These two return no data: the result is in `errorMessage` of the response, also after a success.
struct AttendanceMark final : GameApiServerCommand<NoRecord>
{
    AttendanceMark() : GameApiServerCommand(Method::Post, "attendance/" + PlayerPath("/mark")) {}
};
// `day` is that of MonthlyRewardDayDto.
struct AttendanceClaimDailySingleService final : GameApiServerCommand<NoRecord>
{
    AttendanceClaimDailySingleService(uint32_t month, uint32_t year, uint32_t day)
        : GameApiServerCommand(Method::Post, "attendance/" + PlayerPath("/claim/{}/{}/{}", year, month, day))
    {
    }
};
}
