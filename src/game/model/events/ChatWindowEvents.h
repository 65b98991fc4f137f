#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"
#include "runtime/Clock.h"

namespace GameMain
{
struct ChatLine;

// Chat, reports and the selected party member.
struct ChatWindowEvents : Singleton<ChatWindowEvents>
{
    EVENT_RAISED_BY(EventChattingMessageReceived, OnEventChattingMessageReceived, ChatLine /*chatLine*/,
                    bool /*isSilent*/)
    EVENT_RAISED_BY(EventPartySelectMember, OnPartySelectMember, uint32_t /*pid*/)
    EVENT_RAISED_BY(EventPartyUnSelectMember, OnPartyUnSelectMember)
    // A tap on a chat line opens its menu, from which the line can be reported. `hash` identifies it for the server.
    EVENT_RAISED_BY(EventShowChatAction, ShowChatAction, std::string /*characterName*/, EnumChatType /*type*/,
                    std::string /*message*/, UtcTime /*time*/, uint32_t /*hash*/)
    EVENT_RAISED_BY(EventReportRequestGeneral, ReportRequestGeneral, std::string /*characterName*/,
                    EnumChatType /*type*/, std::string /*message*/, UtcTime /*time*/, uint32_t /*hash*/)
    EVENT_RAISED_BY(EventReportRequestWhisper, ReportRequestWhisper, std::string /*characterName*/)
    EVENT_RAISED_BY(EventMiniChatEnableChanged, OnMiniChatEnableChanged, bool /*enabled*/)
};
}
