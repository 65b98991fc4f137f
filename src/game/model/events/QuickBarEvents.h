#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// The quick bar, and messages about impossible actions.
struct QuickBarEvents : Singleton<QuickBarEvents>
{
    BUS_EVENT(EventRefreshQuickSlot, OnRefreshQuickSlot, int32_t /*quickSlotIndex*/)
    Delegate<std::string /*message*/> EventCannotUseSkill;
    void OnCannotUseSkill(int32_t /*characterIndex*/, const std::string& message) const
    {
        EventCannotUseSkill(message);
    }
    BUS_EVENT(EventUseSkill, OnUseSkill, uint32_t /*skillSlotIndex*/, float /*coolTime*/)
    BUS_EVENT(EventQuickbarLock, QuickbarLock)
    BUS_EVENT(EventQuickbarEdit, QuickbarEdit, uint8_t /*quickSlotId*/)
    Delegate<std::string /*message*/> EventCannotAttack;
    void OnCannotAttack(int32_t /*characterIndex*/, const std::string& message) const { EventCannotAttack(message); }
    Delegate<std::string /*message*/> EventCannotShot;
    void OnCannotShot(int32_t /*characterIndex*/, const std::string& message) const { EventCannotShot(message); }
    BUS_EVENT(EventCannotMining, OnCannotMining)
    BUS_EVENT(EventSetSkill, OnSetSkill, int32_t /*skillIndex*/)
};
}
