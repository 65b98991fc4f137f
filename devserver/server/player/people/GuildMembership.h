#pragma once
#include "net/packets/CGTradeAndCommunity.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The player's guild: members, ranks, board, leadership and wars.
class GuildMembership final : public Feature
{
public:
    using Feature::Feature;
    void Start();

private:
    void Answer(const PacketCGGuild& request);
    void RunCommand(const CommandWords& words); // leaves, hands over or ends the guild
    void DeclareWar(const CommandWords& words);
    void RefuseWar(const CommandWords& words);
    void SendGuild();
    bool HasRight(Guild& guild, uint8_t authority); // the master may do everything
    void Invite(Guild& guild, uint32_t vid);
    void AnswerInvitation(const PacketCGGuild& request);
    void OfferExperience(Guild& guild, uint32_t experience);
    void AskForName(); // if the player can pay for a guild
    void Found(const PacketCGGuildAnswerMake& request);
    bool Settle(const Guild& guild); // false if no land is free
    void TalkToScribe();
    void HandOver(Guild& guild, const std::string& name);
};
}
