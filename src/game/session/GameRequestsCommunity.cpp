#include "model/GamePlayer.h"
#include "model/events/TargetEvents.h"
#include "net/packets/CGTradeAndCommunity.h"
#include "session/GameRequests.h"

namespace GameMain
{
bool GameRequests::SendPartyInvitePacket(uint32_t vid)
{
    return SendOrLog(PacketCGPartyInvite{vid}, "GameNetworkStream.SendPartyInvitePacket - ERROR");
}

bool GameRequests::SendPartyInviteAnswerPacket(uint32_t vid, bool answer)
{
    return SendOrLog(PacketCGPartyInviteAnswer{vid, answer}, "GameNetworkStream.SendPartyInviteAnswerPacket - ERROR");
}

bool GameRequests::SendPartyRemovePacket(uint32_t pid)
{
    return SendOrLog(PacketCGPartyRemove{pid}, "GameNetworkStream.SendPartyRemovePacket - ERROR");
}

bool GameRequests::SendPartyRemovePacketVID(uint32_t vid)
{
    if (!vid) return false; // 0 = the VID of every member who is out of view
    const std::optional<uint32_t> pid = GamePlayer::Instance().PartyMemberVIDToPID(vid);
    return pid && SendPartyRemovePacket(*pid);
}

bool GameRequests::SendPartyExitPacket()
{
    return SendPartyRemovePacketVID(GamePlayer::Instance().GetMainCharacterIndex());
}

bool GameRequests::SendPartyParameterPacket(EnumPartyExpDistributionType type)
{
    return SendOrLog(PacketCGPartyParameter{type}, "GameNetworkStream.SendPartyParameterPacket - ERROR");
}

bool GameRequests::SendPartySetStatePacket(uint32_t pid, EnumPartyRole state, bool flag)
{
    return SendOrLog(PacketCGPartySetState{pid, state, flag}, "GameNetworkStream.SendPartySetStatePacket - ERROR");
}

// Guild

bool GameRequests::SendGuildAddMemberPacket(uint32_t vid)
{
    return SendOrLog(PacketCGGuild::AddMember(vid), "GameNetworkStream.SendGuildAddMemberPacket - ERROR");
}

bool GameRequests::SendGuildRemoveMemberPacket(uint32_t pid)
{
    return SendOrLog(PacketCGGuild::RemoveMember(pid), "GameNetworkStream.SendGuildRemoveMemberPacket - ERROR");
}

bool GameRequests::SendGuildChangeGradeNamePacket(uint8_t grade, const std::string& text)
{
    return SendNamed(text, PacketCGGuild::ChangeGrade(grade, text),
                     "GameNetworkStream.SendGuildChangeGradeNamePacket - ERROR");
}

bool GameRequests::SendGuildChangeGradeAuthorityPacket(uint8_t grade, uint8_t authorityFlag)
{
    return SendOrLog(PacketCGGuild::ChangeAuthority(grade, authorityFlag),
                     "GameNetworkStream.SendGuildChangeGradeAuthorityPacket - ERROR");
}

bool GameRequests::SendGuildOfferPacket(uint64_t exp)
{
    return SendOrLog(PacketCGGuild::Offer(uint32_t(exp)), "GameNetworkStream.SendGuildOfferPacket - ERROR");
}

bool GameRequests::SendGuildBoardAddCommentRequest(const std::string& comment)
{
    return SendOrLog(PacketCGGuild::AddComment(comment), "GameNetworkStream.SendGuildBoardAddCommentRequest - ERROR");
}

bool GameRequests::SendGuildBoardDeleteCommentRequest(uint32_t commentId)
{
    return SendOrLog(PacketCGGuild::DeleteComment(commentId),
                     "GameNetworkStream.SendGuildBoardDeleteCommentRequest - ERROR");
}

bool GameRequests::SendGuildBoardRefreshCommentsRequest(uint32_t /*highestIndex*/) // the server sends all comments
{
    return SendOrLog(PacketCGGuild::RefreshComments(),
                     "GameNetworkStream.SendGuildBoardRefreshCommentsRequest - ERROR");
}

bool GameRequests::SendGuildChangeMemberGradePacket(uint32_t playerId, uint8_t grade)
{
    return SendOrLog(PacketCGGuild::ChangeMemberGrade(playerId, grade),
                     "GameNetworkStream.SendGuildChangeMemberGradePacket - ERROR");
}

bool GameRequests::SendGuildInviteAnswerPacket(uint32_t guildId, bool answer)
{
    return SendOrLog(PacketCGGuild::InviteAnswer(guildId, answer),
                     "GameNetworkStream.SendGuildInviteAnswerPacket - ERROR");
}

bool GameRequests::SendAnswerMakeGuildPacket(const std::string& text)
{
    return SendNamed(text, PacketCGGuildAnswerMake{text}, "GameNetworkStream.SendAnswerMakeGuildPacket - ERROR");
}

// Friends

bool GameRequests::SendMessengerAddByVIDPacket(uint32_t vid)
{
    return SendOrLog(PacketCGMessenger::AddByVID(vid), "GameNetworkStream.SendMessengerAddByVIDPacket - ERROR");
}

bool GameRequests::SendMessengerAddByNamePacket(const std::string& name)
{
    return SendNamed(name, PacketCGMessenger::AddByName(name),
                     "GameNetworkStream.SendMessengerAddByNamePacket - ERROR");
}

bool GameRequests::SendMessengerRemovePacket(const std::string& key, const std::string& name)
{
    if (!SendOrLog(PacketCGMessenger::RemoveByName(key), "GameNetworkStream.SendMessengerRemovePacket - ERROR"))
        return false;
    TargetEvents::Instance().RefreshTargetBoardByName(name);
    return true;
}
}
