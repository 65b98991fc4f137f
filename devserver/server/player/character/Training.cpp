#include "server/player/character/Training.h"
#include "data/SkillData.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"
#include "server/world/Leveling.h"

namespace DevServer
{
using GameMain::MetaData::SkillData;

void Training::Start()
{
    OnCommand("stat", [this](const CommandWords& words) { ChangeStat(words.Last(), 1); });
    OnCommand("stat-", [this](const CommandWords& words) { ChangeStat(words.Last(), -1); });
    OnCommand("skillup", [this](const CommandWords& words) { RaiseSkill(NumberAt(words, 1)); });
}

void Training::SendSkills() { Send(PacketGCSkillLevelNew{_character->skills}); }

// Raises or lowers a stat. Lowering it costs a reset point.
void Training::ChangeStat(std::string_view name, int32_t change)
{
    constexpr std::string_view Names[] = {"st", "ht", "dx", "iq"};
    const auto type = EnumPointTypes(POINT_ST + (std::ranges::find(Names, name) - std::begin(Names)));
    if (type > POINT_IQ) return; // an unknown name
    const EnumPointTypes price = change > 0 ? POINT_STAT : POINT_STAT_RESET_COUNT;
    const auto baseType = EnumPointTypes(POINT_REAL_ST + type - POINT_ST); // without bonuses of worn items
    if (Point(price) < 1 || Point(baseType) + change < 1) return;
    SetPoint(POINT_STAT, Point(POINT_STAT) - change);
    if (change < 0) SetPoint(POINT_STAT_RESET_COUNT, Point(POINT_STAT_RESET_COUNT) - 1);
    SetPoint(type, Point(type) + change);
    if (type == POINT_HT)
    {
        SetPoint(POINT_MAX_HP, Point(POINT_MAX_HP) + change * HealthPerVitality);
        _player.equipment.UpdateDefence();
    }
    if (type == POINT_IQ) SetPoint(POINT_MAX_SP, Point(POINT_MAX_SP) + change * SpiritPerIntelligence);
    _character->points[size_t(baseType)] += change;
    // Clients expect the value of `baseType` together with the number of `type`.
    Send(PacketGCPointChange{_character->Vid(), /*IsBaseStat=*/true, type, change, Point(baseType)});
}

void Training::RaiseSkill(uint32_t id)
{
    const SkillData* kind =
        id < _character->skills.size() ? SkillData::GetEntityByKeySkillData_Key_Id(int32_t(id)) : nullptr;
    if (!kind || kind->Type == SKILL_TYPE_GUILD || HasFlagUnsafe(kind->Attribute, SKILL_ATTRIBUTE_CANNOT_LEVEL_UP))
        return;
    const bool isActive = kind->Type == SKILL_TYPE_ACTIVE;
    const auto [first, end] = PathSkillsOf(_character->info);
    if (isActive && (int32_t(id) < first || int32_t(id) >= end)) return;
    PlayerSkill& skill = _character->skills[id];
    const uint8_t maxLevel = std::min(kind->MaxLevel, isActive ? MaxLevelByPoints : PerfectMaster);
    if (Point(POINT_LEVEL) < kind->LevelLimit)
        return Inform("SAY_NOT_NOW"); // the window shows the required level in red
    if (skill.Level >= maxLevel && maxLevel == MaxLevelByPoints) return Inform("QUEST_HOW_READ");
    if (skill.Level >= maxLevel) return;
    EnumPointTypes price = POINT_SUB_SKILL;
    if (isActive) price = POINT_SKILL;
    if (kind->Type == SKILL_TYPE_HORSE) price = POINT_HORSE_SKILL;
    if (Point(price) < 1) return Inform("SAY_NO_POINTS");
    SetPoint(price, Point(price) - 1);
    ++skill.Level;
    skill.MasterType = SkillGradeOf(skill.Level);
    SendSkills();
}

// Returns the skill that a new book teaches: one of the player's own path. In a quarter of the cases, and always for
// players without a path, it is one of a random class's first path instead. Books from quests suit all who have a path.
uint32_t Training::ChooseBookSkill()
{
    constexpr uint32_t OtherClassPercent = 25;
    SimplePlayerInformation reader = _character->info;
    if (!reader.SkillGroup || (!_player.dialogs.IsAboutQuest() && _world.random.Chance(OtherClassPercent)))
    {
        reader.Job = EnumRace(_world.random.Below(MAIN_RACE_WOLFMAN_M)); // not the werewolf, which clients don't offer
        reader.SkillGroup = 1;
    }
    const auto [first, end] = PathSkillsOf(reader);
    std::vector<uint32_t> skills;
    for (int32_t id = first; id < end; ++id)
        if (SkillData::GetEntityByKeySkillData_Key_Id(id)) skills.push_back(uint32_t(id));
    return skills.empty() ? 0 : skills[_world.random.Below(uint32_t(skills.size()))];
}

// Learns from a skill book. From level 30 on, only half of the books help.
bool Training::ReadBook(uint32_t id)
{
    constexpr uint8_t HardLevel = 30;
    constexpr uint32_t FailurePercent = 50;
    const auto [first, end] = PathSkillsOf(_character->info);
    const bool isOfOwnPath = int32_t(id) >= first && int32_t(id) < end;
    if (!isOfOwnPath || _character->skills[id].Level >= PerfectMaster)
    {
        Inform(DoesntFit);
        return false;
    }
    PlayerSkill& skill = _character->skills[id];
    _player.quests.Achieve(QuestObjective::READ); // even if the book doesn't help
    if (skill.Level >= HardLevel && _world.random.Chance(FailurePercent))
    {
        Inform("SAY_FOUND_NOTHING");
        return true;
    }
    skill.MasterType = SkillGradeOf(++skill.Level);
    SendSkills();
    Inform("SAY_LEARNED");
    return true;
}

// Resets a skill and refunds its points. Returns false if the player hasn't learned it.
bool Training::ForgetSkill(uint32_t id)
{
    PlayerSkill* skill = id && id < _character->skills.size() ? &_character->skills[id] : nullptr;
    if (!skill || !skill->Level)
    {
        Inform(DoesntFit);
        return false;
    }
    SetPoint(POINT_SKILL, Point(POINT_SKILL) + std::min(skill->Level, MaxLevelByPoints));
    *skill = {};
    SendSkills();
    return true;
}
}
