#pragma once
#include "core/Enumerations.h"
#include "text/Format.h"
#include <span>
#include <vector>

namespace GameMain
{
// Numbers of system texts. Only those that also trigger an action have a name.
OPEN_ENUMERATION(EnumServerTextType, uint16_t, UITT_NONE, UITT_MSG_FISHING_BLOCK = 64,
                 UITT_MSG_STONE_DETECT_FAIL_0 = 175, UITT_MSG_STONE_DETECT_FAIL_1, UITT_MSG_RECEIVED = 266,
                 UITT_MSG_SECONDS_UNTIL_EXIT = 345, UITT_MSG_THE_GAME_WBC_IN_SEC, UITT_MSG_SEC_UNTIL_EXIT)

// A chat line that the client translates: the number of a system text, and up to four arguments.
struct LocalizedMessage
{
    EnumChatType Type = CHAT_TYPE_TALKING;
    EnumServerTextType Key = UITT_NONE;
    std::vector<FormatArg> Raw, Shown; // the arguments as sent and as displayed, such as an item's number and its name

    static LocalizedMessage Read(std::span<const uint8_t> bytes); // throws PacketError if they are damaged

    std::optional<uint32_t> GetUInt(size_t index) const; // a raw argument; null if it isn't an unsigned number
    std::string GetFormat() const;                       // the translated text with placeholders: "You receive {0}."
};
}
