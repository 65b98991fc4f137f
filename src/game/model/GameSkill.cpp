#include "model/GameSkill.h"
#include "assets/Assets.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "data/SkillTables.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"

namespace GameMain
{
using MetaData::SkillData;
using MetaData::SkillGrade;

namespace
{
// Returns null and logs an error for an unknown skill.
const SkillData* FindOrLog(int32_t skill, std::string_view operation)
{
    const SkillData* row = GameSkill::GetSkillData(skill);
    if (!row) Log::Error("GameSkill.{} - Failed to find skill by {}", operation, skill);
    return row;
}
}

GameSkill::GameSkill()
{
    struct Group
    {
        std::vector<int32_t> skills;
        std::string_view nameKey;
    };
    const std::vector<int32_t> horse = {137, 138, 139}, support = {122, 123, 121, 124, 125, 129, 130, 131};
    const auto addClass = [&](EnumJob job, const Group& first, const Group& second) {
        _skillMap[job] = {{"1", first.skills}, {"2", second.skills}, {"HORSE", horse}, {"SUPPORT", support}};
        _skillGroupNames[job] = {first.nameKey, second.nameKey, "SKILL_GROUP_HORSE"};
    };
    addClass(JOB_WARRIOR, {{1, 2, 3, 4, 5}, "SKILL_GROUP_WARRIOR_1"}, {{16, 17, 18, 19, 20}, "SKILL_GROUP_WARRIOR_2"});
    addClass(JOB_ASSASSIN, {{31, 32, 33, 34, 35}, "SKILL_GROUP_ASSASSIN_1"},
             {{46, 47, 48, 49, 50}, "SKILL_GROUP_ASSASSIN_2"});
    addClass(JOB_SURA, {{61, 62, 63, 64, 65, 66}, "SKILL_GROUP_SURA_1"},
             {{76, 77, 78, 79, 80, 81}, "SKILL_GROUP_SURA_2"});
    addClass(JOB_SHAMAN, {{91, 92, 93, 94, 95, 96}, "SKILL_GROUP_SHAMAN_1"},
             {{106, 107, 108, 109, 110, 111}, "SKILL_GROUP_SHAMAN_2"});
    // The second group has no skills yet.
    addClass(JOB_WOLFMAN, {{170, 171, 172, 173, 174, 175}, "JOB_WOLFMAN1"}, {{0, 0, 0, 0, 0, 0}, "JOB_WOLFMAN2"});
}

GameSkill::SkillGroup GameSkill::GetSkillGroup(EnumJob job) const
{
    SkillGroup names;
    if (const auto* keys = FindIn(_skillGroupNames, job))
        for (const std::string_view key : *keys)
            names[int32_t(names.size()) + 1] = TR::LocalizeGame(key);
    return names;
}

void GameSkill::RegisterSkill(uint32_t race, std::string_view group, EnumEmpire empire) const
{
    const EnumJob job = RaceToJob(race);
    RegisterSkillHorse(job);
    RegisterSkill(job, group);
    RegisterSkillSupport(job);
    RegisterSkillCommon(empire);
}

void GameSkill::RegisterSkill(EnumJob job, std::string_view group) const
{
    const SkillMap* groups = GetSkillMap(job);
    const auto* skills = groups ? FindIn(*groups, group) : nullptr;
    if (!skills) return;
    for (const int32_t skill : *skills)
        GamePlayer::Instance().SetSkill(skill, skill);
}

void GameSkill::RegisterSkillCommon(EnumEmpire empire) const
{
    if (empire == EMPIRE_NONE) return;
    const int32_t ownLanguage = SkillIndex_Language1 + int32_t(empire) - int32_t(EMPIRE_A);
    for (const int32_t skill : {SkillIndex_Language1, SkillIndex_Language2, SkillIndex_Language3})
        if (skill != ownLanguage) GamePlayer::Instance().SetSkill(skill, skill);
}

const SkillData* GameSkill::GetSkillData(int32_t skillIndex)
{
    return SkillData::GetEntityByKeySkillData_Key_Id(skillIndex);
}
std::span<const SkillGrade* const> GameSkill::GetSkillGradeData(int32_t skillIndex)
{
    return SkillGrade::FindEntitiesByIndexIndex_SkillId(IndexRange::Equal, skillIndex);
}

EnumSkillType GameSkill::GetSkillType(int32_t skillIndex)
{
    const SkillData* row = FindOrLog(skillIndex, "GetSkillType");
    return row ? row->Type : SKILL_TYPE_NONE;
}

std::string GameSkill::GetSkillIcon(int32_t skillIndex, int32_t skillGrade)
{
    if (!FindOrLog(skillIndex, "GetSkillIcon")) return {};
    const auto grades = GetSkillGradeData(skillIndex);
    if (grades.empty()) return {};
    const int32_t validGrade = std::clamp(skillGrade, int32_t(SKILL_NORMAL), int32_t(SKILL_PERFECT_MASTER));
    const size_t grade = std::min(size_t(validGrade), grades.size() - 1);
    const std::string_view icon = grades[grade]->ImageReference;
    const bool usesPreviousIcon = grade > 0 && !Assets::Exists(icon);
    return std::string(usesPreviousIcon ? grades[grade - 1]->ImageReference : icon);
}

std::string GameSkill::GetSkillName(int32_t skillIndex, int32_t skillGrade)
{
    const SkillData* row = FindOrLog(skillIndex, "GetSkillName");
    if (!row) return {};
    // Grades count from 0, but names from 1. So grades 0 and 1 share the first name, which the highest one has again.
    // The tables give all grades of a skill the same name.
    constexpr int32_t FirstName = -1; // any value below 1
    const bool hasOwnName = skillGrade >= SKILL_NORMAL && skillGrade <= SKILL_GRAND_MASTER;
    return TR::LocalizeSkill(row->GetNameLocalizedKey(hasOwnName ? skillGrade : FirstName));
}

std::string GameSkill::GetSkillDesc(int32_t skillIndex)
{
    const SkillData* row = FindOrLog(skillIndex, "GetSkillDesc");
    return row ? TR::LocalizeSkill(row->GetDescriptionLocalizedKey()) : "";
}

uint8_t GameSkill::GetSkillMaxLevel(int32_t skillIndex)
{
    const SkillData* row = FindOrLog(skillIndex, "GetSkillMaxLevel");
    return row ? row->MaxLevel : 0;
}

uint8_t GameSkill::GetSkillLevelLimit(int32_t skillIndex)
{
    const SkillData* row = FindOrLog(skillIndex, "GetSkillLevelLimit");
    return row ? row->LevelLimit : 0;
}

bool GameSkill::CanLevelUpSkill(int32_t skillIndex, int32_t level)
{
    const SkillData* row = FindOrLog(skillIndex, "CanLevelUpSkill");
    return row && level < row->MaxLevel && !HasFlagUnsafe(row->Attribute, SKILL_ATTRIBUTE_CANNOT_LEVEL_UP);
}

bool GameSkill::CanUseSkill(int32_t skillIndex)
{
    const SkillData* row = FindOrLog(skillIndex, "CanUseSkill");
    return row && row->IsCanUseSkill();
}
}
