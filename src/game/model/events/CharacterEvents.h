#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"

namespace GameMain
{
// The player's own character: points, affects, skills, death, companions.
struct CharacterEvents : Singleton<CharacterEvents>
{
    BUS_EVENT(EventClearAffects, ClearAffects)
    BUS_EVENT(EventSetAffect, SetAffect, EnumAffect /*affect*/)
    BUS_EVENT(EventResetAffect, ResetAffect, EnumAffect /*affect*/)
    BUS_EVENT(EventActivateSkillSlot, ActivateSkillSlot, int32_t /*slotIndex*/)
    BUS_EVENT(EventDeactivateSkillSlot, DeactivateSkillSlot, int32_t /*slotIndex*/)
    BUS_EVENT(EventGameOver, GameOver)
    BUS_EVENT(EventCloseRestartWindow, CloseRestartWindow)
    BUS_EVENT(EventChangePkMode, OnChangePkMode)
    BUS_EVENT(EventRefreshStamina, RefreshStamina)
    BUS_EVENT(EventRefreshHp, RefreshHp)
    BUS_EVENT(EventRefreshSp, RefreshSp)
    BUS_EVENT(EventRefreshLevel, RefreshLevel)
    BUS_EVENT(EventRefreshStatus, RefreshStatus)
    BUS_EVENT(EventOnPointChange, OnPointChange, uint32_t /*vid*/, EnumPointTypes /*type*/, int32_t /*value*/,
              int32_t /*amount*/)
    BUS_EVENT(EventOnUpdateStatus, OnUpdateStatus)
    BUS_EVENT(EventOnUpdateAlignment, OnUpdateAlignment)
    BUS_EVENT(EventLovePointUpdate, OnLovePointUpdate, uint8_t /*parserLovePoint*/)
    BUS_EVENT(EventLoveInfo, OnLoverInfo, std::string /*parserName*/, uint8_t /*parserLovePoint*/)
    BUS_EVENT(EventRemoveAffect, RemoveAffect, EnumAffect /*parserType*/, uint8_t /*parserApplyOn*/)
    BUS_EVENT(EventRemovePet, OnRemovePet)
    BUS_EVENT(EventAddPet, OnAddPet)
};
}
