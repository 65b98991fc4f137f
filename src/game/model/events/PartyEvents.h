#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"

namespace GameMain
{
// The party, its members and invitations to it.
struct PartyEvents : Singleton<PartyEvents>
{
    EVENT_RAISED_BY(EventPartyParameter, OnPartyParameter, EnumPartyExpDistributionType /*distributeMode*/)
    EVENT_RAISED_BY(EventPartyUnlinkAllMember, OnPartyUnlinkAllMember)
    EVENT_RAISED_BY(EventPartyUnlinkMember, OnPartyUnlinkMember, uint32_t /*vid*/)
    EVENT_RAISED_BY(EventPartyLinkMember, OnPartyLinkMember, uint32_t /*pid*/, uint32_t /*vid*/)
    EVENT_RAISED_BY(EventPartyRemoveMember, OnPartyRemoveMember, uint32_t /*pid*/)
    EVENT_RAISED_BY(EventPartyUpdateMemberInfo, OnPartyUpdateMemberInfo, uint32_t /*pid*/)
    EVENT_RAISED_BY(EventPartyAddMember, OnPartyAddMember, uint32_t /*pid*/, std::string /*name*/)
    EVENT_RAISED_BY(EventPartyInvite, OnPartyInvite, uint32_t /*leaderVid*/, std::string /*leaderName*/)
};
}
