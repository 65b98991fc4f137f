#pragma once
#include "runtime/Clock.h"
#include "webapi/AttachedItem.h"
#include "webapi/WebCommand.h"

// Requests for events in which a player takes part on several days and claims rewards. How to run a request:
// WebCommand.h. `Fields` lists what is read from the reply: see JsonRecord.h.
namespace GameMain::API
{
// Not used: ProductDto has the type as a text.
ENUMERATION(EnumProductType, int32_t, DragonCoin, DragonMark, Gold)

// The price of access to an event.
struct ProductDto
{
    std::string ProductType; // "gold", "dragoncoin" or "dragonmark"
    int32_t Price = 0;

    static void Fields(auto& self, auto&& json)
    {
        json("productType", self.ProductType);
        json("price", self.Price);
    }
};

struct ConditionDisplayDto
{
    std::string ConditionType; // "Level", "TotalRecharge", "AccountAge", "Gender", "GuildId", "Job"
    std::string Operator;      // "GreaterThan", "GreaterThanOrEqual", "LessThan", "LessThanOrEqual", "Between"
    std::string RequiredValue, RequiredValueMax; // the second for "Between"
    std::string CurrentValue;
    bool IsMet = false;
    std::string Description;

    static void Fields(auto& self, auto&& json)
    {
        json("conditionType", self.ConditionType);
        json("operator", self.Operator);
        json("requiredValue", self.RequiredValue);
        json("requiredValueMax", self.RequiredValueMax);
        json("currentValue", self.CurrentValue);
        json("isMet", self.IsMet);
        json("description", self.Description);
    }
};

struct EventProgressDto
{
    std::vector<int32_t> MarkedDays; // day numbers; a day is marked if the player was in the game
    int32_t TotalMarkedDays = 0;
    bool IsMarkedToday = false;

    static void Fields(auto& self, auto&& json)
    {
        json("markedDays", self.MarkedDays);
        json("totalMarkedDays", self.TotalMarkedDays);
        json("isMarkedToday", self.IsMarkedToday);
    }
};

struct EventRewardDto
{
    int32_t Id = 0, DayThreshold = 0;     // marked days needed
    std::optional<int32_t> DisplayItemId; // the item that is shown for it; null = the first of Items
    std::string DisplayName;
    bool IsClaimed = false, IsAvailable = false;
    std::vector<RewardItemDisplayDto> Items;

    static void Fields(auto& self, auto&& json)
    {
        json("id", self.Id);
        json("dayThreshold", self.DayThreshold);
        json.IfGiven("displayItemId", self.DisplayItemId);
        json("displayName", self.DisplayName);
        json("isClaimed", self.IsClaimed);
        json("isAvailable", self.IsAvailable);
        json("items", self.Items);
    }
};

struct EventDto
{
    int32_t Id = 0;
    std::string Name, DisplayName, Description, Image; // the picture's address
    LocalTime StartDate{}, EndDate{};
    std::optional<LocalTime> RewardClaimStartDate, RewardClaimDeadline;
    std::string RewardClaimType; // "immediate", "oneventend" or "scheduled"
    std::string Status;          // such as "active"; nothing uses it yet
    bool IsPremium = false;      // access must be bought

    static void Fields(auto& self, auto&& json)
    {
        json("id", self.Id);
        json("name", self.Name);
        json("displayName", self.DisplayName);
        json("description", self.Description);
        json("image", self.Image);
        json("startDate", self.StartDate);
        json("endDate", self.EndDate);
        json.IfGiven("rewardClaimStartDate", self.RewardClaimStartDate);
        json.IfGiven("rewardClaimDeadline", self.RewardClaimDeadline);
        json("rewardClaimType", self.RewardClaimType);
        json("status", self.Status);
        json("isPremium", self.IsPremium);
    }
};

struct EventSummaryDto : EventDto
{
    std::optional<int32_t> RequiredProductId;
    std::optional<ProductDto> RequiredProduct;
    std::optional<bool> HasAccess; // null only before the reply is read
    int32_t TotalDays = 0, MarkedDays = 0;
    bool IsMarkedToday = false;
    bool MeetsConditions = true;
    std::optional<std::vector<ConditionDisplayDto>> RequiredConditions;
    EventProgressDto Progress;
    std::vector<EventRewardDto> Rewards;

    static void Fields(auto& self, auto&& json)
    {
        EventDto::Fields(self, json);
        json.IfGiven("requiredProductId", self.RequiredProductId);
        json.OrNull("requiredProduct", self.RequiredProduct);
        json("hasAccess", self.HasAccess);
        json("totalDays", self.TotalDays);
        json("markedDays", self.MarkedDays);
        json("isMarkedToday", self.IsMarkedToday);
        json("meetsConditions", self.MeetsConditions);
        json.OrNull("requiredConditions", self.RequiredConditions);
        json.OrNull("progress", self.Progress);
        json("rewards", self.Rewards);
    }
};

struct EventCategoryDto
{
    int32_t Id = 0;
    std::string Name, DisplayName;
    std::vector<EventSummaryDto> Events;

    static void Fields(auto& self, auto&& json)
    {
        json("id", self.Id);
        json("name", self.Name);
        json("displayName", self.DisplayName);
        json("events", self.Events);
    }
};

struct GetCategoriesResponse
{
    std::vector<EventCategoryDto> Categories;
    static void Fields(auto& self, auto&& json) { json("categories", self.Categories); }
};
struct DailyEventCategoriesService final : GameApiServerCommand<GetCategoriesResponse>
{
    DailyEventCategoriesService()
        : GameApiServerCommand(Method::Get, "daily-events/" + PlayerPath("/categories"), Loading::Shown)
    {
    }
};

struct GetEventDetailResponse
{
    EventDto Event;
    std::optional<bool> HasAccess; // null only before the reply is read
    std::optional<int32_t> RequiredProductId;
    EventProgressDto Progress;
    std::vector<EventRewardDto> Rewards;

    static void Fields(auto& self, auto&& json)
    {
        json.OrNull("event", self.Event);
        json("hasAccess", self.HasAccess);
        json.IfGiven("requiredProductId", self.RequiredProductId);
        json.OrNull("progress", self.Progress);
        json("rewards", self.Rewards);
    }
};
struct DailyEventDetailService final : GameApiServerCommand<GetEventDetailResponse>
{
    explicit DailyEventDetailService(int32_t eventId)
        : GameApiServerCommand(Method::Get, "daily-events/" + PlayerPath("/events/{}", eventId), Loading::Shown)
    {
    }
};

struct ClaimEventRewardResponse
{
    int32_t RewardId = 0, DayThreshold = 0;
    std::vector<RewardItemDisplayDto> Items; // what the player got

    static void Fields(auto& self, auto&& json)
    {
        json("rewardId", self.RewardId);
        json("dayThreshold", self.DayThreshold);
        json("items", self.Items);
    }
};
struct DailyEventClaimService final : GameApiServerCommand<ClaimEventRewardResponse>
{
    DailyEventClaimService(int32_t eventId, int32_t rewardId)
        : GameApiServerCommand(Method::Post, "daily-events/" + PlayerPath("/events/{}/claim/{}", eventId, rewardId),
                               Loading::Shown)
    {
    }
};

struct PurchaseEventResponse
{
    int32_t EventId = 0, ProductId = 0;

    static void Fields(auto& self, auto&& json)
    {
        json("eventId", self.EventId);
        json("productId", self.ProductId);
    }
};
struct DailyEventPurchaseService final : GameApiServerCommand<PurchaseEventResponse> // buys access
{
    explicit DailyEventPurchaseService(int32_t eventId)
        : GameApiServerCommand(Method::Post, "daily-events/" + PlayerPath("/events/{}/purchase", eventId),
                               Loading::Shown)
    {
    }
};
}
