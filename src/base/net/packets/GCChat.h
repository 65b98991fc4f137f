#pragma once
#include "core/Enumerations.h"
#include "net/Packet.h"

// Chat lines and whispers from the server (GC). `Fields` lists what is sent: see net/Fields.h.
namespace VuriZaz
{
struct PacketGCChat
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_CHAT;
    static constexpr auto Framing = PacketFraming::Dynamic;
    EnumChatType Type = CHAT_TYPE_TALKING;
    uint32_t VID = 0; // the speaker
    EnumEmpire Empire = EMPIRE_NONE;
    uint32_t RaceId = 0;
    uint32_t Hash = 0; // identifies the line if a player reports it
    std::string Message{};
    std::vector<uint8_t> Buffer{}; // instead of Message: a text key with its arguments
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Type, self.VID, as<uint8_t>(self.Empire), self.RaceId, self.Hash);
        if (self.Type == CHAT_TYPE_QMLOCALIZATON)
            wire(rest(self.Buffer));
        else
            wire(restText(self.Message));
    }
};

OPEN_ENUMERATION(EnumWhisperType, uint8_t, WHISPER_TYPE_CHAT, WHISPER_TYPE_NOT_EXIST, WHISPER_TYPE_TARGET_BLOCKED,
                 WHISPER_TYPE_SENDER_BLOCKED, WHISPER_TYPE_ERROR, WHISPER_TYPE_GM, WHISPER_TYPE_SYSTEM = 255)
struct PacketGCWhisper
{
    static constexpr auto Header = Opcode::Response::HEADER_GC_WHISPER;
    static constexpr auto Framing = PacketFraming::Dynamic;
    EnumWhisperType Type = WHISPER_TYPE_CHAT;
    std::string From{}; // the sender; if a whisper is refused, the player who should have got it
    uint32_t Hash = 0;  // identifies the message if a player reports it
    std::string Message{};
    static void Fields(auto& self, auto&& wire)
    {
        wire(self.Type, text<CharacterNameSize>(self.From), self.Hash, restText(self.Message));
    }
};
}
