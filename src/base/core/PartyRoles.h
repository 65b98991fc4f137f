#pragma once
#include "core/Constants.h"
#include "runtime/Numbers.h"

namespace VuriZaz
{
// A role that the leader of a party assigns to a member, who gets a bonus. The leader's skill Leadership raises it.
struct PartyRole
{
    // The level of the skill that the leader needs. It counts 20 for each complete grade, although grades have only 10
    // or 19 levels. GetBonus() counts the real ones.
    int32_t Leadership = INT32_MAX;
    int32_t BaseBonus = 0;
    int32_t SkillBonus = 0; // added at a skill power of 100 percent; at other powers, a part or more

    int32_t GetBonus(size_t skillLevel) const // levels are counted through all grades of the skill
    {
        const size_t level = std::min(skillLevel, std::size(Skill_Power_By_Level) - 1);
        const float power = float(Skill_Power_By_Level[level]) * 0.01f;
        const float bonus = float(SkillBonus) * power + float(BaseBonus);
        // Server and client agree on this number: half a point less, rounded to tenths, without decimals.
        const double tenths = RoundEven((double(bonus) - 0.5) * 10);
        return int32_t(tenths / 10);
    }
};

// Indexed by EnumPartyRole.
inline constexpr PartyRole PartyRoles[PARTY_ROLE_MAX_NUM] = {
    {}, // normal members and the leader get no bonus
    {},
    {.Leadership = 10, .BaseBonus = 10, .SkillBonus = 60},   // attacker: attack
    {.Leadership = 20, .BaseBonus = 50, .SkillBonus = 1450}, // tanker: highest health
    {.Leadership = 25, .BaseBonus = 5, .SkillBonus = 45},    // buffer: highest mana
    {.Leadership = 35, .BaseBonus = 25, .SkillBonus = 600},  // skill master: highest mana
    {.Leadership = 15, .BaseBonus = 1, .SkillBonus = 5},     // berserker: attack speed
    {.Leadership = 40, .BaseBonus = 5, .SkillBonus = 30},    // defender: defence
};
}
