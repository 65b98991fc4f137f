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
const SkillData* Find(int32_t skill, std::string_view operation)
{
    const SkillData* row = GameSkill::GetSkillData(skill);
    if (!row) Log::Error("GameSkill.{} - Failed to find skill by {}", operation, skill);
    return row;
}
}

GameSkill::GameSkill()
{
    const std::vector<int32_t> horse = {137, 138, 139}, support = {122, 123, 121, 124, 125, 129, 130, 131};
    const auto learns = [&](EnumJob job, std::vector<int32_t> first, std::vector<int32_t> second,
                            std::string_view firstName, std::string_view secondName) {
        _skillMap[job] = {{"1", std::move(first)}, {"2", std::move(second)}, {"HORSE", horse}, {"SUPPORT", support}};
        _skillGroupNames[job] = {firstName, secondName, "SKILL_GROUP_HORSE"};
    };
    learns(JOB_WARRIOR, {1, 2, 3, 4, 5}, {16, 17, 18, 19, 20}, "SKILL_GROUP_WARRIOR_1", "SKILL_GROUP_WARRIOR_2");
    learns(JOB_ASSASSIN, {31, 32, 33, 34, 35}, {46, 47, 48, 49, 50}, "SKILL_GROUP_ASSASSIN_1",
           "SKILL_GROUP_ASSASSIN_2");
    learns(JOB_SURA, {61, 62, 63, 64, 65, 66}, {76, 77, 78, 79, 80, 81}, "SKILL_GROUP_SURA_1", "SKILL_GROUP_SURA_2");
    learns(JOB_SHAMAN, {91, 92, 93, 94, 95, 96}, {106, 107, 108, 109, 110, 111}, "SKILL_GROUP_SHAMAN_1",
           "SKILL_GROUP_SHAMAN_2");
    learns(JOB_WOLFMAN, {170, 171, 172, 173, 174, 175}, {0, 0, 0, 0, 0, 0}, "JOB_WOLFMAN1", "JOB_WOLFMAN2");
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
    for (const int32_t skill : {SkillIndex_Language1, SkillIndex_Language2, SkillIndex_Language3})
        if (uint32_t(skill) != SkillIndex_Making + empire) GamePlayer::Instance().SetSkill(skill, skill);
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
    const SkillData* row = Find(skillIndex, "GetSkillType");
    return row ? row->Type : SKILL_TYPE_NONE;
}

std::string GameSkill::GetSkillIcon(int32_t skillIndex, int32_t skillGrade)
{
    if (!Find(skillIndex, "GetSkillIcon")) return {};
    const auto grades = GetSkillGradeData(skillIndex);
    if (grades.empty()) return {};
    const size_t grade = std::min(size_t(std::clamp(skillGrade, 0, 3)), grades.size() - 1);
    const std::string_view icon = grades[grade]->ImageReference;
    return std::string(grade == 0 || Assets::Exists(icon) ? icon : grades[grade - 1]->ImageReference);
}

std::string GameSkill::GetSkillName(int32_t skillIndex, int32_t skillGrade)
{
    const SkillData* row = Find(skillIndex, "GetSkillName");
    return row ? TR::LocalizeSkill(row->GetNameLocalizedKey(skillGrade >= 0 && skillGrade <= 2 ? skillGrade : -1)) : "";
}

std::string GameSkill::GetSkillDesc(int32_t skillIndex)
{
    const SkillData* row = Find(skillIndex, "GetSkillDesc");
    return row ? TR::LocalizeSkill(row->GetDescriptionLocalizedKey()) : "";
}

uint8_t GameSkill::GetSkillMaxLevel(int32_t skillIndex)
{
    const SkillData* row = Find(skillIndex, "GetSkillMaxLevel");
    return row ? row->MaxLevel : 0;
}

uint8_t GameSkill::GetSkillLevelLimit(int32_t skillIndex)
{
    const SkillData* row = Find(skillIndex, "GetSkillLevelLimit");
    return row ? row->LevelLimit : 0;
}

bool GameSkill::CanLevelUpSkill(int32_t skillIndex, int32_t level)
{
    const SkillData* row = Find(skillIndex, "CanLevelUpSkill");
    return row && level < row->MaxLevel && !HasFlagUnsafe(row->Attribute, SKILL_ATTRIBUTE_CANNOT_LEVEL_UP);
}

bool GameSkill::CanUseSkill(int32_t skillIndex)
{
    const SkillData* row = Find(skillIndex, "CanUseSkill");
    return row && row->IsCanUseSkill();
}
}
