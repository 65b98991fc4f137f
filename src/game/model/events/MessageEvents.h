#pragma once
#include "core/BusEvent.h"

namespace VuriZaz
{
enum EnumWhisperType : uint8_t;
}

namespace GameMain
{
// Messages from the server, and private conversations, here called whispers.
struct MessageEvents : Singleton<MessageEvents>
{
    EVENT_RAISED_BY(EventServerCommand, ServerCommand, std::string /*command*/)
    // Texts to show: at the bottom, at the top, and as an announcement.
    EVENT_RAISED_BY(EventReceiveInfoMessage, OnReceiveInfoMessage, std::string /*message*/)
    EVENT_RAISED_BY(EventReceiveNoticeMessagee, OnReceiveNoticeMessage, std::string /*message*/)
    EVENT_RAISED_BY(EventReceiveBigNoticeMessage, OnReceiveBigNoticeMessage, std::string /*message*/)
    // The player opens a conversation.
    EVENT_RAISED_BY(EventWhisperRequest, WhisperRequest, std::string /*characterName*/)
    EVENT_RAISED_BY(EventWhisper, Whisper) // never raised
    EVENT_RAISED_BY(EventReceiveWhisper, OnReceiveWhisper, EnumWhisperType /*type*/, std::string /*from*/,
                    std::string /*message*/)
};
}
