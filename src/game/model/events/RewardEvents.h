#pragma once
#include "core/BusEvent.h"
#include "core/Items.h"

namespace GameMain
{
// Received money, items and rewards.
struct RewardEvents : Singleton<RewardEvents>
{
    BUS_EVENT(EventReceiveGold, OnReceiveGold, int32_t /*goldAmount*/)
    BUS_EVENT(EventServerInfo_ReceivedItem, OnServerInfo_ReceivedItem, uint32_t /*itemId*/, uint32_t /*itemCount*/,
              uint32_t /*socket0*/)
    BUS_EVENT(EventShowRewardView, ShowRewardView, std::string /*title*/, std::vector<GameItemData> /*rewards*/,
              bool /*rewardEffect*/, std::string /*message*/)
    BUS_EVENT(EventShowItemView, ShowItemView, GameItemData /*item*/)
};
}
