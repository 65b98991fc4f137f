#include "server/world/Leveling.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
using GameMain::MetaData::SkillData;

std::pair<int32_t, int32_t> PathOf(const SimplePlayerInformation& info)
{
    if (!info.SkillGroup) return {0, 0};
    const EnumJob job = RaceToJob(info.Job);
    const int32_t first = job == JOB_WOLFMAN ? 170 : job * 30 + (info.SkillGroup - 1) * 15 + 1;
    return {first, first + 6};
}

// Returns the level of the skills that a character gets with its skill path.
static uint8_t FirstLevel(const Character& character) { return uint8_t(std::min(character.info.Level / 2, 20)); }

void LearnPath(Character& character)
{
    const uint8_t level = FirstLevel(character);
    const auto [first, end] = PathOf(character.info);
    for (int32_t id = first; id < end; ++id)
        if (level && SkillData::GetEntityByKeySkillData_Key_Id(id))
            character.skills[size_t(id)] = {GradeOf(level), level};
}

uint8_t GradeOf(uint8_t skillLevel)
{
    return uint8_t((skillLevel >= 20) + (skillLevel >= 30) + (skillLevel >= PerfectMaster));
}

void BeginLife(Character& character)
{
    const SimplePlayerInformation& info = character.info;
    auto& points = character.points;
    points[POINT_LEVEL] = info.Level;
    points[POINT_NEXT_EXP] = Fights::LevelStats::NextLevel(info.Level);
    points[POINT_HP] = points[POINT_MAX_HP] = 600 + HealthOfVitality * info.Stat_VIT;
    points[POINT_SP] = points[POINT_MAX_SP] = 200 + SpiritOfMind * info.Stat_INT;
    points[POINT_STAMINA] = points[POINT_MAX_STAMINA] = 800;
    const int32_t stats[] = {info.Stat_STR, info.Stat_VIT, info.Stat_DEX, info.Stat_INT};
    for (int i = 0; i < 4; ++i)
        points[size_t(POINT_ST + i)] = points[size_t(POINT_REAL_ST + i)] = stats[i];
    points[POINT_MOV_SPEED] = points[POINT_ATT_SPEED] = points[POINT_CASTING_SPEED] = 100;
    points[POINT_STAT] = points[POINT_SUB_SKILL] = points[POINT_HORSE_SKILL] = FirstPoints;
    points[POINT_SKILL] = info.SkillGroup ? FirstPoints : 0; // without a path there is no use for them
    points[POINT_STAT_RESET_COUNT] = 5;
    points[POINT_PLAYTIME] = int32_t(info.PlayMinutes);

    LearnPath(character);
    // From level 40 on, enough for all roles in a party.
    const auto leadership = uint8_t(std::min(info.Level * 3 / 4, int(PerfectMaster)));
    character.skills[SkillIndex_Tongsol] = {GradeOf(leadership), leadership};
}

int32_t LeftToLearn(const Character& character)
{
    int32_t points = 0;
    const auto [first, end] = PathOf(character.info);
    for (int32_t id = first; id < end; ++id)
        if (SkillData::GetEntityByKeySkillData_Key_Id(id))
            points += std::max(LearnedByPoints - character.skills[size_t(id)].Level, 0);
    return points;
}

bool LearnToRide(Character& character)
{
    constexpr int32_t RidersLevel = 40;
    PlayerSkill& skill = character.skills[SkillIndex_Riding];
    if (skill.Level || character.points[POINT_LEVEL] < RidersLevel) return false;
    skill = {1, 21};
    return true;
}

// Everybody understands all languages. Points that older characters have spent on them are returned.
void KnowTongues(Character& character)
{
    for (const uint32_t id : {SkillIndex_Language1, SkillIndex_Language2, SkillIndex_Language3})
    {
        PlayerSkill& skill = character.skills[id];
        if (skill.Level < LearnedByPoints) character.points[POINT_SUB_SKILL] += skill.Level;
        skill = {GradeOf(PerfectMaster), PerfectMaster};
    }
}

void PutPotionsAtHand(Character& character)
{
    constexpr size_t OnHorseback = 16;
    constexpr uint32_t potions[] = {27001, 27004};
    for (size_t i = 0; i < std::size(potions); ++i)
        for (const auto& [cell, item] : character.items.Items)
            if (item.Vnum == potions[i] && cell < Equipment_Start)
            {
                character.quickSlots[i] = character.quickSlots[OnHorseback + i] = {SLOT_TYPE_INVENTORY, uint8_t(cell)};
                break;
            }
}
}
