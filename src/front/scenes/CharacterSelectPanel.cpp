#include "scenes/CharacterSelectPanel.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "scenes/EmpireSelectPanel.h"
#include "screens/character/Portraits.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
namespace
{
uint32_t ReadSlotNumber(size_t slot, EnumAccountCharacterSlot field)
{
    return GameNetworkStream::Instance().GetAccountCharacterSlotData(slot, field);
}
std::string ReadSlotText(size_t slot, EnumAccountCharacterSlot field)
{
    return GameNetworkStream::Instance().GetAccountCharacterSlotDataStr(slot, field);
}
}

uint32_t CharacterSelectPanel::GetCharacterSlotId(size_t index)
{
    return ReadSlotNumber(index, ACCOUNT_CHARACTER_SLOT_ID);
}

std::optional<uint8_t> CharacterSelectPanel::FindEmptySlot()
{
    for (uint8_t slot = 0; slot < CharacterStage::Places; ++slot)
        if (!GetCharacterSlotId(slot)) return slot;
    return {};
}

bool CharacterSelectPanel::IsAllSlotEmpty()
{
    for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
        if (GetCharacterSlotId(slot)) return false;
    return true;
}

void CharacterSelectPanel::RefreshEmpire()
{
    ShowEmpire(GameNetworkStream::Instance().GetEmpire(), *_empireImage, *_empireName);
}

// ---- characters on the stage

void CharacterSelectPanel::DestroyCharacters()
{
    for (const auto& [id, entity] : _characters)
        if (entity && CharacterManager::Instantiated()) CharacterManager::Instance().DestroyEntity(id);
    _characters.clear();
}

void CharacterSelectPanel::MakeCharacter(size_t index)
{
    EntityCreateData data;
    data.Type = TYPE_PC;
    data.VID = GetCharacterSlotId(index);
    data.Race = ReadSlotNumber(index, ACCOUNT_CHARACTER_SLOT_RACE);
    data.Armor = ReadSlotNumber(index, ACCOUNT_CHARACTER_SLOT_FORM);
    data.Hair = ReadSlotNumber(index, ACCOUNT_CHARACTER_SLOT_HAIR);
    data.Acce = ReadSlotNumber(index, ACCOUNT_CHARACTER_SLOT_ACCE);
    data.Name = ReadSlotText(index, ACCOUNT_CHARACTER_SLOT_NAME);
    const Ref<IGameEntity> entity = CharacterManager::Instance().CreateEntityIntro(data);
    _characters[data.VID] = entity;
    Stage->Show(index, static_cast<GameEntity&>(*entity).GetActorBody());
}

void CharacterSelectPanel::RecreateCharacter(uint32_t vid)
{
    for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
        if (GetCharacterSlotId(slot) == vid) MakeCharacter(slot);
}

void CharacterSelectPanel::DestroyCharacter(uint8_t index, uint32_t vid)
{
    if (index >= CharacterStage::Places) return;
    CharacterManager::Instance().DestroyEntity(vid);
    _characters.erase(vid);
    ClearCard(index);
    ButtonCreate->Interactable = true;
    SelectSlot(0); // not SelectFirst(), which may still find the deleted character
}

void CharacterSelectPanel::PlaySelected()
{
    const uint32_t selected = GetCharacterSlotId(_characterSelectedIndex);
    for (const auto& [id, entity] : _characters)
        if (entity)
            entity->GetActor()->PushOnceMotion(id == selected ? NAME_INTRO_SELECTED : NAME_INTRO_NOT_SELECTED, 0.1f, 1);
}

// ---- the list

Routine CharacterSelectPanel::RefreshCharacters()
{
    DestroyCharacters();
    _characterSelectedIndex = 0;
    for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
    {
        if (GetCharacterSlotId(slot))
        {
            MakeCharacter(slot);
            _characterSelectedIndex = slot;
            co_await NextFrame{};
        }
        RefreshCard(slot);
    }
    // Selects the character with the longest play time, or the last one if none has played yet.
    uint32_t longestPlayTime = 0;
    for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
    {
        const uint32_t playTime = GetCharacterSlotId(slot) ? ReadSlotNumber(slot, ACCOUNT_CHARACTER_SLOT_PLAYTIME) : 0;
        if (playTime <= longestPlayTime) continue;
        longestPlayTime = playTime;
        _characterSelectedIndex = slot;
    }
    SelectSlot(_characterSelectedIndex);
    Stage->Settle();
    ButtonCreate->Interactable = FindEmptySlot().has_value();
}

void CharacterSelectPanel::RefreshCard(size_t index)
{
    if (!GetCharacterSlotId(index)) return ClearCard(index);
    CharacterInfoUI& card = *_characterInfos[index];
    card.SetName(ReadSlotText(index, ACCOUNT_CHARACTER_SLOT_NAME));
    card.SetLevel(ReadSlotNumber(index, ACCOUNT_CHARACTER_SLOT_LEVEL));
    card.SetGuildName(ReadSlotText(index, ACCOUNT_CHARACTER_SLOT_GUILD_NAME));
    card.SetPlayedTime(ReadSlotNumber(index, ACCOUNT_CHARACTER_SLOT_PLAYTIME));
    card.SetImage(GetPortrait(ReadSlotNumber(index, ACCOUNT_CHARACTER_SLOT_RACE)));
    card.OnClick([this, index] { SelectSlot(index); });
}

void CharacterSelectPanel::ClearCard(size_t index)
{
    CharacterInfoUI& card = *_characterInfos[index];
    card.SetName("");
    card.SetLevel(0);
    card.SetGuildName("");
    card.SetPlayedTime(0);
    card.SetImage(nullptr);
    card.OnClick(nullptr);
}

void CharacterSelectPanel::SelectSlot(size_t index)
{
    const bool hasCharacter = _characters.contains(GetCharacterSlotId(index));
    for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
        _characterInfos[slot]->SetSelected(hasCharacter && slot == index);
    Stage->Choose(index);
    _details->SetActive(hasCharacter);
    if (!hasCharacter) return;
    _characterSelectedIndex = index;
    RefreshCharacterInfo();
}

void CharacterSelectPanel::SelectFirst()
{
    for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
        if (GetCharacterSlotId(slot)) return SelectSlot(slot);
    Stage->Choose(0); // no character: shows the empty stage
}

void CharacterSelectPanel::RefreshCharacterInfo()
{
    const auto show = [this](const Ref<Label>& label, EnumAccountCharacterSlot field) {
        label->SetText(std::to_string(ReadSlotNumber(_characterSelectedIndex, field)));
    };
    show(_textStatSTR, ACCOUNT_CHARACTER_SLOT_STR);
    show(_textStatINT, ACCOUNT_CHARACTER_SLOT_INT);
    show(_textStatVIT, ACCOUNT_CHARACTER_SLOT_HTH);
    show(_textStatDEX, ACCOUNT_CHARACTER_SLOT_DEX);
}
}
