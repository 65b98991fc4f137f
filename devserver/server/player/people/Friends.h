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
    void NotifyFriends(EnumPacketMessengerSubHeader what); // all who have this player as a friend

private:
    void Answer(const PacketCGMessenger& request);
    void AnswerInvitation(const CommandWords& words);
    void SendList();
    void Add(const std::string& name);
};
}
