#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"

namespace GameMain
{
// The player's own character: points, affects, skills, death, pets.
struct CharacterEvents : Singleton<CharacterEvents>
{
    // Affects without a value, such as poison. PopupEvents::AddAffect adds those with a value and a duration, such as
    // potions; RemoveAffect below removes them.
    EVENT_RAISED_BY(EventClearAffects, ClearAffects)
    EVENT_RAISED_BY(EventSetAffect, SetAffect, EnumAffect /*affect*/)
    EVENT_RAISED_BY(EventResetAffect, ResetAffect, EnumAffect /*affect*/)
    EVENT_RAISED_BY(EventActivateSkillSlot, ActivateSkillSlot, int32_t /*slotIndex*/)
    EVENT_RAISED_BY(EventDeactivateSkillSlot, DeactivateSkillSlot, int32_t /*slotIndex*/)
    EVENT_RAISED_BY(EventGameOver, GameOver) // the character has died
    EVENT_RAISED_BY(EventCloseRestartWindow, CloseRestartWindow)
    EVENT_RAISED_BY(EventChangePkMode, OnChangePkMode)
    EVENT_RAISED_BY(EventRefreshStamina, RefreshStamina)
    EVENT_RAISED_BY(EventRefreshHp, RefreshHp)
    EVENT_RAISED_BY(EventRefreshSp, RefreshSp)
    EVENT_RAISED_BY(EventRefreshLevel, RefreshLevel)
    EVENT_RAISED_BY(EventRefreshStatus, RefreshStatus) // all points have arrived
    EVENT_RAISED_BY(EventOnPointChange, OnPointChange, uint32_t /*vid*/, EnumPointTypes /*type*/, int32_t /*value*/,
                    int32_t /*change*/)
    EVENT_RAISED_BY(EventOnUpdateStatus, OnUpdateStatus) // points or equipment have changed
    EVENT_RAISED_BY(EventOnUpdateAlignment, OnUpdateAlignment)
    EVENT_RAISED_BY(EventLovePointUpdate, OnLovePointUpdate, uint8_t /*percent*/)
    EVENT_RAISED_BY(EventLoveInfo, OnLoverInfo, std::string /*partnerName*/, uint8_t /*percent*/)
    EVENT_RAISED_BY(EventRemoveAffect, RemoveAffect, EnumAffect /*affect*/, uint8_t /*pointType*/)
    EVENT_RAISED_BY(EventRemovePet, OnRemovePet)
    EVENT_RAISED_BY(EventAddPet, OnAddPet)
};
}
