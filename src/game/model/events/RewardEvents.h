#pragma once
#include "core/BusEvent.h"
#include "core/Items.h"

namespace GameMain
{
// Received money, items and rewards.
struct RewardEvents : Singleton<RewardEvents>
{
    EVENT_RAISED_BY(EventReceiveGold, OnReceiveGold, int32_t /*goldAmount*/) // raised only by the gallery
    EVENT_RAISED_BY(EventServerInfo_ReceivedItem, OnServerInfo_ReceivedItem, uint32_t /*itemId*/,
                    uint32_t /*itemCount*/, uint32_t /*socket0*/)
    EVENT_RAISED_BY(EventShowRewardView, ShowRewardView, std::string /*title*/, std::vector<GameItemData> /*rewards*/,
                    bool /*hasEffect*/, std::string /*message*/)
    EVENT_RAISED_BY(EventShowItemView, ShowItemView, GameItemData /*item*/)
};
}
