#include "entities/CharacterManager.h"
#include "model/GameMessenger.h"
#include "model/GamePlayer.h"
#include "model/events/PartyEvents.h"
#include "model/events/TargetEvents.h"
#include "net/packets/GCCommunity.h"
#include "session/GameNetworkStream.h"

// Friends and the party.
namespace GameMain
{
template<> void GameNetworkStream::Recv(const PacketGCMessenger& packet)
{
    GameMessenger& messenger = GameMessenger::Instance();
    switch (packet.Subheader)
    {
    case MESSENGER_SUBHEADER_GC_LIST:
        for (const PacketGCMessengerListOnline& character : packet.List)
            if (character.Connected & MESSENGER_CONNECTED_STATE_ONLINE)
                messenger.FriendLogin(character.CharacterName);
            else
                messenger.FriendLogout(character.CharacterName);
        break;
    case MESSENGER_SUBHEADER_GC_LOGIN: messenger.FriendLogin(packet.CharacterName); break;
    case MESSENGER_SUBHEADER_GC_LOGOUT: messenger.FriendLogout(packet.CharacterName); break;
    default: break;
    }
}

template<> void GameNetworkStream::Recv(const PacketGCPartyInvite& packet)
{
    const auto leader = CharacterManager::Instance().GetEntity(packet.LeaderPID); // a VID, despite its name
    if (leader)
        PartyEvents::Instance().OnPartyInvite(packet.LeaderPID, leader->GetName());
    else
        Log::Warning("GameNetworkStream.RecvPartyInvite: LeaderPID({}) is not exist.", packet.LeaderPID);
}

template<> void GameNetworkStream::Recv(const PacketGCPartyAdd& packet)
{
    GamePlayer::Instance().AppendPartyMember(packet.PID, packet.Name);
    PartyEvents::Instance().OnPartyAddMember(packet.PID, packet.Name);
}

template<> void GameNetworkStream::Recv(const PacketGCPartyUpdate& packet)
{
    GamePlayer& player = GamePlayer::Instance();
    const PartyMemberInfo* member = player.GetPartyMember(packet.PID);
    if (!member) return;
    const EnumPartyRole oldState = member->State;
    player.UpdatePartyMemberInfo(packet.PID, packet.State, packet.HpPercent);
    for (uint8_t slot = 0; slot < packet.Affects.size(); ++slot)
        player.UpdatePartyMemberAffect(packet.PID, slot, packet.Affects[slot]);
    PartyEvents::Instance().OnPartyUpdateMemberInfo(packet.PID);
    const uint32_t vid = player.PartyMemberPIDToVID(packet.PID).value_or(0); // 0 = out of view
    if (vid && packet.State != oldState) TargetEvents::Instance().RefreshTargetBoardByVID(vid);
}

template<> void GameNetworkStream::Recv(const PacketGCPartyRemove& packet)
{
    PartyEvents::Instance().OnPartyRemoveMember(packet.PID); // the party panel also removes the member from GamePlayer
}

template<> void GameNetworkStream::Recv(const PacketGCPartyLink& packet)
{
    GamePlayer::Instance().LinkPartyMember(packet.PID, packet.VID);
    PartyEvents::Instance().OnPartyLinkMember(packet.PID, packet.VID);
}

template<> void GameNetworkStream::Recv(const PacketGCPartyUnlink& packet)
{
    GamePlayer& player = GamePlayer::Instance();
    player.UnlinkPartyMember(packet.PID);
    if (player.IsMainCharacterIndex(packet.VID)) // the player was unlinked, and so from all members
        PartyEvents::Instance().OnPartyUnlinkAllMember();
    else
        PartyEvents::Instance().OnPartyUnlinkMember(packet.VID);
}

template<> void GameNetworkStream::Recv(const PacketGCPartyParameter& packet)
{
    PartyEvents::Instance().OnPartyParameter(packet.DistributeMode);
}

void GameNetworkStream::RegisterFriendAndPartyHandlers()
{
    On<PacketGCMessenger>({Phase_Game});
    On<PacketGCPartyInvite>({Phase_Game});
    On<PacketGCPartyAdd>({Phase_Game});
    On<PacketGCPartyUpdate>({Phase_Game});
    On<PacketGCPartyRemove>({Phase_Game});
    On<PacketGCPartyLink>({Phase_Game});
    On<PacketGCPartyUnlink>({Phase_Game});
    On<PacketGCPartyParameter>({Phase_Game});
}
}
