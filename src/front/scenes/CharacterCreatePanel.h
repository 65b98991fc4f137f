#pragma once
#include "core/Enumerations.h"
#include "entities/EntityCreateData.h"
#include "entities/IGameEntity.h"
#include "scenes/CharacterStage.h"
#include "ui/Clicks.h"
#include "ui/Image.h"
#include "ui/InputField.h"
#include "ui/Toggle.h"

namespace GameMain
{
// Lets the player choose class (race), gender, path (job, skill group) and body (shape) of a new character, and
// previews them on the stage, except for the body: the preview wears armour. The selection is kept while the scene
// exists.
class CharacterCreatePanel final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/CharacterCreate";
    // May also be the VID of a character of the account. SceneIntro creates that one again when the panel closes.
    static constexpr uint32_t PreviewVID = 100;
    Ref<CharacterStage> Stage; // must be set

    void InitializeCharacterCreateUI();
    void RefreshSelectedCharacter(); // creates the preview again
    void DestroyPreview();

    EnumRace SelectedRace() const { return _selectedRace; }
    uint8_t SelectedShape() const { return _shapes[0]->On() ? 0 : 1; }

    void Widgets(auto&& bind)
    {
        static constexpr const char* classes[] = {"Left/Classes/Class0", "Left/Classes/Class1", "Left/Classes/Class2",
                                                  "Left/Classes/Class3"};
        for (size_t i = 0; i < std::size(classes); ++i)
            bind(classes[i], _classes[i]);
        bind("Left/Genders/Female", _genders[size_t(EnumSex::Female)]);
        bind("Left/Genders/Male", _genders[size_t(EnumSex::Male)]);
        bind("Left/Shapes/Shape0", _shapes[0]);
        bind("Left/Shapes/Shape1", _shapes[1]);
        bind("Left/Jobs/Job0", _jobs[0]);
        bind("Left/Jobs/Job1", _jobs[1]);
        bind("Right/Empire/Flag", _imageFlag);
        bind("Right/Empire/Name", _textFlag);
        bind("Right/Title", _textRaceTitle);
        bind("Right/Description", _textRaceDesc);
        bind("Right/Job/Title", _textJobMiniTitle);
        bind("Right/Job/Picture", _imageJob);
        bind("Right/ButtonCreate", ButtonCreate);
        bind("CloseBar/Close", ButtonClose);
    }
    Ref<Button> ButtonCreate, ButtonClose;

private:
    void OnSelectRace(size_t index);
    void OnSelectGender(EnumSex gender);
    void OnSelectJob(uint8_t group, bool on);
    size_t GetClass() const;  // index of the class that has _selectedRace
    EnumRace GetRace() const; // of that class, for the selected gender
    void RefreshJobs();
    void RefreshSelectedJobTitle();
    void RefreshCharacterListGender();
    EntityCreateData MakePreviewData();
    void PlaySelectedJobSkill() const;
    static void UseSkill(int32_t skillIndex, IGameEntity& entity);

    EnumRace _selectedRace = MAIN_RACE_WARRIOR_M;
    EnumSex _selectedGender = EnumSex::Male;
    uint8_t _selectedSkillGroup = 1; // 1 or 2

    Ref<Toggle> _classes[4], _genders[2], _shapes[2], _jobs[2];
    Ref<Image> _imageFlag, _imageJob;
    Ref<Label> _textFlag, _textRaceTitle, _textRaceDesc, _textJobMiniTitle;
};
}
