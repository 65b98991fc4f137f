#pragma once
#include "net/packets/CGTradeAndCommunity.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The list of friends.
class Friends final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void NotifyFriends(EnumPacketMessengerSubHeader event); // of a login or logout of this player

private:
    void HandleRequest(const PacketCGMessenger& request);
    void Invite(const OnlineCharacter& other);
    void AnswerInvitation(const CommandWords& words);
    void SendList();
    void Add(const std::string& name);
};
}
