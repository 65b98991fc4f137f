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
int32_t GlobalIndex(int32_t local) { return GamePlayer::Instance().LocalQuickSlotIndexToGlobalQuickSlotIndex(local); }

struct ShownSkill
{
    explicit ShownSkill(uint32_t slot) : Index(GamePlayer::Instance().GetSkillIndex(slot))
    {
        if (GamePlayer::GetSkillType(Index) == SKILL_TYPE_GUILD) return; // the guild's level counts
        Grade = GamePlayer::Instance().GetSkillGrade(slot);
        Level = GamePlayer::Instance().GetSkillLevel(slot);
    }
    int32_t Index, Grade = 0, Level = 0;
};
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
    _slot->SetSelectItemSlotEvent([this](int32_t local) { Select(local); });
    _slot->SetUseSlotEvent([this](int32_t local) { Release(local); });
    _slot->SetOverInItemEvent([this](int32_t local) { ShowTooltip(local); });
    _slot->SetOverOutItemEvent([] { UITooltip::Shared().HideTooltip(); });
}

// ---- mouse

void UIActionBar::Select(int32_t local)
{
    MouseController& mouse = MouseController::Instance();
    if (mouse.IsAttached()) return AddQuickSlot(local);
    mouse.AttachObject(SLOT_TYPE_QUICK_SLOT, GlobalIndex(local), GlobalIndex(local), 0);
    WindowManager::Instance().SetAttachingFlag(mouse.IsAttached());
}

// Uses the slot if the press has attached it to the mouse, or if nothing is attached. Any other attached object is only
// released.
void UIActionBar::Release(int32_t local)
{
    MouseController& mouse = MouseController::Instance();
    const bool isUsed = !mouse.IsAttached() || (mouse.GetAttachedSlotType() == SLOT_TYPE_QUICK_SLOT &&
                                                mouse.GetAttachedSlotNumber() == GlobalIndex(local));
    mouse.DetachObject();
    if (isUsed) GamePlayer::Instance().RequestUseLocalQuickSlot(local);
}

void UIActionBar::AddQuickSlot(int32_t local)
{
    GamePlayer& player = GamePlayer::Instance();
    MouseController& mouse = MouseController::Instance();
    const EnumSlotType type = mouse.GetAttachedSlotType();
    const int32_t source = mouse.GetAttachedSlotNumber();
    const bool fits = source >= 0 && source <= UINT8_MAX &&
                      (type != SLOT_TYPE_INVENTORY || ItemManager::CanAddToQuickSlotItem(player.GetItemIndex(source)));
    if (type == SLOT_TYPE_QUICK_SLOT)
        player.RequestMoveGlobalQuickSlotToLocalQuickSlot(source, local);
    else if (fits)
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
    const ShownSkill skill(entry.Position);
    UITooltip::Shared().SetSkill(entry.Position, skill.Index, skill.Grade, skill.Level);
}

// ---- display

void UIActionBar::OnUpdate()
{
    if (ElapsedTimer::GetTime() - _lastUpdateTime > 0.5) RefreshQuickSlot();
}

void UIActionBar::RefreshQuickSlot()
{
    _lastUpdateTime = ElapsedTimer::GetTime();
    for (const Ref<UILogicSlot>& slot : _slot->GetSlots())
        Draw(*slot, GamePlayer::Instance().GetGlobalQuickSlotData(GlobalIndex(slot->GetSlotNumber())));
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
        const ShownSkill skill(entry.Position);
        slot.SetSkill(skill.Index, skill.Grade, skill.Level);
        slot.SetCount(skill.Grade, skill.Level);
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
