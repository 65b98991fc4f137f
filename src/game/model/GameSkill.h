#pragma once
#include "core/Enumerations.h"
#include "core/Singleton.h"
#include "runtime/Find.h"
#include <map>
#include <span>
#include <string>
#include <vector>

namespace GameMain
{
namespace MetaData
{
struct SkillData;
struct SkillGrade;
}

// Which character learns which skills, and what the screens show of a skill. Failures to find one are logged.
class GameSkill : public Singleton<GameSkill>
{
public:
    using SkillMap = std::map<std::string_view, std::vector<int32_t>>; // "1", "2", "HORSE", "SUPPORT", as screens show them
    using SkillGroup = std::map<int32_t, std::string>;                 // the names of 1, 2 and 3, which is riding

    using Words = std::map<std::string_view, int32_t>;

    GameSkill();

    // Puts a character's skills into the player's slots of the same numbers.
    void RegisterSkill(uint32_t race, std::string_view group, EnumEmpire empire) const;
    void RegisterSkill(EnumJob job, std::string_view group) const;
    void RegisterSkillHorse(EnumJob job) const { RegisterSkill(job, "HORSE"); }
    void RegisterSkillSupport(EnumJob job) const { RegisterSkill(job, "SUPPORT"); }
    void RegisterSkillCommon(EnumEmpire empire) const; // the languages of the other two

    const SkillMap* GetSkillMap(EnumJob job) const { return FindIn(_skillMap, job); } // null for what is no job
    SkillGroup GetSkillGroup(EnumJob job) const;                                      // in the player's language; empty for what is no job

    static const MetaData::SkillData* GetSkillData(int32_t skillIndex); // null if there is none, and no line in the log
    static std::span<const MetaData::SkillGrade* const> GetSkillGradeData(int32_t skillIndex);
    static EnumSkillType GetSkillType(int32_t skillIndex);
    static std::string GetSkillIcon(int32_t skillIndex, int32_t skillGrade); // the address of a picture, or nothing
    static std::string GetSkillName(int32_t skillIndex, int32_t skillGrade);
    static std::string GetSkillDesc(int32_t skillIndex);
    static uint8_t GetSkillMaxLevel(int32_t skillIndex);
    static uint8_t GetSkillLevelLimit(int32_t skillIndex);
    static const MetaData::SkillData* GetSkillRequirementData(int32_t) { return nullptr; } // which has to be learned before: none has
    static bool CanLevelUpSkill(int32_t skillIndex, int32_t level);
    static bool CanUseSkill(int32_t skillIndex);

    // ---- the words that skill tables are written in (GameSkillWords.cpp)
    static const Words& SkillTypes();       // EnumSkillType; kinds of characters are active ones
    static const Words& SkillAttributes();  // EnumSkillAttribute
    static const Words& SkillNeedWeapons(); // EnumSkillNeedWeapon
    static const Words& SkillWeaponTypes(); // EnumWeaponSubTypes
    static const std::map<std::string_view, std::string_view>& PathNames();

private:
    std::map<EnumJob, SkillMap> _skillMap;
    std::map<EnumJob, std::array<std::string_view, 3>> _skillGroupNames; // keys of their texts
};
}
