#include "server/player/people/Friends.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void Friends::Start()
{
    On(&Friends::HandleRequest);
    OnCommand("messenger_auth", [this](const CommandWords& words) { AnswerInvitation(words); });
    SendList();
    NotifyFriends(MESSENGER_SUBHEADER_GC_LOGIN);
}

void Friends::SendList()
{
    PacketGCMessenger list{MESSENGER_SUBHEADER_GC_LIST};
    for (const std::string& name : _character->friends)
    {
        const bool isOnline = _world.FindByName(name).pid;
        list.List.push_back({isOnline ? MESSENGER_CONNECTED_STATE_ONLINE : MESSENGER_CONNECTED_STATE_OFFLINE, name});
    }
    Send(list);
}

void Friends::NotifyFriends(EnumPacketMessengerSubHeader event)
{
    for (GameConnection* player : _world.players)
        if (player->CurrentCharacter()->friends.contains(Name())) player->Send(PacketGCMessenger{event, {}, Name()});
}

void Friends::HandleRequest(const PacketCGMessenger& request)
{
    switch (request._subheader)
    {
    case MESSENGER_SUBHEADER_CG_REMOVE: _character->friends.erase(request._name); return;
    case MESSENGER_SUBHEADER_CG_ADD_BY_VID: return Invite(_world.FindByVid(request._vid));
    default: return Invite(_world.FindByName(request._name));
    }
}

// Companions become friends at once.
void Friends::Invite(const OnlineCharacter& other)
{
    if (!other.pid || other.pid == Id()) return Inform("SAY_NO_PLAYER");
    if (_character->friends.contains(other.name)) return Inform("SAY_IS_FRIEND", {other.name});
    if (!other.player) return Add(other.name);
    if (Invitations::Refuses(other, Invitations::Refusal::Friendship)) return Inform("SAY_NO_FRIEND", {other.name});
    other.player->CurrentCharacter()->invitations[{Invitation::Friendship, Id()}] = Id();
    other.player->SendCommand("messenger_auth " + Name());
    Inform("SAY_ASKED", {other.name});
}

void Friends::Add(const std::string& name)
{
    _character->friends.insert(name);
    SendList();
}

void Friends::AnswerInvitation(const CommandWords& words) // "messenger_auth y Arven"
{
    Character* other =
        _world.FindCharacter([&](const Character& character) { return character.info.Name == words.Last(); });
    if (!other || words.Count() != 3 || !_player.invitations.Take(Invitation::Friendship, other->info.Id)) return;
    if (words[1] != "y") return _player.invitations.Decline(other->info.Id, "SAY_NO_FRIEND");
    Add(other->info.Name);
    if (GameConnection* player = _world.FindByName(other->info.Name).player)
        player->friends.Add(Name());
    else
        other->friends.insert(Name()); // the other player has left since
}
}
