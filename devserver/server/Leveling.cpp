#include "server/Leveling.h"
#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "net/packets/GCPlayer.h"
#include "server/Fights.h"
#include "server/GameConnection.h"

namespace DevServer
{
using GameMain::MetaData::SkillData;

namespace
{
constexpr int32_t HealthOfVitality = 40, SpiritOfMind = 20; // for each point
// Skill levels: points teach up to the first, books up to the second.
constexpr uint8_t LearnedByPoints = 20, PerfectMaster = 40;
constexpr int32_t FirstPoints = 3;

// Returns the first skill of the character's path, and the end behind the last one. Without a path, both are 0.
std::pair<int32_t, int32_t> PathOf(const SimplePlayerInformation& info)
{
    if (!info.SkillGroup) return {0, 0};
    const EnumJob job = RaceToJob(info.Job);
    const int32_t first = job == JOB_WOLFMAN ? 170 : job * 30 + (info.SkillGroup - 1) * 15 + 1;
    return {first, first + 6};
}

// Of the skills that it knows from the start.
uint8_t FirstLevel(const Character& character) { return uint8_t(std::min(character.info.Level / 2, 20)); }

void LearnPath(Character& character)
{
    const uint8_t level = FirstLevel(character);
    const auto [first, end] = PathOf(character.info);
    for (int32_t id = first; id < end; ++id)
        if (level && SkillData::GetEntityByKeySkillData_Key_Id(id))
            character.skills[size_t(id)] = {GradeOf(level), level};
}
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

// Raises or lowers a stat. Lowering it costs a reset point.
void GameConnection::ChangeStat(std::string_view name, int32_t change)
{
    constexpr std::string_view Names[] = {"st", "ht", "dx", "iq"};
    const auto type = EnumPointTypes(POINT_ST + (std::ranges::find(Names, name) - std::begin(Names)));
    const EnumPointTypes purse = change > 0 ? POINT_STAT : POINT_STAT_RESET_COUNT;
    const auto own = EnumPointTypes(POINT_REAL_ST + type - POINT_ST); // without bonuses of worn items
    if (type > POINT_IQ || Point(purse) < 1 || Point(own) + change < 1) return;
    SetPoint(POINT_STAT, Point(POINT_STAT) - change);
    if (change < 0) SetPoint(purse, Point(purse) - 1);
    SetPoint(type, Point(type) + change);
    if (type == POINT_HT)
    {
        SetPoint(POINT_MAX_HP, Point(POINT_MAX_HP) + change * HealthOfVitality);
        UpdateDefence();
    }
    if (type == POINT_IQ) SetPoint(POINT_MAX_SP, Point(POINT_MAX_SP) + change * SpiritOfMind);
    const int32_t base = _character->points[size_t(own)] += change;
    Send(PacketGCPointChange{_character->Vid(), true, type, change, base});
}

void GameConnection::RaiseSkill(uint32_t id)
{
    const SkillData* kind =
        id < _character->skills.size() ? SkillData::GetEntityByKeySkillData_Key_Id(int32_t(id)) : nullptr;
    if (!kind || kind->Type == SKILL_TYPE_GUILD || HasFlagUnsafe(kind->Attribute, SKILL_ATTRIBUTE_CANNOT_LEVEL_UP))
        return;
    const auto [first, end] = PathOf(_character->info);
    if (kind->Type == SKILL_TYPE_ACTIVE && (int32_t(id) < first || int32_t(id) >= end)) return;
    const EnumPointTypes purse = kind->Type == SKILL_TYPE_ACTIVE  ? POINT_SKILL
                                 : kind->Type == SKILL_TYPE_HORSE ? POINT_HORSE_SKILL
                                                                  : POINT_SUB_SKILL;
    PlayerSkill& skill = _character->skills[id];
    const uint8_t highest = std::min(kind->MaxLevel, kind->Type == SKILL_TYPE_ACTIVE ? LearnedByPoints : PerfectMaster);
    if (Point(POINT_LEVEL) < kind->LevelLimit)
        return Inform("SAY_NOT_NOW"); // the window shows the required level in red
    if (skill.Level >= highest && highest == LearnedByPoints) return Inform("QUEST_HOW_READ");
    if (skill.Level >= highest) return;
    if (Point(purse) < 1) return Inform("SAY_COSTS");
    SetPoint(purse, Point(purse) - 1);
    ++skill.Level;
    skill.MasterType = GradeOf(skill.Level);
    SendSkills();
}

// Returns the skill that a book teaches: one of the player's own path, or in a quarter of the cases of another. Quests
// always give the own path.
uint32_t GameConnection::SkillOfBook()
{
    SimplePlayerInformation reader = _character->info;
    if (!reader.SkillGroup || (!_dialog.quest && _world.monsters.Happens(25)))
    {
        reader.Job = EnumRace(_world.monsters.Roll(MAIN_RACE_WOLFMAN_M));
        reader.SkillGroup = 1;
    }
    const auto [first, end] = PathOf(reader);
    std::vector<uint32_t> skills;
    for (int32_t id = first; id < end; ++id)
        if (SkillData::GetEntityByKeySkillData_Key_Id(id)) skills.push_back(uint32_t(id));
    return skills.empty() ? 0 : skills[_world.monsters.Roll(uint32_t(skills.size()))];
}

// Learns from a skill book. From level 30 on, only half of the books help.
bool GameConnection::Read(uint32_t id)
{
    constexpr uint8_t Master = 30;
    const auto [first, end] = PathOf(_character->info);
    if (int32_t(id) < first || int32_t(id) >= end || _character->skills[id].Level >= PerfectMaster)
    {
        Inform(DoesntFit);
        return false;
    }
    PlayerSkill& skill = _character->skills[id];
    Achieve(QuestObjective::READ);
    if (skill.Level >= Master && _world.monsters.Happens(50))
    {
        Inform("SAY_FOUND_NOTHING");
        return true;
    }
    skill.MasterType = GradeOf(++skill.Level);
    SendSkills();
    Inform("SAY_LEARNED");
    return true;
}

// Resets a skill and refunds its points. Returns false if the player hasn't learned it.
bool GameConnection::Forget(uint32_t id)
{
    PlayerSkill* skill = id && id < _character->skills.size() ? &_character->skills[id] : nullptr;
    if (!skill || !skill->Level)
    {
        Inform(DoesntFit);
        return false;
    }
    SetPoint(POINT_SKILL, Point(POINT_SKILL) + std::min(skill->Level, LearnedByPoints));
    *skill = {};
    SendSkills();
    return true;
}

// Sets the skill path. The client forgets all skills then, so they are sent again.
void GameConnection::JoinSkillGroup(uint8_t group)
{
    if (!_character->info.SkillGroup) SetPoint(POINT_SKILL, FirstPoints + Point(POINT_LEVEL) - 1);
    _choosesSince = 0;
    // This job has a single path.
    _character->info.SkillGroup = RaceToJob(_character->info.Job) == JOB_WOLFMAN ? 1 : group;
    LearnPath(*_character);
    Send(PacketGCChangeSkillGroup{_character->info.SkillGroup});
    SendSkills();
}
}
