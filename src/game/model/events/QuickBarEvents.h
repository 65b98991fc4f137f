#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// The quick bar, and the reasons why an action is impossible, as text keys. A `vid` is always that of the player, so
// the events don't pass it on.
struct QuickBarEvents : Singleton<QuickBarEvents>
{
    EVENT_RAISED_BY(EventRefreshQuickSlot, OnRefreshQuickSlot, int32_t /*quickSlotIndex*/)
    Delegate<std::string /*reason*/> EventCannotUseSkill; // also for other refusals, such as a full bag
    void OnCannotUseSkill(int32_t /*vid*/, const std::string& reason) const { EventCannotUseSkill(reason); }
    EVENT_RAISED_BY(EventUseSkill, OnUseSkill, uint32_t /*skillSlotIndex*/, float /*cooldownSeconds*/)
    EVENT_RAISED_BY(EventQuickbarLock, QuickbarLock) // GamePlayer::QuickbarLock has changed
    EVENT_RAISED_BY(EventQuickbarEdit, QuickbarEdit, uint8_t /*quickSlotId*/)
    Delegate<std::string /*reason*/> EventCannotAttack;
    void OnCannotAttack(int32_t /*vid*/, const std::string& reason) const { EventCannotAttack(reason); }
    Delegate<std::string /*reason*/> EventCannotShot;
    void OnCannotShot(int32_t /*vid*/, const std::string& reason) const { EventCannotShot(reason); }
    EVENT_RAISED_BY(EventCannotMining, OnCannotMining)
    EVENT_RAISED_BY(EventSetSkill, OnSetSkill, int32_t /*skillIndex*/) // its level has changed
};
}
