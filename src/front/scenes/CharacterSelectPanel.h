#pragma once
#include "core/Enumerations.h"
#include "entities/IGameEntity.h"
#include "scenes/CharacterInfoUI.h"
#include "scenes/CharacterStage.h"
#include <map>

namespace GameMain
{
// Shows the account's characters: a card for each, the values of the selected one, and all of them on the stage.
class CharacterSelectPanel final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/CharacterSelect";
    Ref<CharacterStage> Stage; // must be set

    void RefreshEmpire();
    Routine RefreshCharacters(); // selects the character with the longest play time, or the last one if all are new
    void DestroyCharacters();
    void DestroyCharacter(uint8_t index, uint32_t vid);
    void RecreateCharacter(uint32_t vid); // after another entity has used its VID
    void SelectSlot(size_t index);
    void SelectFirst();  // the character in the lowest slot
    void PlaySelected(); // plays one motion for the selected character, and another one for all others

    size_t Selected() const { return _characterSelectedIndex; }
    // Returns the ID of the character in the slot, which is also its VID on this screen; 0 for an empty slot.
    static uint32_t GetCharacterSlotId(size_t index);
    static std::optional<uint8_t> FindEmptySlot();
    static bool IsAllSlotEmpty();
    void Destroyed() override { DestroyCharacters(); }

    void Widgets(auto&& bind)
    {
        for (size_t slot = 0; slot < CharacterStage::Places; ++slot)
            bind(SlotPaths[slot], _characterInfos[slot]);
        bind("Right", _details);
        bind("Right/Empire/Flag", _empireImage);
        bind("Right/Empire/Name", _empireName);
        bind("Right/Stats/Strength/Value", _textStatSTR);
        bind("Right/Stats/Vitality/Value", _textStatVIT);
        bind("Right/Stats/Dexterity/Value", _textStatDEX);
        bind("Right/Stats/Intelligence/Value", _textStatINT);
        bind("Right/ButtonDelete", ButtonDelete);
        bind("ButtonPlay", ButtonPlay);
        bind("ButtonCreate", ButtonCreate);
        bind("ButtonBack", ButtonBack);
    }
    Ref<Button> ButtonPlay, ButtonCreate, ButtonDelete, ButtonBack;

private:
    static constexpr const char* SlotPaths[] = {"Slots/Slot0", "Slots/Slot1", "Slots/Slot2", "Slots/Slot3",
                                                "Slots/Slot4"};
    void MakeCharacter(size_t index);
    void RefreshCard(size_t index);
    void ClearCard(size_t index);
    void RefreshCharacterInfo();

    std::map<uint32_t, Ref<IGameEntity>> _characters; // by GetCharacterSlotId()
    size_t _characterSelectedIndex = 0;
    Ref<CharacterInfoUI> _characterInfos[CharacterStage::Places];
    Ref<Object> _details;
    Ref<Image> _empireImage;
    Ref<Label> _empireName, _textStatSTR, _textStatVIT, _textStatDEX, _textStatINT;
};
}
