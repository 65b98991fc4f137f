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
    BUS_EVENT(EventChattingMessageReceived, OnEventChattingMessageReceived, ChatLine /*chatLine*/, bool /*isSilent*/)
    BUS_EVENT(EventPartySelectMember, OnPartySelectMember, uint32_t /*pid*/)
    BUS_EVENT(EventPartyUnSelectMember, OnPartyUnSelectMember)
    BUS_EVENT(EventShowChatAction, ShowChatAction, std::string /*characterName*/, EnumChatType /*type*/,
              std::string /*message*/, UtcTime /*time*/, uint32_t /*hash*/)
    BUS_EVENT(EventReportRequestGeneral, ReportRequestGeneral, std::string /*characterName*/, EnumChatType /*type*/,
              std::string /*message*/, UtcTime /*time*/, uint32_t /*hash*/)
    BUS_EVENT(EventReportRequestWhisper, ReportRequestWhisper, std::string /*characterName*/)
    BUS_EVENT(EventMiniChatEnableChanged, OnMiniChatEnableChanged, bool /*enabled*/)
};
}
