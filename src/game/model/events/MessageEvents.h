#pragma once
#include "core/BusEvent.h"

namespace VuriZaz
{
enum EnumWhisperType : uint8_t;
}

namespace GameMain
{
// Server messages and whispers.
struct MessageEvents : Singleton<MessageEvents>
{
    BUS_EVENT(EventServerCommand, ServerCommand, std::string /*command*/)
    BUS_EVENT(EventReceiveInfoMessage, OnReceiveInfoMessage, std::string /*message*/)
    BUS_EVENT(EventReceiveNoticeMessagee, OnReceiveNoticeMessage, std::string /*message*/)
    BUS_EVENT(EventReceiveBigNoticeMessage, OnReceiveBigNoticeMessage, std::string /*message*/)
    BUS_EVENT(EventWhisperRequest, WhisperRequest, std::string /*characterName*/)
    BUS_EVENT(EventWhisper, Whisper)
    BUS_EVENT(EventReceiveWhisper, OnReceiveWhisper, EnumWhisperType /*type*/, std::string /*from*/,
              std::string /*message*/)
};
}
