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

// The skills of each class, and the skill data that screens show. A class, here called job, has two groups of active
// skills, of which a character learns one. Unknown skills are logged.
class GameSkill : public Singleton<GameSkill>
{
public:
    // Skills of a class by group, in display order. Keys: "1", "2", "HORSE", "SUPPORT".
    using SkillMap = std::map<std::string_view, std::vector<int32_t>>;
    using SkillGroup = std::map<int32_t, std::string>; // names of groups 1, 2 and 3 (riding)
    using ValuesByName = std::map<std::string_view, int32_t>;

    GameSkill();

    // Assign skills to the slots of GamePlayer with the same numbers.
    void RegisterSkill(uint32_t race, std::string_view group, EnumEmpire empire) const;
    void RegisterSkill(EnumJob job, std::string_view group) const;
    void RegisterSkillHorse(EnumJob job) const { RegisterSkill(job, "HORSE"); }
    void RegisterSkillSupport(EnumJob job) const { RegisterSkill(job, "SUPPORT"); }
    void RegisterSkillCommon(EnumEmpire empire) const; // the languages of the other two empires

    const SkillMap* GetSkillMap(EnumJob job) const { return FindIn(_skillMap, job); } // null for an unknown job
    SkillGroup GetSkillGroup(EnumJob job) const; // in the player's language; empty for an unknown job

    static const MetaData::SkillData* GetSkillData(int32_t skillIndex); // null for an unknown skill, without a log line
    static std::span<const MetaData::SkillGrade* const> GetSkillGradeData(int32_t skillIndex);
    static EnumSkillType GetSkillType(int32_t skillIndex);
    static std::string GetSkillIcon(int32_t skillIndex, int32_t skillGrade); // image address; may be empty
    static std::string GetSkillName(int32_t skillIndex, int32_t skillGrade);
    static std::string GetSkillDesc(int32_t skillIndex);
    static uint8_t GetSkillMaxLevel(int32_t skillIndex);
    static uint8_t GetSkillLevelLimit(int32_t skillIndex);
    // The skill that has to be learned first; null, because no skill requires another one.
    static const MetaData::SkillData* GetSkillRequirementData(int32_t) { return nullptr; }
    static bool CanLevelUpSkill(int32_t skillIndex, int32_t level);
    static bool CanUseSkill(int32_t skillIndex);

    // ---- names that skill tables use for enumerators (GameSkillWords.cpp)
    static const ValuesByName& SkillTypes();       // EnumSkillType; folder names, even "passive", mean active skills
    static const ValuesByName& SkillAttributes();  // EnumSkillAttribute
    static const ValuesByName& SkillNeedWeapons(); // EnumSkillNeedWeapon
    static const ValuesByName& SkillWeaponTypes(); // EnumWeaponSubTypes
    static const std::map<std::string_view, std::string_view>& PathNames(); // folder by the type's name

private:
    std::map<EnumJob, SkillMap> _skillMap;
    std::map<EnumJob, std::array<std::string_view, 3>> _skillGroupNames; // text keys
};
}
