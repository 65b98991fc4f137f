#include "server/player/people/PartyMembership.h"
#include "core/PartyRoles.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"

namespace DevServer
{
namespace
{
constexpr EnumPointTypes Gained[] = {POINT_PARTY_ATT_GRADE, POINT_MAX_HP,    POINT_MAX_SP,
                                     POINT_PARTY_DEF_GRADE, POINT_ATT_SPEED, POINT_MAX_SP};
}

void PartyMembership::Open()
{
    On(&PartyMembership::Invite);
    On(&PartyMembership::AnswerInvitation);
    On(&PartyMembership::RemoveMember);
    On(&PartyMembership::SetRole);
    On(&PartyMembership::SetMode);
    OnCommand("party_request", [this](const CommandWords& words) { AskToJoin(NumberIn(words, 1)); });
    const Party* party = _world.PartyOf(Id()); // the client may still show a party from its last connection
    for (const uint32_t pid : party ? party->left : std::set{Id()})
        Send(PacketGCPartyRemove{pid});
    Update();
}

void PartyMembership::Invite(const PacketCGPartyInvite& request)
{
    const Person guest = _world.Find(&Person::vid, request._vid);
    if (!guest.pid || !MayAdd(guest)) return;
    if (!guest.player || guest.player->invitations.Take(Invitation::PartyRequest, Id())) return Add(guest);
    if (Invitations::Refuses(guest, Invitations::Refusal::Party)) return Inform("SAY_WONT_JOIN", {guest.name});
    guest.player->CurrentCharacter()->invitations[{Invitation::Party, _character->Vid()}] = Id();
    guest.player->Send(PacketGCPartyInvite{_character->Vid()});
    Inform("SAY_ASKED", {guest.name});
}

void PartyMembership::AnswerInvitation(const PacketCGPartyInviteAnswer& request)
{
    const uint32_t pid = _player.invitations.Take(Invitation::Party, request._vid);
    if (pid && !request._answer) return _player.invitations.Decline(pid, "SAY_WONT_JOIN");
    GameConnection* leader = pid ? _world.Find(&Person::pid, pid).player : nullptr;
    if (leader && leader->party.MayAdd(_player.Me())) return leader->party.Add(_player.Me());
    if (request._answer) Inform("SAY_CANT_JOIN"); // the party is full by now, or the player has joined another one
}

bool PartyMembership::MayAdd(const Person& guest)
{
    const Party* party = _world.PartyOf(Id());
    if (party && party->leader != Id())
        Inform("SAY_ONLY_LEADER");
    else if (_world.PartyOf(guest.pid))
        Inform("SAY_OTHERS_PARTY", {guest.name});
    else if (party && party->members.size() == Party::MostMembers)
        Inform("SAY_PARTY_FULL");
    else
        return true;
    return false;
}

void PartyMembership::Add(const Person& guest)
{
    Party* party = _world.PartyOf(Id());
    if (!party)
        party = &_world.parties.emplace_back(Party{.leader = Id(), .members = {{Id(), {Name(), PARTY_ROLE_LEADER}}}});
    party->members[guest.pid] = {guest.name};
    party->left.erase(guest.pid);
    for (const uint32_t pid : {Id(), guest.pid})
        _world.ShowGroups(pid);
    _world.TellParties();
}

// Asks the leader of another player's party for an invitation, which then needs no confirmation.
void PartyMembership::AskToJoin(uint32_t vid)
{
    const Party* party = _world.PartyOf(_world.Find(&Person::vid, vid).pid);
    const Person leader = party ? _world.Find(&Person::pid, party->leader) : Person();
    if (!leader.player || _world.PartyOf(Id()) || Invitations::Refuses(leader, Invitations::Refusal::PartyRequest))
        return Inform("SAY_CANT_JOIN");
    _character->invitations[{Invitation::PartyRequest, leader.pid}] = leader.pid;
    leader.player->Inform("SAY_WANTS_IN", {Name()});
    Inform("SAY_ASKED", {leader.name});
}

void PartyMembership::SetRole(const PacketCGPartySetState& request)
{
    Party* party = _world.PartyOf(Id());
    if (!party || party->leader != Id() || !party->members.contains(request._pid)) return Inform("SAY_ONLY_LEADER");
    EnumPartyRole& role = party->members[request._pid].role;
    if (request._pid == Id()) return Inform("SAY_LEADERS_ROLE");
    if (request._flag && !Party::MayGive(*_character, request._state)) return Inform("SAY_LEADERSHIP");
    if (request._flag)
        role = request._state;
    else if (role == request._state)
        role = PARTY_ROLE_NORMAL;
    _world.TellParties();
}

// Tells the client what has changed in its party. Members on other maps are shown without health and bonuses.
void PartyMembership::Update()
{
    const Party* party = _world.PartyOf(Id());
    ApplyBonuses(party ? _world.PartyGains(*party, Id()) : std::array<int16_t, 7>{});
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
    if (_mode != party->mode || _seats.empty()) Send(PacketGCPartyParameter{_mode = party->mode});
    const std::string map = _world.atlas.MapAt(_body->Destination());
    for (const auto& [pid, member] : party->members)
    {
        const auto [place, isNew] = _seats.try_emplace(pid);
        const Person person = _world.Find(&Person::pid, pid);
        const WorldEntity* body = person.pid ? _world.FindEntity(person.vid) : nullptr;
        Seat now{.role = member.role};
        if (body && _world.atlas.MapAt(body->Destination()) == map)
        {
            const int64_t most = std::max(Fights::MostHealthOf(*body), 1),
                          health = std::max(Fights::HealthOf(*body), 0);
            now = {person.vid, member.role, uint8_t(std::min<int64_t>((health * 100 + most - 1) / most, 100)),
                   _world.PartyGains(*party, pid)};
        }
        SendMember(pid, member.name, person.pid ? person.vid : 1000 + pid, isNew ? nullptr : &place->second, now);
        place->second = now;
    }
}

// Replaces the party's bonuses that are included in the player's points.
void PartyMembership::ApplyBonuses(const std::array<int16_t, 7>& gains)
{
    if (gains == _gains) return;
    for (size_t i = 0; i < std::size(Gained); ++i)
        if (const int32_t change = gains[i] - _gains[i]) SetPoint(Gained[i], Point(Gained[i]) + change);
    _gains = gains;
    _player.appearance.Update();
}

void PartyMembership::SendMember(uint32_t pid, const std::string& name, uint32_t vid, const Seat* old, const Seat& now)
{
    if (!old) Send(PacketGCPartyAdd{pid, name});
    if (!now.vid && (!old || old->vid))
        Send(PacketGCPartyUnlink{pid, vid}); // the client may have linked the member on an earlier map
    if (old && now == *old) return;
    if (now.vid && (!old || now.vid != old->vid)) Send(PacketGCPartyLink{pid, vid});
    Send(PacketGCPartyUpdate{pid, now.role, now.health, now.gains});
}

void PartyMembership::RemoveMember(const PacketCGPartyRemove& request)
{
    const Party* party = _world.PartyOf(Id());
    if (party && (request._pid == Id() || (party->leader == Id() && party->members.contains(request._pid))))
        _world.RemoveFromParty(request._pid);
    else
        Inform("SAY_ONLY_LEADER");
}

void PartyMembership::SetMode(const PacketCGPartyParameter& request)
{
    Party* party = _world.PartyOf(Id());
    if (!party || party->leader != Id()) return Inform("SAY_ONLY_LEADER");
    party->mode = request._type;
    _world.TellParties();
}

void PartyMembership::RemoveBonusesFrom(std::array<int32_t, POINT_MAX_NUM>& points) const
{
    for (size_t i = 0; i < std::size(Gained); ++i)
        points[Gained[i]] -= _gains[i];
}
}
