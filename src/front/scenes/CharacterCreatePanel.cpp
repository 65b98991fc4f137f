#include "scenes/CharacterCreatePanel.h"
#include "data/SkillData.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "locale/TR.h"
#include "model/GameSkill.h"
#include "scenes/EmpireSelectPanel.h"
#include "screens/character/Portraits.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
namespace
{
struct Path // one of the two skill groups of a class, with what the preview shows
{
    uint32_t weapon; // item ID
    int32_t skill;   // skill ID
};
constexpr struct
{
    const char* key;     // part of the names of texts
    const char* picture; // part of the names of pictures
    EnumRace races[2];   // by gender
    uint32_t armor;      // item ID
    Path paths[2];
} Classes[] = {{"WARRIOR", "warrior", {MAIN_RACE_WARRIOR_W, MAIN_RACE_WARRIOR_M}, 12029, {{279, 3}, {189, 19}}},
               {"ASSASSIN", "assassin", {MAIN_RACE_ASSASSIN_W, MAIN_RACE_ASSASSIN_M}, 12039, {{1139, 35}, {2179, 78}}},
               {"SURA", "sura", {MAIN_RACE_SURA_W, MAIN_RACE_SURA_M}, 12019, {{289, 63}, {289, 80}}},
               {"SHAMAN", "shaman", {MAIN_RACE_SHAMAN_W, MAIN_RACE_SHAMAN_M}, 12049, {{5129, 91}, {7199, 109}}}};

Asset<Picture> Find(const std::string& address) { return TextureManager::Instance().GetOrCreateSprite(address); }
}

void CharacterCreatePanel::InitializeCharacterCreateUI()
{
    const auto select = [](auto& toggles, size_t selected) {
        for (size_t i = 0; i < std::size(toggles); ++i)
            if (i != selected) toggles[i]->Set(false);
        toggles[selected]->Set(true);
    };
    select(_classes, 0);
    select(_genders, size_t(EnumSex::Male));
    select(_jobs, 0);
    select(_shapes, 0);
    const auto onChange = [this](const Ref<Toggle>& toggle, auto handler) {
        toggle->Changed.RemoveAll();
        toggle->Changed.Add(*this, handler);
    };
    for (size_t i = 0; i < std::size(Classes); ++i)
        onChange(_classes[i], [this, i](bool on) {
            if (on) OnSelectRace(i);
        });
    for (const EnumSex gender : {EnumSex::Female, EnumSex::Male})
        onChange(_genders[size_t(gender)], [this, gender](bool on) {
            if (on) OnSelectGender(gender);
        });
    for (const uint8_t group : {1, 2})
        onChange(_jobs[group - 1], [this, group](bool on) { OnSelectJob(group, on); });
    _selectedRace = MAIN_RACE_WARRIOR_M;
    _selectedGender = EnumSex::Male;
    _selectedSkillGroup = 1;
    _jobs[0]->Interactable = false;
    RefreshCharacterListGender();
}

// ---- selection

void CharacterCreatePanel::OnSelectRace(size_t index)
{
    _selectedRace = Classes[index].races[size_t(_selectedGender)];
    RefreshSelectedCharacter();
}

void CharacterCreatePanel::OnSelectGender(EnumSex gender)
{
    _selectedGender = gender;
    RefreshCharacterListGender();
    RefreshSelectedCharacter();
}

// Called for both toggles, last for the one that is switched on. So afterwards only the other one can be pressed.
void CharacterCreatePanel::OnSelectJob(uint8_t group, bool on)
{
    if (on)
    {
        if (std::exchange(_selectedSkillGroup, group) == group)
            PlaySelectedJobSkill();
        else
            RefreshSelectedCharacter();
        RefreshSelectedJobTitle();
    }
    const size_t index = group - 1u, other = 1 - index; // groups are 1 and 2
    _jobs[index]->Interactable = false;
    _jobs[other]->Interactable = true;
}

size_t CharacterCreatePanel::GetClass() const
{
    const auto found = std::ranges::find_if(Classes, [this](const auto& candidate) {
        return std::ranges::find(candidate.races, _selectedRace) != std::end(candidate.races);
    });
    return found == std::end(Classes) ? 0 : size_t(found - Classes);
}

EnumRace CharacterCreatePanel::GetRace() const { return Classes[GetClass()].races[size_t(_selectedGender)]; }

// ---- display

void CharacterCreatePanel::RefreshJobs()
{
    const auto& selected = Classes[GetClass()];
    for (size_t i = 0; i < std::size(_jobs); ++i)
        _jobs[i]->Host()->Find("Picture")->Get<Image>()->SetPicture(
            Find(fmt::format("ui/Common/Job/{}{}.png", selected.picture, i + 1)));
    _textRaceTitle->SetText(TR::LocalizeGame(fmt::format("JOB_{}", selected.key)));
    _textRaceDesc->SetText(TR::LocalizeGame(fmt::format("JOBDESC_{}", selected.key)) + "<br><br>" +
                           TR::LocalizeGame("JOB_CHOOSES_LATER"));
    RefreshSelectedJobTitle();
}

void CharacterCreatePanel::RefreshSelectedJobTitle()
{
    const auto& selected = Classes[GetClass()];
    const int group = _selectedSkillGroup == 1 ? 1 : 2;
    _textJobMiniTitle->SetText(TR::LocalizeGame(fmt::format("JOB_{}{}", selected.key, group)));
    _imageJob->SetPicture(Find(fmt::format("ui/Common/Job/{}{}.png", selected.picture, group)));
}

void CharacterCreatePanel::RefreshCharacterListGender()
{
    for (size_t i = 0; i < std::size(Classes); ++i)
        _classes[i]
            ->Host()
            ->Find("ImageMask/ImageCharacter")
            ->Get<Image>()
            ->SetPicture(GetPortrait(Classes[i].races[size_t(_selectedGender)]));
}

// ---- the preview

void CharacterCreatePanel::DestroyPreview()
{
    Stage->Present({});
    if (CharacterManager::Instance().HasEntity(PreviewVID)) CharacterManager::Instance().DestroyEntity(PreviewVID);
}

void CharacterCreatePanel::RefreshSelectedCharacter()
{
    ShowEmpire(GameNetworkStream::Instance().GetEmpire(), *_imageFlag, *_textFlag);
    RefreshJobs();
    for (size_t i = 0; i < std::size(_shapes); ++i)
        _shapes[i]->Host()->Find("Picture")->Get<Image>()->SetPicture(GetShapePortrait(GetRace(), i));
    if (CharacterManager::Instance().HasEntity(PreviewVID)) CharacterManager::Instance().DestroyEntity(PreviewVID);
    const Ref<IGameEntity> entity = CharacterManager::Instance().CreateEntity(MakePreviewData());
    if (entity) Stage->Present(static_cast<GameEntity&>(*entity).GetActorBody());
    PlaySelectedJobSkill();
}

EntityCreateData CharacterCreatePanel::MakePreviewData()
{
    _selectedRace = GetRace(); // the gender may have changed
    const auto& selected = Classes[GetClass()];
    const Ref<Object> position = Stage->PreviewPlace();
    EntityCreateData data;
    data.Type = TYPE_PC;
    data.StateFlags = ADD_CHARACTER_STATE_SPAWN;
    data.Level = 55; // any level will do
    data.VID = PreviewVID;
    data.Race = _selectedRace;
    data.MovSpd = data.AtkSpd = 100;
    data.PosX = position->Position().x;
    data.PosY = position->Position().y;
    data.PosZ = position->Position().z;
    data.Rot = position->Angles().y;
    data.Armor = selected.armor;
    data.Weapon = selected.paths[_selectedSkillGroup == 1 ? 0 : 1].weapon;
    data.Name = "A"; // any name will do
    return data;
}

void CharacterCreatePanel::PlaySelectedJobSkill() const
{
    if (const Ref<IGameEntity> entity = CharacterManager::Instance().GetEntity(PreviewVID))
        UseSkill(Classes[GetClass()].paths[_selectedSkillGroup == 1 ? 0 : 1].skill, *entity);
}

void CharacterCreatePanel::UseSkill(int32_t skillIndex, IGameEntity& entity)
{
    constexpr int32_t Grade = 3; // the highest, with the most impressive motion
    const MetaData::SkillData* skill = GameSkill::GetSkillData(skillIndex);
    // In spite of its text, this is about the preview.
    if (!skill) return Log::Error("GamePlayer.UseSkill(slotIndex={0}) There is no skill data", skillIndex);
    // 0.5 is the power of the skill, from 0 to 1. It decides how often the motion repeats.
    entity.UseSkill(uint32_t(skillIndex), skill->GetSkillMotionIndex(Grade), skill->GetMotionLoopCount(0.5f),
                    /*isMovingSkill=*/false);
}
}
