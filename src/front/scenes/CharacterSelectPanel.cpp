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
uint32_t Read(size_t slot, EnumAccountCharacterSlot what)
{
    return GameNetworkStream::Instance().GetAccountCharacterSlotData(slot, what);
}
std::string ReadText(size_t slot, EnumAccountCharacterSlot what)
{
    return GameNetworkStream::Instance().GetAccountCharacterSlotDataStr(slot, what);
}
}

uint32_t CharacterSelectPanel::GetCharacterSlotId(size_t index) { return Read(index, ACCOUNT_CHARACTER_SLOT_ID); }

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
    data.Race = Read(index, ACCOUNT_CHARACTER_SLOT_RACE);
    data.Armor = Read(index, ACCOUNT_CHARACTER_SLOT_FORM);
    data.Hair = Read(index, ACCOUNT_CHARACTER_SLOT_HAIR);
    data.Acce = Read(index, ACCOUNT_CHARACTER_SLOT_ACCE);
    data.Name = ReadText(index, ACCOUNT_CHARACTER_SLOT_NAME);
    const Ref<IGameEntity> entity = CharacterManager::Instance().CreateEntityIntro(data);
    _characters[data.VID] = entity;
    Stage->Show(index, static_cast<GameEntity&>(*entity).GetActorBody());
}

void CharacterSelectPanel::ShowAgain(uint32_t vid)
{
    for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
        if (GetCharacterSlotId(slot) == vid) MakeCharacter(slot);
}

void CharacterSelectPanel::DestroyCharacter(uint8_t index, uint32_t vid)
{
    if (index >= CharacterStage::Places) return;
    CharacterManager::Instance().DestroyEntity(vid);
    _characters.erase(GetCharacterSlotId(index));
    CharacterInfoUI& card = *_characterInfos[index];
    card.SetName("");
    card.SetLevel(0);
    card.SetGuildName("");
    card.SetPlayedTime(0);
    card.SetImage(nullptr);
    card.OnClick(nullptr);
    ButtonCreate->Interactable = true;
    SelectSlot(0);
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
    uint32_t longest = 0;
    for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
        if (const uint32_t time = Read(slot, ACCOUNT_CHARACTER_SLOT_PLAYTIME);
            GetCharacterSlotId(slot) && time > longest)
        {
            longest = time;
            _characterSelectedIndex = slot;
        }
    SelectSlot(_characterSelectedIndex);
    Stage->Settle();
    ButtonCreate->Interactable = FindEmptySlot().has_value();
}

void CharacterSelectPanel::RefreshCard(size_t index)
{
    const bool isThere = GetCharacterSlotId(index) != 0;
    CharacterInfoUI& card = *_characterInfos[index];
    card.SetName(isThere ? ReadText(index, ACCOUNT_CHARACTER_SLOT_NAME) : "");
    card.SetLevel(isThere ? Read(index, ACCOUNT_CHARACTER_SLOT_LEVEL) : 0);
    card.SetGuildName(isThere ? ReadText(index, ACCOUNT_CHARACTER_SLOT_GUILD_NAME) : "");
    card.SetPlayedTime(isThere ? Read(index, ACCOUNT_CHARACTER_SLOT_PLAYTIME) : 0);
    card.SetImage(isThere ? GetPortrait(Read(index, ACCOUNT_CHARACTER_SLOT_RACE)) : nullptr);
    card.OnClick(isThere ? ClickAction([this, index] { SelectSlot(index); }) : nullptr);
}

void CharacterSelectPanel::SelectSlot(size_t index)
{
    const bool isThere = _characters.contains(GetCharacterSlotId(index));
    for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
        _characterInfos[slot]->SetSelected(isThere && slot == index);
    Stage->Choose(index);
    _details->SetActive(isThere);
    if (!isThere) return;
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
    const auto show = [this](const Ref<Label>& label, EnumAccountCharacterSlot what) {
        label->SetText(std::to_string(Read(_characterSelectedIndex, what)));
    };
    show(_textStatSTR, ACCOUNT_CHARACTER_SLOT_STR);
    show(_textStatINT, ACCOUNT_CHARACTER_SLOT_INT);
    show(_textStatVIT, ACCOUNT_CHARACTER_SLOT_HTH);
    show(_textStatDEX, ACCOUNT_CHARACTER_SLOT_DEX);
}
}
