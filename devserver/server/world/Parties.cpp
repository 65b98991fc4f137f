#include "core/PartyRoles.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"

// Party members: what their clients show of each other, and their bonuses.
namespace DevServer
{
namespace
{
// Returns the leadership level, which counts on through all grades of the skill.
int32_t LeadershipOf(const Character& character)
{
    constexpr int32_t FirstOfGrade[] = {0, 19, 29, 39};
    const int32_t level = character.skills[SkillIndex_Tongsol].Level, grade = GradeOf(uint8_t(level));
    return level - FirstOfGrade[grade] + 20 * grade;
}

// By role: the place in the client's list of bonuses.
constexpr size_t AffectOf[PARTY_ROLE_MAX_NUM] = {0, 0, 0, 1, 2, 5, 4, 3};
}

bool Party::MayGive(const Character& leader, EnumPartyRole role)
{
    return role > PARTY_ROLE_LEADER && role < PARTY_ROLE_MAX_NUM && LeadershipOf(leader) >= PartyRoles[role].Leadership;
}

std::array<int16_t, 7> World::PartyGains(const Party& party, uint32_t pid) const
{
    std::array<int16_t, 7> gains{};
    const Person leader = Find(&Person::pid, party.leader);
    const EnumPartyRole role = party.members.at(pid).role;
    if (leader.player && role > PARTY_ROLE_LEADER)
        gains[AffectOf[role]] =
            int16_t(PartyRoles[role].GetBonus(leader.player->CurrentCharacter()->skills[SkillIndex_Tongsol].Level));
    constexpr int16_t ForEach = 5; // percent of experience for each other member in the game
    for (const auto& [other, member] : party.members)
        if (other != pid && Find(&Person::pid, other).pid)
            gains[PartyExperience] = int16_t(gains[PartyExperience] + ForEach);
    return gains;
}
}
