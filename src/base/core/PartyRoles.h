#pragma once
#include "core/Constants.h"
#include "runtime/Numbers.h"

namespace VuriZaz
{
// The leadership that a leader needs to assign a role, and the bonus for its member: `Least`, plus `More` times the
// power of the leader's skill.
struct PartyRole
{
    int32_t Leadership = INT32_MAX, Least = 0, More = 0;

    int32_t GainAt(size_t level) const // of the leadership skill, counted through all its grades
    {
        const float power = float(Skill_Power_By_Level[std::min(level, std::size(Skill_Power_By_Level) - 1)]) * 0.01f,
                    gain = float(More) * power + float(Least);
        return int32_t(RoundEven((double(gain) - 0.5) * 10) / 10);
    }
};
inline constexpr PartyRole PartyRoles[PARTY_ROLE_MAX_NUM] = {
    {}, {}, {10, 10, 60}, {20, 50, 1450}, {25, 5, 45}, {35, 25, 600}, {15, 1, 5}, {40, 5, 30}};
}
