#include "screens/character/QuickBarButton.h"
#include "core/TextureManager.h"
#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"
#include "model/events/CharacterEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/QuickBarEvents.h"
#include "ui/Clicks.h"
#include "ui/skills/SkillRow.h"
#include "ui/slots/SlotFace.h"

namespace GameMain
{
void QuickBarButton::SetHandler(std::shared_ptr<RadialQuickbarButton> handler)
{
    _handler = std::move(handler);
    _button->Interactable = true;
    // The same as in Created(), which hasn't run yet if the button was never shown.
    SetClickActions(*_button, *this, {[this] { HandleClick(); }});
}

void QuickBarButton::SetInteractable(bool isInteractable)
{
    _isUsable = isInteractable;
    if (_handler) _handler->Interactable = isInteractable;
}

void QuickBarButton::Created()
{
    SetClickActions(*_button, *this, {[this] { HandleClick(); }});
    QuickBarEvents& bar = QuickBarEvents::Instance();
    bar.EventRefreshQuickSlot.Add(*this, [this](int32_t index) {
        if (index == _quickSlotId) Redraw();
    });
    bar.EventUseSkill.Add(*this, [this](uint32_t skillSlot, float) {
        if (HoldsSkill(int32_t(skillSlot))) SetCoolTime();
    });
    bar.EventQuickbarLock.Add(*this, [this] { Redraw(); });
    CharacterEvents& character = CharacterEvents::Instance();
    character.EventActivateSkillSlot.Add(*this, [this](int32_t skillSlot) { MarkActiveSkill(skillSlot, true); });
    character.EventDeactivateSkillSlot.Add(*this, [this](int32_t skillSlot) { MarkActiveSkill(skillSlot, false); });
    const auto redrawItem = [this](ItemPos pos) {
        const QuickSlot slot = GamePlayer::Instance().GetGlobalQuickSlotData(_quickSlotId);
        if (slot.Type == SLOT_TYPE_INVENTORY && slot.Position == pos.Cell) Redraw();
    };
    ItemEvents::Instance().EventReceiveItem.Add(*this, redrawItem);
    ItemEvents::Instance().EventUpdateItem.Add(*this, redrawItem);
}

bool QuickBarButton::HoldsSkill(int32_t skillSlot) const
{
    return GamePlayer::Instance().GetGlobalQuickSlotData(_quickSlotId) ==
           QuickSlot{SLOT_TYPE_SKILL, uint8_t(skillSlot)};
}

void QuickBarButton::MarkActiveSkill(int32_t skillSlot, bool isActive)
{
    if (HoldsSkill(skillSlot)) _activeEffect->SetActive(isActive);
}

// ---- display

void QuickBarButton::Redraw()
{
    const QuickSlot slot = GamePlayer::Instance().GetGlobalQuickSlotData(_quickSlotId);
    ShowContent({}, {}, {});
    if (slot.Type == SLOT_TYPE_INVENTORY)
        SetItem(slot.Position);
    else if (slot.Type == SLOT_TYPE_SKILL)
        SetSkill(slot.Position);
    else if (slot.Type == SLOT_TYPE_EMOTION)
        ShowContent(Emotion::GetIcon(EnumEmotion(slot.Position)), {}, {});
    _activeEffect->SetActive(slot.Type == SLOT_TYPE_SKILL && GamePlayer::Instance().IsSkillActive(slot.Position));
    SetInteractable(bool(_imgIcon->Picture()));
    SetCoolTime();
}

void QuickBarButton::SetItem(int32_t cell)
{
    const MetaData::ItemData* item = ItemManager::Get(GamePlayer::Instance().GetItemIndex(cell));
    const uint32_t count = GamePlayer::Instance().GetItemCount(cell);
    if (item) ShowContent(item->GetItemIcon(), {}, count > 1 ? fmt::to_string(count) : "");
}

void QuickBarButton::SetSkill(int32_t skillSlot)
{
    const GamePlayer& player = GamePlayer::Instance();
    const int32_t skill = player.GetSkillIndex(uint32_t(skillSlot));
    if (!skill) return;
    const bool isGuildSkill = GamePlayer::GetSkillType(skill) == SKILL_TYPE_GUILD; // its level belongs to the guild
    const int32_t grade = isGuildSkill ? 0 : player.GetSkillGrade(uint32_t(skillSlot));
    const int32_t level = isGuildSkill ? 0 : player.GetSkillLevel(uint32_t(skillSlot));
    ShowContent(GameSkill::GetSkillIcon(skill, grade), GetSkillRing(skill, grade), SkillGradeText(grade, level));
}

void QuickBarButton::ShowContent(const std::string& icon, std::string_view ring, std::string_view amount)
{
    const Asset<Picture> picture = icon.empty() ? Asset<Picture>() : TextureManager::Instance().GetOrCreateSprite(icon);
    _imgIcon->SetPicture(picture);
    _imgBackground->SetPicture(
        picture && !ring.empty() ? TextureManager::Instance().GetOrCreateSprite(std::string(ring)) : Asset<Picture>());
    _textAmount->SetText(picture ? amount : "");
}

// Shows the plus sign while the bar is unlocked and the slot can't be used: it is empty, or its skill cools down.
void QuickBarButton::RefreshLock()
{
    const bool isLocked = GamePlayer::Instance().QuickbarLock;
    _imgEdit->SetActive(!isLocked && !IsInteractable());
    if (_hideIfEmpty) Host()->SetActive(!isLocked || bool(_imgIcon->Picture()));
}

// ---- cooldown

void QuickBarButton::SetCoolTime()
{
    const QuickSlot slot = GamePlayer::Instance().GetGlobalQuickSlotData(_quickSlotId);
    const bool holdsSkill = slot.Type == SLOT_TYPE_SKILL && _imgIcon->Picture();
    const bool isCooling = holdsSkill && _cooldown->Show(slot.Position);
    if (isCooling)
        SetInteractable(false);
    else
        _cooldown->Host()->SetActive(false);
    RefreshLock();
    if (isCooling && IsActive())
        Restart(_coolTime, *this, ShowCooldown(slot.Position));
    else
        Stop(_coolTime);
}

Routine QuickBarButton::ShowCooldown(uint32_t skillSlot)
{
    constexpr float Interval = 0.1f; // seconds
    do
        co_await Seconds{Interval};
    while (_cooldown->Show(skillSlot));
    SetInteractable(true);
    RefreshLock();
    _particleCoolTime->Play();
}

// ---- taps

bool QuickBarButton::CanPlayerUse()
{
    const Ref<IGameEntity> character =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : Ref<IGameEntity>();
    return !character || (!character->IsSoul() && !character->IsDead());
}

void QuickBarButton::HandleClick()
{
    if (!IsActive() || !CanPlayerUse()) return;
    if (!GamePlayer::Instance().QuickbarLock) return QuickBarEvents::Instance().QuickbarEdit(_quickSlotId);
    if (GamePlayer::Instance().RequestUseGlobalQuickSlot(_quickSlotId)) _particleUse->Play();
}
}
