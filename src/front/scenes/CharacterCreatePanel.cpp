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
struct Path
{
    uint32_t weapon;
    int32_t skill;
};
constexpr struct
{
    const char *key, *picture;
    EnumRace races[2]; // by gender
    uint32_t armor;
    Path paths[2];
} Classes[] = {{"WARRIOR", "warrior", {MAIN_RACE_WARRIOR_W, MAIN_RACE_WARRIOR_M}, 12029, {{279, 3}, {189, 19}}},
               {"ASSASSIN", "assassin", {MAIN_RACE_ASSASSIN_W, MAIN_RACE_ASSASSIN_M}, 12039, {{1139, 35}, {2179, 78}}},
               {"SURA", "sura", {MAIN_RACE_SURA_W, MAIN_RACE_SURA_M}, 12019, {{289, 63}, {289, 80}}},
               {"SHAMAN", "shaman", {MAIN_RACE_SHAMAN_W, MAIN_RACE_SHAMAN_M}, 12049, {{5129, 91}, {7199, 109}}}};

Asset<Picture> Find(const std::string& address) { return TextureManager::Instance().GetOrCreateSprite(address); }
}

void CharacterCreatePanel::InitializeCharacterCreateUI()
{
    const auto choose = [](auto& toggles, size_t chosen) {
        for (size_t i = 0; i < std::size(toggles); ++i)
            if (i != chosen) toggles[i]->Set(false);
        toggles[chosen]->Set(true);
    };
    choose(_classes, 0);
    choose(_genders, size_t(EnumSex::Male));
    choose(_jobs, 0);
    choose(_shapes, 0);
    const auto onChange = [this](const Ref<Toggle>& toggle, auto handler) {
        toggle->Changed.RemoveAll();
        toggle->Changed.Add(*this, handler);
    };
    for (size_t i = 0; i < std::size(Classes); ++i)
        onChange(_classes[i], [this, i](bool on) { on ? OnSelectRace(i) : void(); });
    for (const EnumSex gender : {EnumSex::Female, EnumSex::Male})
        onChange(_genders[size_t(gender)], [this, gender](bool on) { on ? OnSelectGender(gender) : void(); });
    for (const uint8_t group : {1, 2})
        onChange(_jobs[group - 1], [this, group](bool on) { OnSelectJob(group, on); });
    _selectedRace = MAIN_RACE_WARRIOR_M;
    _selectedGender = EnumSex::Male;
    _selectedSkillGroup = 1;
    _jobs[0]->Interactable = false;
    RefreshCharacterListGender();
}

// ---- choosing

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

// Called last for the toggle that is switched on, so that only the other path can be pressed afterwards.
void CharacterCreatePanel::OnSelectJob(uint8_t group, bool on)
{
    if (on)
    {
        if (std::exchange(_selectedSkillGroup, group) == group)
            Restart(_skill, *Stage, PlaySelectedJobSkill());
        else
            RefreshSelectedCharacter();
        RefreshSelectedJobTitle();
    }
    _jobs[group - 1]->Interactable = false;
    _jobs[2 - group]->Interactable = true;
}

size_t CharacterCreatePanel::GetClass() const
{
    const auto found = std::ranges::find_if(Classes, [this](const auto& one) {
        return std::ranges::find(one.races, _selectedRace) != std::end(one.races);
    });
    return found == std::end(Classes) ? 0 : size_t(found - Classes);
}

EnumRace CharacterCreatePanel::GetRace() const { return Classes[GetClass()].races[size_t(_selectedGender)]; }

// ---- display

void CharacterCreatePanel::RefreshJobs()
{
    const auto& chosen = Classes[GetClass()];
    for (size_t i = 0; i < std::size(_jobs); ++i)
        _jobs[i]->Host()->Find("Picture")->Get<Image>()->SetPicture(
            Find(fmt::format("ui/Common/Job/{}{}.png", chosen.picture, i + 1)));
    _textRaceTitle->SetText(TR::LocalizeGame(fmt::format("JOB_{}", chosen.key)));
    _textRaceDesc->SetText(TR::LocalizeGame(fmt::format("JOBDESC_{}", chosen.key)) + "<br><br>" +
                           TR::LocalizeGame("JOB_CHOOSES_LATER"));
    RefreshSelectedJobTitle();
}

void CharacterCreatePanel::RefreshSelectedJobTitle()
{
    const auto& chosen = Classes[GetClass()];
    const int group = _selectedSkillGroup == 1 ? 1 : 2;
    _textJobMiniTitle->SetText(TR::LocalizeGame(fmt::format("JOB_{}{}", chosen.key, group)));
    _imageJob->SetPicture(Find(fmt::format("ui/Common/Job/{}{}.png", chosen.picture, group)));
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
    Stop(_skill);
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
    const Ref<IGameEntity> entity = CharacterManager::Instance().CreateEntity(GetEntityProps());
    if (entity) Stage->Present(static_cast<GameEntity&>(*entity).GetActorBody());
    Restart(_skill, *Stage, PlaySelectedJobSkill());
}

EntityCreateData CharacterCreatePanel::GetEntityProps()
{
    _selectedRace = GetRace();
    const auto& chosen = Classes[GetClass()];
    const Ref<Object> place = Stage->CreatePosition();
    EntityCreateData data;
    data.Type = TYPE_PC;
    data.StateFlags = ADD_CHARACTER_STATE_SPAWN;
    data.Level = 55;
    data.VID = PreviewVID;
    data.Race = _selectedRace;
    data.MovSpd = data.AtkSpd = 100;
    data.PosX = place->Position().x;
    data.PosY = place->Position().y;
    data.PosZ = place->Position().z;
    data.Rot = place->Angles().y;
    data.Armor = chosen.armor;
    data.Weapon = chosen.paths[_selectedSkillGroup == 1 ? 0 : 1].weapon;
    data.Name = "A";
    return data;
}

Routine CharacterCreatePanel::PlaySelectedJobSkill()
{
    if (const Ref<IGameEntity> entity = CharacterManager::Instance().GetEntity(PreviewVID))
        UseSkill(Classes[GetClass()].paths[_selectedSkillGroup == 1 ? 0 : 1].skill, *entity);
    co_await NextFrame{};
}

void CharacterCreatePanel::UseSkill(int32_t skillIndex, IGameEntity& entity)
{
    constexpr int32_t Grade = 3;
    const MetaData::SkillData* skill = GameSkill::GetSkillData(skillIndex);
    if (!skill) return Log::Error("GamePlayer.UseSkill(slotIndex={0}) There is no skill data", skillIndex);
    entity.UseSkill(uint32_t(skillIndex), skill->GetSkillMotionIndex(Grade), skill->GetMotionLoopCount(0.5f), false);
}
}
