#include "server/world/Leveling.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
using GameMain::MetaData::SkillData;

uint8_t SkillGradeOf(uint8_t skillLevel)
{
    constexpr uint8_t FirstLevels[] = {20, 30, PerfectMaster}; // of the grades 1 to 3
    return uint8_t(std::ranges::count_if(FirstLevels, [=](uint8_t first) { return skillLevel >= first; }));
}

// Each class has 30 skill IDs, 15 for each of its two paths, which use six of them. Only the wolfman's class is
// different.
std::pair<int32_t, int32_t> PathSkillsOf(const SimplePlayerInformation& info)
{
    constexpr int32_t IdsPerJob = 30, IdsPerPath = 15, SkillsPerPath = 6, FirstOfWolfman = 170;
    if (!info.SkillGroup) return {0, 0};
    const EnumJob job = RaceToJob(info.Job);
    const int32_t first =
        job == JOB_WOLFMAN ? FirstOfWolfman : job * IdsPerJob + (info.SkillGroup - 1) * IdsPerPath + 1;
    return {first, first + SkillsPerPath};
}

void AddPathSkills(Character& character)
{
    const auto level = uint8_t(std::min<int>(character.info.Level / 2, MaxLevelByPoints));
    const auto [first, end] = PathSkillsOf(character.info);
    for (int32_t id = first; id < end; ++id)
        if (level && SkillData::GetEntityByKeySkillData_Key_Id(id))
            character.skills[size_t(id)] = {SkillGradeOf(level), level};
}

int32_t UsableSkillPoints(const Character& character)
{
    int32_t points = 0;
    const auto [first, end] = PathSkillsOf(character.info);
    for (int32_t id = first; id < end; ++id)
        if (SkillData::GetEntityByKeySkillData_Key_Id(id))
            points += std::max(MaxLevelByPoints - character.skills[size_t(id)].Level, 0);
    return points;
}

void InitialisePoints(Character& character)
{
    const SimplePlayerInformation& info = character.info;
    auto& points = character.points;
    points[POINT_LEVEL] = info.Level;
    points[POINT_NEXT_EXP] = Fights::LevelStats::ExperienceToNextLevel(info.Level);
    points[POINT_HP] = points[POINT_MAX_HP] = 600 + HealthPerVitality * info.Stat_VIT;
    points[POINT_SP] = points[POINT_MAX_SP] = 200 + SpiritPerIntelligence * info.Stat_INT;
    points[POINT_STAMINA] = points[POINT_MAX_STAMINA] = 800;
    const int32_t stats[] = {info.Stat_STR, info.Stat_VIT, info.Stat_DEX, info.Stat_INT}; // in the order of the points
    for (size_t i = 0; i < std::size(stats); ++i)
        points[POINT_ST + i] = points[POINT_REAL_ST + i] = stats[i];
    points[POINT_MOV_SPEED] = points[POINT_ATT_SPEED] = points[POINT_CASTING_SPEED] = 100;
    points[POINT_STAT] = points[POINT_SUB_SKILL] = points[POINT_HORSE_SKILL] = FirstPoints;
    points[POINT_SKILL] = info.SkillGroup ? FirstPoints : 0; // without a path there is no use for them
    points[POINT_STAT_RESET_COUNT] = 5;                      // stat points that the player can take back
    points[POINT_PLAYTIME] = int32_t(info.PlayMinutes);

    AddPathSkills(character);
    // The skill Leadership. From level 40 on, it is enough for all roles in a party.
    const auto skillLevel = uint8_t(std::min(info.Level * 3 / 4, int(PerfectMaster)));
    character.skills[SkillIndex_Tongsol] = {SkillGradeOf(skillLevel), skillLevel};
}

bool LearnToRide(Character& character)
{
    constexpr int32_t MinLevel = 40;
    constexpr PlayerSkill FightsOnHorseback{1, 21}; // grade and level
    PlayerSkill& skill = character.skills[SkillIndex_Riding];
    if (skill.Level || character.points[POINT_LEVEL] < MinLevel) return false;
    skill = FightsOnHorseback;
    return true;
}

// Points that older characters have spent on languages are returned. Level 20 cost none: an older version gave it to
// everybody.
void TeachLanguages(Character& character)
{
    for (const uint32_t id : {SkillIndex_Language1, SkillIndex_Language2, SkillIndex_Language3})
    {
        PlayerSkill& skill = character.skills[id];
        if (skill.Level < MaxLevelByPoints) character.points[POINT_SUB_SKILL] += skill.Level;
        skill = {SkillGradeOf(PerfectMaster), PerfectMaster};
    }
}

void AddPotionQuickSlots(Character& character)
{
    constexpr size_t FirstOnHorseback = 16;
    constexpr uint32_t RedPotion = 27001, BluePotion = 27004;
    for (size_t slot = 0; const uint32_t potion : {RedPotion, BluePotion})
    {
        const auto found = std::ranges::find_if(character.items.Items, [=](const auto& entry) {
            return entry.second.Vnum == potion && entry.first < Equipment_Start;
        });
        if (found != character.items.Items.end())
            character.quickSlots[slot] =
                character.quickSlots[FirstOnHorseback + slot] = {SLOT_TYPE_INVENTORY, uint8_t(found->first)};
        ++slot;
    }
}
}
