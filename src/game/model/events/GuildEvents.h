#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// The guild, its wars and its land.
struct GuildEvents : Singleton<GuildEvents>
{
    BUS_EVENT(EventGuildBuildingClose, OnGuildBuildingClose)
    BUS_EVENT(EventGuildBoardCommentRefresh, OnGuildBoardCommentRefresh)
    BUS_EVENT(EventGuildInvite, OnGuildInvite, uint32_t /*guildId*/, std::string /*guildName*/)
    BUS_EVENT(EventGuildCreateRequest, OnGuildCreateRequest)
    BUS_EVENT(EventGuildWarSendDeclare, OnGuildWarSendDeclare, uint32_t /*guildId*/)
    BUS_EVENT(EventGuildWarRecvDeclare, OnGuildWarRecvDeclare, uint32_t /*guildId*/, uint32_t /*type*/)
    BUS_EVENT(EventGuildWarStart, OnGuildWarStart, uint32_t /*selfGuildId*/, uint32_t /*oppGuildId*/)
    BUS_EVENT(EventGuildWarEnd, OnGuildWarEnd, uint32_t /*selfGuildId*/, uint32_t /*oppGuildId*/)
    BUS_EVENT(EventGuildWarPoint, OnGuildWarPoint, uint32_t /*gainGuildId*/, uint32_t /*opponentGuildId*/,
              int32_t /*point*/)
    BUS_EVENT(EventGuildWarUpdateMemberCount, OnGuildWarUpdateMemberCount, uint32_t /*guildId1*/,
              int32_t /*memberCount1*/, uint32_t /*guildId2*/, int32_t /*memberCount2*/, int32_t /*observerCount*/)
    BUS_EVENT(EventGuildAreaEnter, OnGuildAreaEnter, uint32_t /*areaId*/)
    BUS_EVENT(EventGuildAreaExit, OnGuildAreaExit, uint32_t /*areaId*/)
    BUS_EVENT(EventLandListReceive, OnLandListReceive)
};
}
