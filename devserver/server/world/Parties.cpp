#include "server/world/Parties.h"
#include "core/PartyRoles.h"
#include "server/connections/GameConnection.h"
#include "server/world/Leveling.h"

namespace DevServer
{
// Returns the leader's skill as roles require it: 20 for each complete grade, and the level within the grade. Skill
// level 20 is the first one of grade 1, so it counts as 21. The client counts in the same way when it offers roles.
static int32_t LeadershipForRoles(const Character& character)
{
    constexpr int32_t LevelsBeforeGrade[] = {0, 19, 29, 39};
    const int32_t level = character.skills[SkillIndex_Tongsol].Level, grade = SkillGradeOf(uint8_t(level));
    return level - LevelsBeforeGrade[grade] + 20 * grade;
}

bool Party::CanAssignRole(const Character& leader, EnumPartyRole role)
{
    return role > PARTY_ROLE_LEADER && role < PARTY_ROLE_MAX_NUM &&
           LeadershipForRoles(leader) >= PartyRoles[role].Leadership;
}

Party* Parties::Of(uint32_t pid)
{
    const auto found = std::ranges::find_if(all, [&](const Party& party) { return party.members.contains(pid); });
    return found == all.end() ? nullptr : &*found;
}

bool Parties::AreTogether(const World& world, const WorldEntity& a, const WorldEntity& b) const
{
    const uint32_t first = world.FindByVid(a.Vid()).pid, second = world.FindByVid(b.Vid()).pid;
    return std::ranges::any_of(
        all, [&](const Party& party) { return party.members.contains(first) && party.members.contains(second); });
}

// A party ends without its leader, or with one member left.
void Parties::Remove(World& world, uint32_t pid)
{
    Party* party = Of(pid);
    if (!party) return;
    const auto members = party->members; // including the one who leaves
    party->members.erase(pid);
    party->formerMembers.insert(pid);
    const bool isOver = party->leader == pid || party->members.size() < 2;
    if (isOver) all.erase(all.begin() + (party - all.data()));
    for (const auto& [member, info] : members)
        if (isOver || member == pid) world.SendVisibleState(member);
    SendChanges(world);
}

void Parties::SendChanges(const World& world)
{
    for (GameConnection* player : world.players)
        player->party.Update();
}

static PartyBonus BonusOfRole(EnumPartyRole role)
{
    switch (role)
    {
    case PARTY_ROLE_TANKER: return PartyBonus_Health;
    case PARTY_ROLE_BUFFER: return PartyBonus_Spirit;
    case PARTY_ROLE_SKILL_MASTER: return PartyBonus_MoreSpirit;
    case PARTY_ROLE_BERSERKER: return PartyBonus_AttackSpeed;
    case PARTY_ROLE_DEFENDER: return PartyBonus_Defence;
    default: return PartyBonus_Attack;
    }
}

PartyBonuses Parties::BonusesOf(const World& world, const Party& party, uint32_t pid)
{
    constexpr int16_t ExperiencePerMember = 5; // percent, for each other member in the game
    PartyBonuses bonuses{};
    const OnlineCharacter leader = world.FindByPid(party.leader);
    const EnumPartyRole role = party.members.at(pid).role;
    if (leader.player && role > PARTY_ROLE_LEADER)
    {
        // Not LeadershipForRoles(): the bonus grows with the plain level.
        const uint8_t skillLevel = leader.player->CurrentCharacter()->skills[SkillIndex_Tongsol].Level;
        bonuses[BonusOfRole(role)] = int16_t(PartyRoles[role].GetBonus(skillLevel));
    }
    for (const auto& [other, member] : party.members)
        if (other != pid && world.FindByPid(other).pid)
            bonuses[PartyBonus_Experience] = int16_t(bonuses[PartyBonus_Experience] + ExperiencePerMember);
    return bonuses;
}
}
