#include "model/GameSkill.h"

namespace GameMain
{
// Returns the members of an enumeration by name, without their common prefix.
template<NamedEnum T> static GameSkill::Words Members(std::string_view prefix)
{
    GameSkill::Words words;
    for (const EnumEntry& member : EnumEntries<T>())
        words.emplace(member.name.substr(prefix.size()), int32_t(member.value));
    return words;
}

const GameSkill::Words& GameSkill::SkillTypes()
{
    static const Words words{
        {"none", SKILL_TYPE_NONE},       {"active", SKILL_TYPE_ACTIVE},  {"support", SKILL_TYPE_SUPPORT},
        {"guild", SKILL_TYPE_GUILD},     {"horse", SKILL_TYPE_HORSE},    {"warrior", SKILL_TYPE_ACTIVE},
        {"assassin", SKILL_TYPE_ACTIVE}, {"sura", SKILL_TYPE_ACTIVE},    {"shaman", SKILL_TYPE_ACTIVE},
        {"passive", SKILL_TYPE_ACTIVE},  {"78skill", SKILL_TYPE_ACTIVE}, {"wolfman", SKILL_TYPE_ACTIVE}};
    return words;
}

const GameSkill::Words& GameSkill::SkillAttributes()
{
    static const Words words = Members<EnumSkillAttribute>("SKILL_ATTRIBUTE_");
    return words;
}

const GameSkill::Words& GameSkill::SkillNeedWeapons()
{
    static const Words words = Members<EnumSkillNeedWeapon>("SKILL_NEED_WEAPON_");
    return words;
}

const GameSkill::Words& GameSkill::SkillWeaponTypes()
{
    static const Words words{{"SWORD", WEAPON_SWORD},
                             {"DAGGER", WEAPON_DAGGER},
                             {"BOW", WEAPON_BOW},
                             {"TWO_HANDED", WEAPON_TWO_HANDED},
                             {"DOUBLE_SWORD", WEAPON_DAGGER},
                             {"BELL", WEAPON_BELL},
                             {"FAN", WEAPON_FAN},
                             {"ARROW", WEAPON_ARROW},
                             {"MOUNT_SPEAR", WEAPON_MOUNT_SPEAR},
                             {"CLAW", WEAPON_CLAW}};
    return words;
}

const std::map<std::string_view, std::string_view>& GameSkill::PathNames()
{
    static const std::map<std::string_view, std::string_view> names{
        {"WARRIOR", "warrior"},    {"ASSASSIN", "assassin"}, {"SURA", "sura"},       {"SHAMAN", "shaman"},
        {"PASSIVE", "passive"},    {"78SKILL", "78skill"},   {"WOLFMAN", "wolfman"}, {"SUPPORT", "common/support"},
        {"GUILD", "common/guild"}, {"HORSE", "common/horse"}};
    return names;
}
}
