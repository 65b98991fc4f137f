#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"

namespace GameMain
{
// The party.
struct PartyEvents : Singleton<PartyEvents>
{
    BUS_EVENT(EventPartyParameter, OnPartyParameter, EnumPartyExpDistributionType /*distributeMode*/)
    BUS_EVENT(EventPartyUnlinkAllMember, OnPartyUnlinkAllMember)
    BUS_EVENT(EventPartyUnlinkMember, OnPartyUnlinkMember, uint32_t /*vid*/)
    BUS_EVENT(EventPartyLinkMember, OnPartyLinkMember, uint32_t /*pid*/, uint32_t /*vid*/)
    BUS_EVENT(EventPartyRemoveMember, OnPartyRemoveMember, uint32_t /*pid*/)
    BUS_EVENT(EventPartyUpdateMemberInfo, OnPartyUpdateMemberInfo, uint32_t /*pid*/)
    BUS_EVENT(EventPartyAddMember, OnPartyAddMember, uint32_t /*pid*/, std::string /*name*/)
    BUS_EVENT(EventPartyInvite, OnPartyInvite, uint32_t /*pid*/, std::string /*name*/)
};
}
