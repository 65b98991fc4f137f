#include "core/PartyRoles.h"
#include "server/Fights.h"
#include "server/GameConnection.h"
#include "server/Leveling.h"

// What the members of a party know of each other, and the bonuses that they get.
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
constexpr EnumPointTypes Gained[] = {POINT_PARTY_ATT_GRADE, POINT_MAX_HP,    POINT_MAX_SP,
                                     POINT_PARTY_DEF_GRADE, POINT_ATT_SPEED, POINT_MAX_SP};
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
            int16_t(PartyRoles[role].GetBonus(leader.player->Playing()->skills[SkillIndex_Tongsol].Level));
    constexpr int16_t ForEach = 5; // percent of experience for each other member in the game
    for (const auto& [other, member] : party.members)
        if (other != pid && Find(&Person::pid, other).pid)
            gains[PartyExperience] = int16_t(gains[PartyExperience] + ForEach);
    return gains;
}

// Replaces the party's bonuses that are included in the player's points.
void GameConnection::ApplyPartyBonuses(const std::array<int16_t, 7>& gains)
{
    if (gains == _gains) return;
    for (size_t i = 0; i < std::size(Gained); ++i)
        if (const int32_t change = gains[i] - _gains[i]) SetPoint(Gained[i], Point(Gained[i]) + change);
    _gains = gains;
    ShowLooks();
}

std::array<int32_t, POINT_MAX_NUM> GameConnection::OwnPoints() const
{
    auto own = _character->points;
    for (size_t i = 0; i < std::size(Gained); ++i)
        own[Gained[i]] -= _gains[i];
    for (size_t i = 0; i < own.size(); ++i)
        own[i] -= _upgrades[i];
    if (!_body) return own;
    for (const StatusEffect& one : _body->effects)
        if (one.point != POINT_NONE) own[one.point] -= one.value;
    return own;
}

// Tells the client what has changed in its party. Members on other maps are shown without health and bonuses.
void GameConnection::LookAtParty()
{
    const Party* party = _world.PartyOf(Id());
    ApplyPartyBonuses(party ? _world.PartyGains(*party, Id()) : std::array<int16_t, 7>{});
    for (const auto& [now, most] : {std::pair{POINT_HP, POINT_MAX_HP}, {POINT_SP, POINT_MAX_SP}})
        if (Point(now) > Point(most)) SetPoint(now, Point(most));
    if (!party)
    {
        if (!std::exchange(_seats, {}).empty()) Send(PacketGCPartyRemove{Id()}); // then the client forgets them all
        return;
    }
    std::erase_if(_seats, [&](const auto& seat) {
        if (!party->members.contains(seat.first)) Send(PacketGCPartyRemove{seat.first});
        return !party->members.contains(seat.first);
    });
    if (_partyMode != party->mode || _seats.empty()) Send(PacketGCPartyParameter{_partyMode = party->mode});
    const std::string map = _world.atlas.MapAt(_body->Goal());
    for (const auto& [pid, member] : party->members)
    {
        const auto [place, isNew] = _seats.try_emplace(pid);
        const Person person = _world.Find(&Person::pid, pid);
        const WorldEntity* body = person.pid ? _world.FindEntity(person.vid) : nullptr;
        Seat now{.role = member.role};
        if (body && _world.atlas.MapAt(body->Goal()) == map)
        {
            const int64_t most = std::max(Fights::MostHealthOf(*body), 1),
                          health = std::max(Fights::HealthOf(*body), 0);
            now = {person.vid, member.role, uint8_t(std::min<int64_t>((health * 100 + most - 1) / most, 100)),
                   _world.PartyGains(*party, pid)};
        }
        TellSeat(pid, member.name, person.pid ? person.vid : 1000 + pid, isNew ? nullptr : &place->second, now);
        place->second = now;
    }
}

void GameConnection::TellSeat(uint32_t pid, const std::string& name, uint32_t vid, const Seat* old, const Seat& now)
{
    if (!old) Send(PacketGCPartyAdd{pid, name});
    if (!now.vid && (!old || old->vid))
        Send(PacketGCPartyUnlink{pid, vid}); // the client may have linked the member on an earlier map
    if (old && now == *old) return;
    if (now.vid && (!old || now.vid != old->vid)) Send(PacketGCPartyLink{pid, vid});
    Send(PacketGCPartyUpdate{pid, now.role, now.health, now.gains});
}
}
