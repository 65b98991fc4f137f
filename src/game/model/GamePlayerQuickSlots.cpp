#include "model/GameAutoPotion.h"
#include "model/GamePlayer.h"
#include "model/events/ItemEvents.h"
#include "model/events/QuickBarEvents.h"
#include "session/GameRequests.h"

namespace GameMain
{
static bool IsQuickSlot(int32_t index) { return index >= 0 && index < QuickSlotCount; }

QuickSlot& PlayerSkills::RefGlobalQuickSlot(int32_t index)
{
    if (IsQuickSlot(index)) return _quickSlots[size_t(index)];
    _unusedQuickSlot = {};
    return _unusedQuickSlot;
}
QuickSlot PlayerSkills::GetGlobalQuickSlotData(int32_t index) const
{
    return IsQuickSlot(index) ? _quickSlots[size_t(index)] : QuickSlot{};
}

void PlayerSkills::AddQuickSlot(int32_t index, EnumSlotType type, uint8_t position)
{
    if (!IsQuickSlot(index)) return;
    RefGlobalQuickSlot(index) = {type, position};
    QuickBarEvents::Instance().OnRefreshQuickSlot(index);
}

void PlayerSkills::MoveQuickSlot(int32_t source, int32_t target)
{
    if (!IsQuickSlot(source) || !IsQuickSlot(target)) return;
    std::swap(RefGlobalQuickSlot(source), RefGlobalQuickSlot(target));
    QuickBarEvents::Instance().OnRefreshQuickSlot(source);
    QuickBarEvents::Instance().OnRefreshQuickSlot(target);
}

// Riders use the second half of the bar. While the character mounts or dismounts, a tap may come from the half that is
// about to be replaced: then an empty slot stands for the same slot of the other half.
bool GamePlayer::RequestUseGlobalQuickSlot(int32_t index)
{
    if (index < 0 || index >= UsableQuickSlotCount) return false;
    if (IsWaitingForMount() && GetGlobalQuickSlotData(index).Type == SLOT_TYPE_NONE)
        index += index < FirstRidingQuickSlot ? FirstRidingQuickSlot : -FirstRidingQuickSlot;
    return HandleQuickSlot(GetGlobalQuickSlotData(index));
}

void GamePlayer::RequestUseLocalQuickSlot(int32_t index)
{
    if (index >= 0 && index < QuickPageSize) HandleQuickSlot(GetLocalQuickSlotData(index));
}

void PlayerSkills::RequestAddLocalQuickSlot(int32_t local, EnumSlotType type, uint8_t position)
{
    if (local < 0 || local >= QuickPageSize) return;
    GameRequests::Instance().SendQuickSlotAddPacket(uint8_t(LocalQuickSlotIndexToGlobalQuickSlotIndex(local)), type,
                                                    position);
}

void PlayerSkills::RequestAddToEmptyLocalQuickSlot(EnumSlotType type, uint8_t position)
{
    for (int32_t local = 0; local < QuickPageSize; ++local)
        if (RefLocalQuickSlot(local).Type == SLOT_TYPE_NONE)
        {
            RequestAddLocalQuickSlot(local, type, position);
            return;
        }
}

void PlayerSkills::RequestMoveGlobalQuickSlotToLocalQuickSlot(int32_t globalIndex, int32_t local)
{
    GameRequests::Instance().SendQuickSlotMovePacket(uint8_t(globalIndex),
                                                     uint8_t(LocalQuickSlotIndexToGlobalQuickSlotIndex(local)));
}

void PlayerSkills::RequestDeleteGlobalQuickSlot(int32_t index)
{
    if (index >= 0 && index < UsableQuickSlotCount) GameRequests::Instance().SendQuickSlotDelPacket(uint8_t(index));
}

// Returns true if something was used.
bool GamePlayer::HandleQuickSlot(QuickSlot slot)
{
    switch (slot.Type)
    {
    case SLOT_TYPE_NONE:
        // Despite its name, this event shows any refusal.
        QuickBarEvents::Instance().OnCannotUseSkill(int32_t(_mainCharacterIndex), "SELECT_EMPTY_SLOT");
        return false;
    case SLOT_TYPE_EMOTION: HandleEmotion(slot.Position); return true;
    case SLOT_TYPE_SKILL: return ClickSkillSlot(slot.Position);
    case SLOT_TYPE_INVENTORY: break;
    default: return false;
    }
    if (GameAutoPotion::IsWaterOrDew(GetItemIndex(slot.Position)))
    {
        ItemEvents::Instance().ShowAutoPotionUI();
        return false;
    }
    GameRequests::Instance().SendItemUsePacket(slot.Position);
    return true;
}
}
