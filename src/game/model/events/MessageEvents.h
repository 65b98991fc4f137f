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
    EVENT_RAISED_BY(EventServerCommand, ServerCommand, std::string /*command*/)
    EVENT_RAISED_BY(EventReceiveInfoMessage, OnReceiveInfoMessage, std::string /*message*/)
    EVENT_RAISED_BY(EventReceiveNoticeMessagee, OnReceiveNoticeMessage, std::string /*message*/)
    EVENT_RAISED_BY(EventReceiveBigNoticeMessage, OnReceiveBigNoticeMessage, std::string /*message*/)
    EVENT_RAISED_BY(EventWhisperRequest, WhisperRequest, std::string /*characterName*/)
    EVENT_RAISED_BY(EventWhisper, Whisper)
    EVENT_RAISED_BY(EventReceiveWhisper, OnReceiveWhisper, EnumWhisperType /*type*/, std::string /*from*/,
                    std::string /*message*/)
};
}
