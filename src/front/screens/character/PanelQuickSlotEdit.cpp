#include "screens/character/PanelQuickSlotEdit.h"
#include "core/Constants.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/ItemManager.h"
#include "session/GameNetworkStream.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
// Adds the skills of a group that the player has a slot for and that `fits` accepts.
void AddSkills(std::vector<QuickSlot>& slots, const std::string& group, bool (*fits)(int32_t))
{
    const auto* skills = GameSkill::Instance().GetSkillMap(RaceToJob(GameNetworkStream::Instance().GetMainActorRace()));
    const auto* ofGroup = skills ? FindIn(*skills, std::string_view(group)) : nullptr;
    if (!ofGroup) return;
    for (const int32_t skill : *ofGroup)
        if (GamePlayer::Instance().GetSkillIndex(uint32_t(skill)) && fits(skill))
            slots.push_back({SLOT_TYPE_SKILL, uint8_t(skill)});
}
bool Any(int32_t) { return true; }
}

void ShowQuickSlot(SkillRow& row, QuickSlot slot)
{
    if (slot.Type == SLOT_TYPE_SKILL)
        row.SetSkill(GamePlayer::Instance().GetSkillIndex(slot.Position));
    else if (slot.Type == SLOT_TYPE_EMOTION)
        row.SetEmotion(EnumEmotion(slot.Position));
    else if (slot.Type == SLOT_TYPE_INVENTORY)
        row.SetItem(slot.Position);
    else
        row.Clear();
}

void PanelQuickSlotEdit::Created()
{
    for (size_t i = 0; i < std::size(_tabs); ++i)
        _tabs[i]->Changed.Add(*this, [this, i](bool isOn) {
            if (isOn) LoadList(i);
        });
    _list->ItemSelected.Add(*this, [this](int32_t row) { Choose(row); });
    const auto hide = [this] { Host()->SetActive(false); };
    SetClicks(*_buttonOk, *this, {[this] { OnOk(); }, hide});
    SetClicks(*_buttonCancel, *this, {hide});
    SetClicks(*_buttonClear, *this,
              {[this] { GameRequests::Instance().SendQuickSlotDelPacket(_quickSlotIndex); }, hide});
}

void PanelQuickSlotEdit::Activated()
{
    for (const Ref<Toggle>& tab : _tabs)
        tab->SetQuiet(tab == _tabs[0]);
    LoadList(0);
    _choice.reset();
    _quickSlotNew->Clear();
    ShowQuickSlot(*_quickSlotOld, GamePlayer::Instance().GetGlobalQuickSlotData(_quickSlotIndex));
}

void PanelQuickSlotEdit::LoadList(size_t tab)
{
    constexpr Slots (*lists[])() = {&GroupSkills, &SupportSkills, &Emotions, &Items};
    _list->ShowSelected(-1);
    _list->SetDataSource(std::make_shared<ObservableList<QuickSlot>>(lists[tab]()));
    _list->ScrollTo(0);
}

PanelQuickSlotEdit::Slots PanelQuickSlotEdit::GroupSkills()
{
    Slots slots;
    const int32_t group = GameNetworkStream::Instance().GetMainActorSkillGroup();
    if (group == 0) return slots; // no path yet
    AddSkills(slots, std::to_string(group), &Any);
    AddSkills(slots, "HORSE", &Any);
    return slots;
}

PanelQuickSlotEdit::Slots PanelQuickSlotEdit::SupportSkills()
{
    Slots slots;
    AddSkills(slots, "SUPPORT", &GameSkill::CanUseSkill);
    return slots;
}

PanelQuickSlotEdit::Slots PanelQuickSlotEdit::Emotions()
{
    Slots slots;
    for (const Emotion& emotion : Emotion::All())
        slots.push_back({SLOT_TYPE_EMOTION, uint8_t(emotion.Id)});
    std::ranges::sort(slots, {}, &QuickSlot::Position);
    return slots;
}

PanelQuickSlotEdit::Slots PanelQuickSlotEdit::Items()
{
    Slots slots;
    for (int32_t cell = 0; cell < Equipment_Start; ++cell)
        if (const uint32_t item = GamePlayer::Instance().GetItemIndex(cell);
            item && ItemManager::CanAddToQuickSlotItem(item))
            slots.push_back({SLOT_TYPE_INVENTORY, uint8_t(cell)});
    return slots;
}

void PanelQuickSlotEdit::Choose(int32_t row)
{
    _choice = (*_list->DataSource())[size_t(row)];
    _item = GamePlayer::Instance().GetItemIndex(_choice->Position);
    ShowQuickSlot(*_quickSlotNew, *_choice);
}

// Stores the choice. A skill that can't be used on horseback also goes into the same slot of the bar on foot, if that
// is empty.
void PanelQuickSlotEdit::OnOk()
{
    if (!_choice) return;
    if (_choice->Type == SLOT_TYPE_INVENTORY && GamePlayer::Instance().GetItemIndex(_choice->Position) != _item)
        return; // the cell holds another item now, such as a sword instead of a potion
    const auto put = [this](int32_t index) {
        GameRequests::Instance().SendQuickSlotAddPacket(uint8_t(index), _choice->Type, _choice->Position);
    };
    put(_quickSlotIndex);
    const GamePlayer& player = GamePlayer::Instance();
    const int32_t onFoot = _quickSlotIndex - GamePlayer::FirstRidingQuickSlot;
    const auto* skill =
        _choice->Type == SLOT_TYPE_SKILL ? GameSkill::GetSkillData(player.GetSkillIndex(_choice->Position)) : nullptr;
    if (onFoot >= 0 && skill && !skill->IsHorseSkill() && player.GetGlobalQuickSlotData(onFoot).Type == SLOT_TYPE_NONE)
        put(onFoot);
}
}
