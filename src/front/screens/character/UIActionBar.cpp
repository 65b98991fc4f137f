#include "screens/character/UIActionBar.h"
#include "core/Timer.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "screens/items/ItemSlots.h"
#include "screens/items/UITooltip.h"
#include "ui/logic/WindowManager.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
namespace
{
int32_t GetGlobalIndex(int32_t local)
{
    return GamePlayer::Instance().LocalQuickSlotIndexToGlobalQuickSlotIndex(local);
}

struct SkillAtLevel
{
    int32_t index, grade = 0, level = 0;
};
SkillAtLevel GetSkill(uint32_t slot)
{
    const GamePlayer& player = GamePlayer::Instance();
    const int32_t index = player.GetSkillIndex(slot);
    if (GamePlayer::GetSkillType(index) == SKILL_TYPE_GUILD) return {.index = index}; // its level belongs to the guild
    return {.index = index, .grade = player.GetSkillGrade(slot), .level = player.GetSkillLevel(slot)};
}
}

void UIActionBar::Created()
{
    UILogicWindow::Created();
    _slot->Init();
    for (size_t i = 0; i < _slot->GetSlots().size(); ++i)
        _slot->GetSlots()[i]->SetSlotNumber(int32_t(i));
    _slot->SetSelectEmptySlotEvent([this](int32_t local) {
        if (MouseController::Instance().IsAttached()) AddQuickSlot(local);
    });
    _slot->SetSelectItemSlotEvent([this](int32_t local) { OnMouseDown(local); });
    _slot->SetUseSlotEvent([this](int32_t local) { OnMouseUp(local); });
    _slot->SetOverInItemEvent([this](int32_t local) { ShowTooltip(local); });
    _slot->SetOverOutItemEvent([] { UITooltip::Shared().HideTooltip(); });
}

// ---- mouse

void UIActionBar::OnMouseDown(int32_t local)
{
    MouseController& mouse = MouseController::Instance();
    if (mouse.IsAttached()) return AddQuickSlot(local);
    const int32_t index = GetGlobalIndex(local);
    mouse.AttachObject(SLOT_TYPE_QUICK_SLOT, index, /*itemIndex=*/index, 0); // quick slots don't use the item index
    WindowManager::Instance().SetAttachingFlag(mouse.IsAttached());
}

// Uses the slot, unless the player was dragging something else: the press has attached the slot itself to the mouse.
void UIActionBar::OnMouseUp(int32_t local)
{
    MouseController& mouse = MouseController::Instance();
    const bool isThisSlotAttached =
        mouse.GetAttachedSlotType() == SLOT_TYPE_QUICK_SLOT && mouse.GetAttachedSlotNumber() == GetGlobalIndex(local);
    const bool isClick = !mouse.IsAttached() || isThisSlotAttached;
    mouse.DetachObject();
    if (isClick) GamePlayer::Instance().RequestUseLocalQuickSlot(local);
}

void UIActionBar::AddQuickSlot(int32_t local)
{
    GamePlayer& player = GamePlayer::Instance();
    MouseController& mouse = MouseController::Instance();
    const EnumSlotType type = mouse.GetAttachedSlotType();
    const int32_t source = mouse.GetAttachedSlotNumber();
    const bool isValid = source >= 0 && source <= UINT8_MAX;
    const bool isUnusableItem =
        isValid && type == SLOT_TYPE_INVENTORY && !ItemManager::CanAddToQuickSlotItem(player.GetItemIndex(source));
    if (type == SLOT_TYPE_QUICK_SLOT)
        player.RequestMoveGlobalQuickSlotToLocalQuickSlot(source, local);
    else if (isValid && !isUnusableItem)
        player.RequestAddLocalQuickSlot(local, type, uint8_t(source));
    mouse.DetachObject();
    RefreshQuickSlot();
}

void UIActionBar::ShowTooltip(int32_t local)
{
    if (MouseController::Instance().IsAttached()) return;
    const QuickSlot entry = GamePlayer::Instance().GetLocalQuickSlotData(local);
    if (entry.Type == SLOT_TYPE_INVENTORY) return UITooltip::Shared().SetInventoryItem(entry.Position, INVENTORY);
    if (entry.Type != SLOT_TYPE_SKILL) return;
    const SkillAtLevel skill = GetSkill(entry.Position);
    UITooltip::Shared().SetSkill(entry.Position, skill.index, skill.grade, skill.level);
}

// ---- display

void UIActionBar::OnUpdate()
{
    constexpr double Interval = 0.5; // seconds
    if (ElapsedTimer::GetTime() - _lastUpdateTime > Interval) RefreshQuickSlot();
}

void UIActionBar::RefreshQuickSlot()
{
    _lastUpdateTime = ElapsedTimer::GetTime();
    for (const Ref<UILogicSlot>& slot : _slot->GetSlots())
        Draw(*slot, GamePlayer::Instance().GetGlobalQuickSlotData(GetGlobalIndex(slot->GetSlotNumber())));
}

void UIActionBar::Draw(UILogicSlot& slot, QuickSlot entry)
{
    const GamePlayer& player = GamePlayer::Instance();
    const bool isSkill = entry.Type == SLOT_TYPE_SKILL && player.GetSkillIndex(entry.Position);
    if (entry.Type == SLOT_TYPE_INVENTORY)
    {
        const uint32_t count = player.GetItemCount(int32_t(entry.Position));
        slot.SetItem(int32_t(player.GetItemIndex(int32_t(entry.Position))), ShownCount(count));
    }
    else if (entry.Type == SLOT_TYPE_EMOTION)
        slot.SetEmotion(entry.Position);
    else if (isSkill)
    {
        const SkillAtLevel skill = GetSkill(entry.Position);
        slot.SetSkill(skill.index, skill.grade, skill.level);
        slot.SetCount(skill.grade, skill.level);
    }
    else
        slot.Clear();
    slot.Host()->Find("Active")->SetActive(isSkill && player.IsSkillActive(entry.Position));
    const Ref<SkillCooldown> cooldown = slot.Host()->Find("Cooling")->Get<SkillCooldown>();
    if (isSkill)
        cooldown->Show(entry.Position);
    else
        cooldown->Host()->SetActive(false);
}
}
