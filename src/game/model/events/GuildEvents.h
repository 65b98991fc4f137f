#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// The guild, its wars and its land.
struct GuildEvents : Singleton<GuildEvents>
{
    EVENT_RAISED_BY(EventGuildBuildingClose, OnGuildBuildingClose)
    EVENT_RAISED_BY(EventGuildBoardCommentRefresh, OnGuildBoardCommentRefresh)
    EVENT_RAISED_BY(EventGuildInvite, OnGuildInvite, uint32_t /*guildId*/, std::string /*guildName*/)
    EVENT_RAISED_BY(EventGuildCreateRequest, OnGuildCreateRequest)
    EVENT_RAISED_BY(EventGuildWarSendDeclare, OnGuildWarSendDeclare, uint32_t /*guildId*/)
    EVENT_RAISED_BY(EventGuildWarRecvDeclare, OnGuildWarRecvDeclare, uint32_t /*guildId*/, uint32_t /*warType*/)
    EVENT_RAISED_BY(EventGuildWarStart, OnGuildWarStart, uint32_t /*selfGuildId*/, uint32_t /*oppGuildId*/)
    EVENT_RAISED_BY(EventGuildWarEnd, OnGuildWarEnd, uint32_t /*selfGuildId*/, uint32_t /*oppGuildId*/)
    EVENT_RAISED_BY(EventGuildWarPoint, OnGuildWarPoint, uint32_t /*scoringGuildId*/, uint32_t /*opponentGuildId*/,
                    int32_t /*points*/)
    // Never raised.
    EVENT_RAISED_BY(EventGuildWarUpdateMemberCount, OnGuildWarUpdateMemberCount, uint32_t /*guildId1*/,
                    int32_t /*memberCount1*/, uint32_t /*guildId2*/, int32_t /*memberCount2*/,
                    int32_t /*observerCount*/)
    // The player's character has entered or left the land of a guild.
    EVENT_RAISED_BY(EventGuildAreaEnter, OnGuildAreaEnter, uint32_t /*guildId*/)
    EVENT_RAISED_BY(EventGuildAreaExit, OnGuildAreaExit, uint32_t /*always 0xFFFFFFFF*/)
    EVENT_RAISED_BY(EventLandListReceive, OnLandListReceive)
};
}
