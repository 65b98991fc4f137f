#include "model/GameSkill.h"

namespace GameMain
{
// Returns the enumerators by name, without their common prefix.
template<NamedEnum T> static GameSkill::ValuesByName GetEnumerators(std::string_view prefix)
{
    GameSkill::ValuesByName values;
    for (const EnumEntry& enumerator : EnumEntries<T>())
        values.emplace(enumerator.name.substr(prefix.size()), int32_t(enumerator.value));
    return values;
}

// The names after "horse" are folders of skill tables. All of them, even "passive", mean active skills.
const GameSkill::ValuesByName& GameSkill::SkillTypes()
{
    static const ValuesByName values{
        {"none", SKILL_TYPE_NONE},       {"active", SKILL_TYPE_ACTIVE},  {"support", SKILL_TYPE_SUPPORT},
        {"guild", SKILL_TYPE_GUILD},     {"horse", SKILL_TYPE_HORSE},    {"warrior", SKILL_TYPE_ACTIVE},
        {"assassin", SKILL_TYPE_ACTIVE}, {"sura", SKILL_TYPE_ACTIVE},    {"shaman", SKILL_TYPE_ACTIVE},
        {"passive", SKILL_TYPE_ACTIVE},  {"78skill", SKILL_TYPE_ACTIVE}, {"wolfman", SKILL_TYPE_ACTIVE}};
    return values;
}

const GameSkill::ValuesByName& GameSkill::SkillAttributes()
{
    static const ValuesByName values = GetEnumerators<EnumSkillAttribute>("SKILL_ATTRIBUTE_");
    return values;
}

const GameSkill::ValuesByName& GameSkill::SkillNeedWeapons()
{
    static const ValuesByName values = GetEnumerators<EnumSkillNeedWeapon>("SKILL_NEED_WEAPON_");
    return values;
}

const GameSkill::ValuesByName& GameSkill::SkillWeaponTypes()
{
    static const ValuesByName values{{"SWORD", WEAPON_SWORD},
                                     {"DAGGER", WEAPON_DAGGER},
                                     {"BOW", WEAPON_BOW},
                                     {"TWO_HANDED", WEAPON_TWO_HANDED},
                                     {"DOUBLE_SWORD", WEAPON_DAGGER}, // no type of its own
                                     {"BELL", WEAPON_BELL},
                                     {"FAN", WEAPON_FAN},
                                     {"ARROW", WEAPON_ARROW},
                                     {"MOUNT_SPEAR", WEAPON_MOUNT_SPEAR},
                                     {"CLAW", WEAPON_CLAW}};
    return values;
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
