#include "scenes/AutoPotions.h"
#include "entities/IGameEntity.h"
#include "model/GameAutoPotion.h"
#include "model/GameExchange.h"
#include "model/GamePlayer.h"
#include "session/GameRequests.h"

namespace GameMain
{
namespace
{
// Item IDs, from the best potion to the weakest.
constexpr uint32_t HealthPotions[] = {27003, 27203, 27002, 27202, 27001, 27051, 27122, 27201, 27007};
constexpr uint32_t SpiritPotions[] = {27006, 27206, 27005, 27205, 27004, 27052, 27204, 27008};
constexpr uint32_t Antidotes[] = {27301};

constexpr double PotionInterval = 0.75, WaterInterval = 30, DewInterval = 60; // seconds

struct Gauge // health or spirit
{
    int32_t value, max;

    bool IsBelow(int32_t percent) const { return max > 0 && int64_t(value) * 100 < int64_t(percent) * max; }
};

Gauge Health()
{
    const GamePlayer& player = GamePlayer::Instance();
    return {player.GetStatus(POINT_HP), player.GetStatus(POINT_MAX_HP)};
}

Gauge Spirit()
{
    const GamePlayer& player = GamePlayer::Instance();
    return {player.GetStatus(POINT_SP), player.GetStatus(POINT_MAX_SP)};
}

bool CanUse(uint32_t item) // false while the player offers it in a trade
{
    const GameExchange& exchange = GameExchange::Instance();
    return item && !(exchange.IsTrading() && std::ranges::count(exchange.Self.Items, item, &TradeItem::ItemId));
}

// Uses the first item of the bag that is one of `items`. Returns false if there is none.
bool UseAnyOf(std::span<const uint32_t> items)
{
    const auto cells = GamePlayer::Instance().GetItems();
    const auto found = std::ranges::find_if(
        cells, [&](const GameItemData& item) { return CanUse(item.Vnum) && std::ranges::count(items, item.Vnum); });
    if (found == cells.end()) return false;
    GameRequests::Instance().SendItemUsePacket(int32_t(found - cells.begin()));
    return true;
}

// Uses the first of `items` that is in the bag.
void UseBestOf(std::span<const uint32_t> items)
{
    for (const uint32_t& item : items)
        if (UseAnyOf({&item, 1})) return;
}

// Uses one item of each kind that is switched on.
void UseEachOf(const std::map<int32_t, bool>& isOnByItem)
{
    std::vector<uint32_t> used;
    const auto cells = GamePlayer::Instance().GetItems();
    for (size_t cell = 0; cell < cells.size(); ++cell)
    {
        const uint32_t item = cells[cell].Vnum;
        if (!CanUse(item) || std::ranges::find(used, item) != used.end()) continue;
        const bool* isOn = FindIn(isOnByItem, int32_t(item));
        if (!isOn || !*isOn) continue;
        GameRequests::Instance().SendItemUsePacket(int32_t(cell));
        used.push_back(item);
    }
}

// The player's settings for waters, which restore health or spirit over time.
struct WaterSetting
{
    bool isOn;
    int32_t percent;                 // drink below this share of the maximum
    int32_t interval;                // between two waters, in tenths of a second
    std::array<uint32_t, 2> itemIds; // 0 = the player hasn't selected this water
};

void DrinkWater(const WaterSetting& setting, const Gauge& gauge, double now, double& nextCheck)
{
    constexpr double MinInterval = 0.1; // seconds
    const bool isAnySelected = setting.itemIds[0] || setting.itemIds[1];
    if (now <= nextCheck || !isAnySelected) return;
    if (setting.isOn && gauge.IsBelow(setting.percent)) UseAnyOf(setting.itemIds);
    nextCheck = now + std::max(MinInterval, setting.interval * 0.1);
}

WaterSetting HealthWaterSetting()
{
    const GameAutoPotionSetting& settings = GameAutoPotion::Setting;
    return {.isOn = settings.IsAutoPotionWaterHPEnable,
            .percent = settings.AutoPotionWaterHPPercent,
            .interval = settings.AutoPotionWaterHPTimePercent,
            .itemIds = {settings.IsAutoPotionWaterHPEnable50804 ? 50804u : 0,
                        settings.IsAutoPotionWaterHPEnable50816 ? 50816u : 0}};
}

WaterSetting SpiritWaterSetting()
{
    const GameAutoPotionSetting& settings = GameAutoPotion::Setting;
    return {.isOn = settings.IsAutoPotionWaterMPEnable,
            .percent = settings.AutoPotionWaterMPPercent,
            .interval = settings.AutoPotionWaterMPTimePercent,
            .itemIds = {settings.IsAutoPotionWaterMPEnable50803 ? 50803u : 0,
                        settings.IsAutoPotionWaterMPEnable50815 ? 50815u : 0}};
}
}

void AutoPotions::Drink(double now)
{
    const GameAutoPotionSetting& settings = GameAutoPotion::Setting;
    if (settings.IsAutoPotionEnable)
    {
        DrinkRegular(now);
        DrinkWater(HealthWaterSetting(), Health(), now, _nextWaterHP);
        DrinkWater(SpiritWaterSetting(), Spirit(), now, _nextWaterMP);
    }
    if (GamePlayer::Instance().IsAutoPlay()) DrinkForAutoHunt(now);
    // Waters and dews that strengthen the character. They have switches of their own.
    if (settings.IsAutoPotionWaterEnable && now > _nextWaters)
    {
        UseEachOf(settings.AutoPotionItemWaterDict);
        _nextWaters = now + WaterInterval;
    }
    if (settings.IsAutoPotionDewEnable && now > _nextDews)
    {
        UseEachOf(settings.AutoPotionItemDewDict);
        _nextDews = now + DewInterval;
    }
}

void AutoPotions::DrinkRegular(double now)
{
    if (now <= _nextRegular) return;
    const GameAutoPotionSetting& settings = GameAutoPotion::Setting;
    if (settings.IsAutoPotionHP && Health().IsBelow(settings.AutoPotionHPPercent)) UseAnyOf(HealthPotions);
    if (settings.IsAutoPotionMP && Spirit().IsBelow(settings.AutoPotionMPPercent)) UseAnyOf(SpiritPotions);
    _nextRegular = now + PotionInterval;
}

void AutoPotions::DrinkForAutoHunt(double now)
{
    constexpr int32_t DangerPercent = 35, ComfortPercent = 60;
    const bool isInDanger = Health().IsBelow(DangerPercent);
    if (now > _nextAutoHunt)
    {
        if (isInDanger) UseBestOf(HealthPotions);
        const auto character = GamePlayer::Instance().GetMainActor();
        if (character && character->IsAffect(AFFECT_POISON)) UseAnyOf(Antidotes);
        _nextAutoHunt = now + PotionInterval;
    }
    if (now > _nextRegular) // not if DrinkRegular() has just followed the player's own limits
    {
        if (!isInDanger && Health().IsBelow(ComfortPercent)) UseAnyOf(HealthPotions);
        if (Spirit().IsBelow(ComfortPercent)) UseAnyOf(SpiritPotions);
        _nextRegular = now + PotionInterval;
    }
}
}
