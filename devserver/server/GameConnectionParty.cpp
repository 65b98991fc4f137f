#include "server/GameConnection.h"

// Friends and the party.
namespace DevServer
{
void GameConnection::OpenParty()
{
    On(&GameConnection::InviteToParty);
    On(&GameConnection::AnswerParty);
    On<PacketCGPartyRemove>([this](const PacketCGPartyRemove& request) {
        const Party* party = _world.PartyOf(Id());
        if (party && (request._pid == Id() || (party->leader == Id() && party->members.contains(request._pid))))
            _world.RemoveFromParty(request._pid);
        else
            Inform("SAY_ONLY_LEADER");
    });
    On(&GameConnection::SetPartyRole);
    On<PacketCGPartyParameter>([this](const PacketCGPartyParameter& request) {
        Party* party = _world.PartyOf(Id());
        if (!party || party->leader != Id()) return Inform("SAY_ONLY_LEADER");
        party->mode = request._type;
        _world.TellParties();
    });
    const Party* party = _world.PartyOf(Id()); // the client may still show a party from its last connection
    for (const uint32_t pid : party ? party->left : std::set{Id()})
        Send(PacketGCPartyRemove{pid});
    LookAtParty();
    On(&GameConnection::ChangeFriends);
    SendFriends();
    TellFriends(MESSENGER_SUBHEADER_GC_LOGIN);
}

uint32_t GameConnection::TakeInvitation(Invitation to, uint32_t who)
{
    const auto invitation = _character->invitations.extract({to, who});
    return invitation ? invitation.mapped() : 0;
}

void GameConnection::Decline(uint32_t pid, std::string_view how)
{
    if (GameConnection* player = _world.Find(&Person::pid, pid).player) return player->Inform(how, {Name()});
    Character* away = _world.FindCharacter([pid](const Character& one) { return one.info.Id == pid; });
    if (away) away->missed.push_back(Token(how, {Name()}));
}

void GameConnection::InviteToParty(const PacketCGPartyInvite& request)
{
    const Person guest = _world.Find(&Person::vid, request._vid);
    if (!guest.pid || !MayAddToParty(guest)) return;
    if (!guest.player || guest.player->TakeInvitation(Invitation::PartyRequest, Id())) return AddToParty(guest);
    if (Refuses(guest, Refusal::Party)) return Inform("SAY_WONT_JOIN", {guest.name});
    guest.player->Playing()->invitations[{Invitation::Party, _character->Vid()}] = Id();
    guest.player->Send(PacketGCPartyInvite{_character->Vid()});
    Inform("SAY_ASKED", {guest.name});
}

void GameConnection::AnswerParty(const PacketCGPartyInviteAnswer& request)
{
    const uint32_t pid = TakeInvitation(Invitation::Party, request._vid);
    if (pid && !request._answer) return Decline(pid, "SAY_WONT_JOIN");
    GameConnection* leader = pid ? _world.Find(&Person::pid, pid).player : nullptr;
    if (leader && leader->MayAddToParty(Me())) return leader->AddToParty(Me());
    if (request._answer) Inform("SAY_CANT_JOIN"); // the party is full by now, or the player has joined another one
}

bool GameConnection::MayAddToParty(const Person& guest)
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

void GameConnection::AddToParty(const Person& guest)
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
void GameConnection::AskForParty(uint32_t vid)
{
    const Party* party = _world.PartyOf(_world.Find(&Person::vid, vid).pid);
    const Person leader = party ? _world.Find(&Person::pid, party->leader) : Person();
    if (!leader.player || _world.PartyOf(Id()) || Refuses(leader, Refusal::PartyRequest))
        return Inform("SAY_CANT_JOIN");
    _character->invitations[{Invitation::PartyRequest, leader.pid}] = leader.pid;
    leader.player->Inform("SAY_WANTS_IN", {Name()});
    Inform("SAY_ASKED", {leader.name});
}

void GameConnection::SetPartyRole(const PacketCGPartySetState& request)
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

// ---- friends

void GameConnection::SendFriends()
{
    PacketGCMessenger list{MESSENGER_SUBHEADER_GC_LIST};
    for (const std::string& name : _character->friends)
        list.List.push_back({_world.Find(&Person::name, name).pid ? MESSENGER_CONNECTED_STATE_ONLINE
                                                                  : MESSENGER_CONNECTED_STATE_OFFLINE,
                             name});
    Send(list);
}

void GameConnection::TellFriends(EnumPacketMessengerSubHeader what)
{
    for (GameConnection* player : _world.players)
        if (player->Playing()->friends.contains(Name())) player->Send(PacketGCMessenger{what, {}, Name()});
}

void GameConnection::ChangeFriends(const PacketCGMessenger& request)
{
    if (request._subheader == MESSENGER_SUBHEADER_CG_REMOVE) return void(_character->friends.erase(request._name));
    const bool isByVid = request._subheader == MESSENGER_SUBHEADER_CG_ADD_BY_VID;
    const Person other = isByVid ? _world.Find(&Person::vid, request._vid) : _world.Find(&Person::name, request._name);
    if (!other.pid || other.pid == Id()) return Inform("SAY_NO_PLAYER");
    if (_character->friends.contains(other.name)) return Inform("SAY_IS_FRIEND", {other.name});
    if (!other.player) return BeFriends(other.name);
    if (Refuses(other, Refusal::Friendship)) return Inform("SAY_NO_FRIEND", {other.name});
    other.player->Playing()->invitations[{Invitation::Friendship, Id()}] = Id();
    other.player->Command("messenger_auth " + Name());
    Inform("SAY_ASKED", {other.name});
}

void GameConnection::BeFriends(const std::string& name)
{
    _character->friends.insert(name);
    SendFriends();
}

void GameConnection::AnswerFriend(const CommandWords& words) // "messenger_auth y Arven"
{
    Character* other = _world.FindCharacter([&](const Character& one) { return one.info.Name == words.Last(); });
    if (!other || words.Count() != 3 || !TakeInvitation(Invitation::Friendship, other->info.Id)) return;
    if (words[1] != "y") return Decline(other->info.Id, "SAY_NO_FRIEND");
    BeFriends(other->info.Name);
    if (GameConnection* player = _world.FindPlayer(other->info.Name))
        player->BeFriends(Name());
    else
        other->friends.insert(Name()); // the other player has left since
}
}
