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
// Returns the player's skills of a group. Their slots have the same numbers.
std::vector<int32_t> GetPlayerSkills(const std::string& group)
{
    const EnumJob job = RaceToJob(GameNetworkStream::Instance().GetMainActorRace());
    const auto* groups = GameSkill::Instance().GetSkillMap(job);
    const auto* skills = groups ? FindIn(*groups, std::string_view(group)) : nullptr;
    if (!skills) return {};
    std::vector<int32_t> playerSkills = *skills;
    std::erase_if(playerSkills, [](int32_t skill) { return !GamePlayer::Instance().GetSkillIndex(uint32_t(skill)); });
    return playerSkills;
}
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
    _list->ItemSelected.Add(*this, [this](int32_t row) { SelectRow(row); });
    const auto hide = [this] { Host()->SetActive(false); };
    SetClickActions(*_buttonOk, *this, {[this] { OnOk(); }, hide});
    SetClickActions(*_buttonCancel, *this, {hide});
    SetClickActions(*_buttonClear, *this,
                    {[this] { GameRequests::Instance().SendQuickSlotDelPacket(_quickSlotIndex); }, hide});
}

void PanelQuickSlotEdit::Activated()
{
    for (const Ref<Toggle>& tab : _tabs)
        tab->SetQuiet(tab == _tabs[0]);
    LoadList(0);
    _selectedSlot.reset();
    _quickSlotNew->Clear();
    ShowQuickSlot(*_quickSlotOld, GamePlayer::Instance().GetGlobalQuickSlotData(_quickSlotIndex));
}

void PanelQuickSlotEdit::LoadList(size_t tab)
{
    constexpr Slots (*lists[])() = {&GetPathSkills, &GetSupportSkills, &GetEmotions, &GetItems}; // by tab
    _list->ShowSelected(-1);
    _list->SetDataSource(std::make_shared<ObservableList<QuickSlot>>(lists[tab]()));
    _list->ScrollTo(0);
}

PanelQuickSlotEdit::Slots PanelQuickSlotEdit::GetPathSkills()
{
    Slots slots;
    const int32_t path = GameNetworkStream::Instance().GetMainActorSkillGroup();
    if (path == 0) return slots; // the player hasn't chosen one yet
    for (const std::string& group : {std::to_string(path), std::string("HORSE")})
        for (const int32_t skill : GetPlayerSkills(group))
            slots.push_back({SLOT_TYPE_SKILL, uint8_t(skill)});
    return slots;
}

PanelQuickSlotEdit::Slots PanelQuickSlotEdit::GetSupportSkills()
{
    Slots slots;
    for (const int32_t skill : GetPlayerSkills("SUPPORT")) // some of them are passive
        if (GameSkill::CanUseSkill(skill)) slots.push_back({SLOT_TYPE_SKILL, uint8_t(skill)});
    return slots;
}

PanelQuickSlotEdit::Slots PanelQuickSlotEdit::GetEmotions()
{
    Slots slots;
    for (const Emotion& emotion : Emotion::All())
        slots.push_back({SLOT_TYPE_EMOTION, uint8_t(emotion.Id)});
    std::ranges::sort(slots, {}, &QuickSlot::Position);
    return slots;
}

PanelQuickSlotEdit::Slots PanelQuickSlotEdit::GetItems()
{
    Slots slots;
    for (int32_t cell = 0; cell < Equipment_Start; ++cell)
    {
        const uint32_t itemId = GamePlayer::Instance().GetItemIndex(cell);
        if (itemId && ItemManager::CanAddToQuickSlotItem(itemId)) slots.push_back({SLOT_TYPE_INVENTORY, uint8_t(cell)});
    }
    return slots;
}

void PanelQuickSlotEdit::SelectRow(int32_t row)
{
    _selectedSlot = (*_list->DataSource())[size_t(row)];
    _selectedItemId = GamePlayer::Instance().GetItemIndex(_selectedSlot->Position);
    ShowQuickSlot(*_quickSlotNew, *_selectedSlot);
}

// Fills the quick slot with the selected row. A rider who selects a skill that can't be used on horseback wants it for
// later: it also goes into the same slot of the bar on foot, if that is empty.
void PanelQuickSlotEdit::OnOk()
{
    if (!_selectedSlot) return;
    const GamePlayer& player = GamePlayer::Instance();
    const auto [type, position] = *_selectedSlot;
    if (type == SLOT_TYPE_INVENTORY && player.GetItemIndex(position) != _selectedItemId)
        return; // the cell holds another item now, such as a sword instead of a potion
    GameRequests::Instance().SendQuickSlotAddPacket(_quickSlotIndex, type, position);

    const int32_t indexOnFoot = _quickSlotIndex - GamePlayer::FirstRidingQuickSlot;
    if (indexOnFoot < 0 || type != SLOT_TYPE_SKILL) return;
    const MetaData::SkillData* skill = GameSkill::GetSkillData(player.GetSkillIndex(position));
    const bool isOnlyOnFoot = skill && !skill->IsHorseSkill();
    if (isOnlyOnFoot && player.GetGlobalQuickSlotData(indexOnFoot).Type == SLOT_TYPE_NONE)
        GameRequests::Instance().SendQuickSlotAddPacket(uint8_t(indexOnFoot), type, position);
}
}
