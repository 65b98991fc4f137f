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
    void HandleRequest(const PacketCGGuild& request);
    void HandleCommand(const CommandWords& words); // "/guild": leaves, hands over or ends the guild
    void SendGuild();
    void SendToGuild(const PacketGCGuild& packet);
    bool HasRight(Guild& guild, uint8_t authority); // the master has all; if not, the player is told so
    bool IsMaster(const Guild& guild) const { return guild.Info.MasterPID == Id(); }

    // ---- members
    void Invite(Guild& guild, uint32_t vid);
    void AnswerInvitation(const PacketCGGuild& request);
    void RemoveMember(Guild& guild, uint32_t pid); // or leaves the guild
    void ChangeGradeOf(Guild& guild, uint32_t pid, uint8_t grade);
    void HandOver(Guild& guild, const std::string& name);
    void OfferExperience(Guild& guild, uint32_t experience);

    // ---- grades and board
    void RenameGrade(Guild& guild, uint8_t grade, const std::string& name);
    void ChangeGradeRights(Guild& guild, uint8_t grade, uint8_t rights);
    void PostComment(Guild& guild, const std::string& text);
    void DeleteComment(Guild& guild, uint32_t id);

    // ---- beginning and end
    void TalkToScribe();
    void RequestName(); // for a new guild, if the player can pay
    void CreateGuild(const PacketCGGuildAnswerMake& request);
    bool TakeFreeLand(const Guild& guild); // on this map; false if there is none
    void Disband(Guild& guild);

    // ---- wars
    void DeclareWar(const CommandWords& words);
    void RefuseWar(const CommandWords& words);
};
}
