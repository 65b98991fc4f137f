#include "server/player/people/PartyMembership.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
namespace
{
// The points that the bonuses raise, by PartyBonus. Two roles raise the spirit points. Experience isn't a point.
constexpr EnumPointTypes BonusPoints[] = {POINT_PARTY_ATT_GRADE, POINT_MAX_HP,    POINT_MAX_SP,
                                          POINT_PARTY_DEF_GRADE, POINT_ATT_SPEED, POINT_MAX_SP};
static_assert(std::size(BonusPoints) == PartyBonus_Experience);
}

void PartyMembership::Start()
{
    On(&PartyMembership::Invite);
    On(&PartyMembership::AnswerInvitation);
    On(&PartyMembership::RemoveMember);
    On(&PartyMembership::SetRole);
    On(&PartyMembership::SetMode);
    OnCommand("party_request", [this](const CommandWords& words) { RequestToJoin(NumberAt(words, 1)); });
    const Party* party = _world.parties.Of(Id()); // the client may still show a party from its last connection
    for (const uint32_t pid : party ? party->formerMembers : std::set{Id()})
        Send(PacketGCPartyRemove{pid});
    Update();
}

void PartyMembership::Invite(const PacketCGPartyInvite& request)
{
    const OnlineCharacter guest = _world.FindByVid(request._vid);
    if (!guest.pid || !MayAdd(guest)) return;
    // Companions join at once, and so does a player who has asked for it.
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
    GameConnection* leader = pid ? _world.FindByPid(pid).player : nullptr;
    if (leader && leader->party.MayAdd(_player.AsOnlineCharacter()))
        return leader->party.Add(_player.AsOnlineCharacter());
    if (request._answer) Inform("SAY_CANT_JOIN"); // the party is full by now, or the player has joined another one
}

bool PartyMembership::MayAdd(const OnlineCharacter& guest)
{
    const Party* party = _world.parties.Of(Id());
    if (party && party->leader != Id())
        Inform("SAY_ONLY_LEADER");
    else if (_world.parties.Of(guest.pid))
        Inform("SAY_OTHERS_PARTY", {guest.name});
    else if (party && party->members.size() == Party::MaxMembers)
        Inform("SAY_PARTY_FULL");
    else
        return true;
    return false;
}

void PartyMembership::Add(const OnlineCharacter& guest)
{
    Party* party = _world.parties.Of(Id());
    if (!party)
        party =
            &_world.parties.all.emplace_back(Party{.leader = Id(), .members = {{Id(), {Name(), PARTY_ROLE_LEADER}}}});
    party->members[guest.pid] = {guest.name};
    party->formerMembers.erase(guest.pid);
    for (const uint32_t pid : {Id(), guest.pid})
        _world.SendVisibleState(pid);
    _world.parties.SendChanges(_world);
}

// Requests an invitation from the leader of another player's party. That invitation needs no confirmation.
void PartyMembership::RequestToJoin(uint32_t vid)
{
    const Party* party = _world.parties.Of(_world.FindByVid(vid).pid);
    const OnlineCharacter leader = party ? _world.FindByPid(party->leader) : OnlineCharacter();
    if (!leader.player || _world.parties.Of(Id()) || Invitations::Refuses(leader, Invitations::Refusal::PartyRequest))
        return Inform("SAY_CANT_JOIN");
    _character->invitations[{Invitation::PartyRequest, leader.pid}] = leader.pid;
    leader.player->Inform("SAY_WANTS_IN", {Name()});
    Inform("SAY_ASKED", {leader.name});
}

void PartyMembership::SetRole(const PacketCGPartySetState& request)
{
    Party* party = _world.parties.Of(Id());
    if (!party || party->leader != Id() || !party->members.contains(request._pid)) return Inform("SAY_ONLY_LEADER");
    EnumPartyRole& role = party->members[request._pid].role;
    if (request._pid == Id()) return Inform("SAY_LEADERS_ROLE");
    if (request._flag && !Party::CanAssignRole(*_character, request._state)) return Inform("SAY_LEADERSHIP");
    if (request._flag)
        role = request._state;
    else if (role == request._state)
        role = PARTY_ROLE_NORMAL;
    _world.parties.SendChanges(_world);
}

// Sends what has changed in the party.
void PartyMembership::Update()
{
    const Party* party = _world.parties.Of(Id());
    ApplyBonuses(party ? Parties::BonusesOf(_world, *party, Id()) : PartyBonuses{});
    for (const auto& [point, maxPoint] : {std::pair{POINT_HP, POINT_MAX_HP}, {POINT_SP, POINT_MAX_SP}})
        if (Point(point) > Point(maxPoint)) SetPoint(point, Point(maxPoint));
    if (!party)
    {
        const bool hadParty = !std::exchange(_sentMembers, {}).empty();
        if (hadParty) Send(PacketGCPartyRemove{Id()}); // then the client forgets all members
        return;
    }
    SendRemovedMembers(*party);
    if (_mode != party->mode || _sentMembers.empty())
    {
        _mode = party->mode;
        Send(PacketGCPartyParameter{_mode});
    }
    for (const auto& [pid, member] : party->members)
        SendMember(*party, pid, member);
}

void PartyMembership::SendRemovedMembers(const Party& party)
{
    std::erase_if(_sentMembers, [&](const auto& entry) {
        const uint32_t pid = entry.first;
        if (party.members.contains(pid)) return false;
        Send(PacketGCPartyRemove{pid});
        return true;
    });
}

// Members on other maps are shown without health and bonuses.
PartyMembership::MemberState PartyMembership::StateOf(const Party& party, uint32_t pid) const
{
    MemberState state{.role = party.members.at(pid).role};
    const OnlineCharacter member = _world.FindByPid(pid);
    const WorldEntity* body = member.pid ? _world.FindEntity(member.vid) : nullptr;
    if (!body || _world.atlas.MapAt(body->Destination()) != _world.atlas.MapAt(_body->Destination())) return state;
    const int64_t maxHealth = std::max(Fights::MaxHealthOf(*body), 1), health = std::max(Fights::HealthOf(*body), 0);
    const int64_t percent = (health * 100 + maxHealth - 1) / maxHealth; // rounded up
    state.vid = member.vid;
    state.healthPercent = uint8_t(std::min<int64_t>(percent, 100));
    state.bonuses = Parties::BonusesOf(_world, party, pid);
    return state;
}

// Clients link a member to its body while both are on the same map.
void PartyMembership::SendMember(const Party& party, uint32_t pid, const Party::Member& member)
{
    const MemberState state = StateOf(party, pid);
    const auto known = _sentMembers.find(pid);
    const std::optional<MemberState> old = known == _sentMembers.end() ? std::nullopt : std::optional(known->second);
    _sentMembers[pid] = state;

    if (!old) Send(PacketGCPartyAdd{pid, member.name});
    if (!state.vid && (!old || old->vid)) // the client may have linked the member on an earlier map
    {
        const OnlineCharacter online = _world.FindByPid(pid);
        Send(PacketGCPartyUnlink{pid, online.pid ? online.vid : Character::FirstVid + pid});
    }
    if (old && state == *old) return;
    if (state.vid && (!old || state.vid != old->vid)) Send(PacketGCPartyLink{pid, state.vid});
    Send(PacketGCPartyUpdate{pid, state.role, state.healthPercent, state.bonuses});
}

// Replaces the party's bonuses that are included in the player's points.
void PartyMembership::ApplyBonuses(const PartyBonuses& bonuses)
{
    if (bonuses == _bonuses) return;
    for (size_t i = 0; i < std::size(BonusPoints); ++i)
        if (const int32_t change = bonuses[i] - _bonuses[i]) SetPoint(BonusPoints[i], Point(BonusPoints[i]) + change);
    _bonuses = bonuses;
    _player.appearance.Update();
}

void PartyMembership::RemoveMember(const PacketCGPartyRemove& request)
{
    const Party* party = _world.parties.Of(Id());
    if (party && (request._pid == Id() || (party->leader == Id() && party->members.contains(request._pid))))
        _world.parties.Remove(_world, request._pid);
    else
        Inform("SAY_ONLY_LEADER");
}

void PartyMembership::SetMode(const PacketCGPartyParameter& request)
{
    Party* party = _world.parties.Of(Id());
    if (!party || party->leader != Id()) return Inform("SAY_ONLY_LEADER");
    party->mode = request._type;
    _world.parties.SendChanges(_world);
}

void PartyMembership::RemoveBonusesFrom(std::array<int32_t, POINT_MAX_NUM>& points) const
{
    for (size_t i = 0; i < std::size(BonusPoints); ++i)
        points[BonusPoints[i]] -= _bonuses[i];
}
}
