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
constexpr uint32_t HP[] = {27003, 27203, 27002, 27202, 27001, 27051, 27122, 27201, 27007};
constexpr uint32_t Antidotes[] = {27301};
constexpr uint32_t MP[] = {27006, 27206, 27005, 27205, 27004, 27052, 27204, 27008};

bool IsBelow(int32_t now, int32_t most, int32_t percent)
{
    return most > 0 && int64_t(now) * 100 < int64_t(percent) * most;
}

bool CanDrink(uint32_t item) // false while the player offers it in a trade
{
    const GameExchange& exchange = GameExchange::Instance();
    return item && !(exchange.IsTrading() && std::ranges::count(exchange.Self.Items, item, &TradeItem::ItemId));
}
}

void AutoPotions::Drink(double now)
{
    const GamePlayer& player = GamePlayer::Instance();
    const GameAutoPotionSetting& set = GameAutoPotion::Setting;
    const int32_t hp = player.GetStatus(POINT_HP), mostHP = player.GetStatus(POINT_MAX_HP),
                  sp = player.GetStatus(POINT_SP), mostSP = player.GetStatus(POINT_MAX_SP);
    constexpr double Pause = 0.75, WatersLast = 30, DewsLast = 60;
    if (set.IsAutoPotionEnable)
    {
        if (now > _regular)
        {
            if (set.IsAutoPotionHP && IsBelow(hp, mostHP, set.AutoPotionHPPercent)) DrinkFirst(HP);
            if (set.IsAutoPotionMP && IsBelow(sp, mostSP, set.AutoPotionMPPercent)) DrinkFirst(MP);
            _regular = now + Pause;
        }
        DrinkWater({set.IsAutoPotionWaterHPEnable,
                    hp,
                    mostHP,
                    set.AutoPotionWaterHPPercent,
                    set.AutoPotionWaterHPTimePercent,
                    {50804, 50816},
                    {set.IsAutoPotionWaterHPEnable50804, set.IsAutoPotionWaterHPEnable50816}},
                   now, _waterHP);
        DrinkWater({set.IsAutoPotionWaterMPEnable,
                    sp,
                    mostSP,
                    set.AutoPotionWaterMPPercent,
                    set.AutoPotionWaterMPTimePercent,
                    {50803, 50815},
                    {set.IsAutoPotionWaterMPEnable50803, set.IsAutoPotionWaterMPEnable50815}},
                   now, _waterMP);
    }
    const bool isInDanger = IsBelow(hp, mostHP, 35);
    if (player.IsAutoPlay() && now > _danger) // auto-hunt keeps the player alive
    {
        if (isInDanger) DrinkBest(HP);
        if (const auto actor = player.GetMainActor(); actor && actor->IsAffect(AFFECT_POISON)) DrinkFirst(Antidotes);
        _danger = now + Pause;
    }
    if (player.IsAutoPlay() && now > _regular) // and keeps health and spirit up, unless the player's settings do
    {
        constexpr int32_t Enough = 60;
        if (!isInDanger && IsBelow(hp, mostHP, Enough)) DrinkFirst(HP);
        if (IsBelow(sp, mostSP, Enough)) DrinkFirst(MP);
        _regular = now + Pause;
    }
    if (set.IsAutoPotionWaterEnable && now > _waters)
    {
        DrinkAll(set.AutoPotionItemWaterDict, _used);
        _waters = now + WatersLast;
    }
    if (set.IsAutoPotionDewEnable && now > _dews)
    {
        DrinkAll(set.AutoPotionItemDewDict, _used);
        _dews = now + DewsLast;
    }
}

void AutoPotions::DrinkWater(const Water& water, double now, double& next)
{
    if (now <= next || (!water.chosen[0] && !water.chosen[1])) return;
    if (water.isOn && IsBelow(water.now, water.most, water.percent))
    {
        const size_t first = water.chosen[0] ? 0 : 1, end = water.chosen[1] ? 2 : 1;
        DrinkFirst(std::span(water.items).subspan(first, end - first));
    }
    next = now + std::max(0.1, water.tenths * 0.1);
}

bool AutoPotions::DrinkFirst(std::span<const uint32_t> items)
{
    const auto cells = GamePlayer::Instance().GetItems();
    const auto found = std::ranges::find_if(
        cells, [&](const GameItemData& item) { return CanDrink(item.Vnum) && std::ranges::count(items, item.Vnum); });
    if (found == cells.end()) return false;
    GameRequests::Instance().SendItemUsePacket(int32_t(found - cells.begin()));
    return true;
}

void AutoPotions::DrinkBest(std::span<const uint32_t> items)
{
    for (const uint32_t& item : items)
        if (DrinkFirst({&item, 1})) return;
}

void AutoPotions::DrinkAll(const std::map<int32_t, bool>& chosen, std::vector<uint32_t>& used)
{
    used.clear();
    const auto cells = GamePlayer::Instance().GetItems();
    for (size_t cell = 0; cell < cells.size(); ++cell)
    {
        const uint32_t item = cells[cell].Vnum;
        if (!CanDrink(item) || std::ranges::find(used, item) != used.end()) continue;
        const bool* isOn = FindIn(chosen, int32_t(item));
        if (!isOn || !*isOn) continue;
        GameRequests::Instance().SendItemUsePacket(int32_t(cell));
        used.push_back(item);
    }
}
}
