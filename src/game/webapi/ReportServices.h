#pragma once
#include "core/Enumerations.h"
#include "net/packets/GCChat.h"
#include "runtime/Clock.h"
#include "webapi/WebCommand.h"

// Requests that report another player's whispers or chat line to the operators. How to run a request: WebCommand.h.
namespace GameMain::API
{
struct WhisperInput
{
    bool IsSelf = false; // written by the reporting player
    std::string Message;
    LocalTime Time{};
    uint32_t Hash = 0; // the server's identifier of the line, from PacketGCWhisper
};

struct ReportWhisperInput
{
    uint8_t ReportType = 0; // the reason
    EnumWhisperType WhisperType = WHISPER_TYPE_CHAT;
    std::string CharacterName; // the reported player
    std::string ReporterCharacterName;
    std::vector<WhisperInput> Messages;
};

struct ReportGeneralInput
{
    uint8_t ReportType = 0; // the reason
    EnumChatType ChatType = CHAT_TYPE_TALKING;
    std::string CharacterName; // the reported player
    std::string Message;
    LocalTime Time{};
    std::string ReporterCharacterName;
    uint32_t Hash = 0; // the server's identifier of the line, from PacketGCChat
};

class ReportWhisperService final : public ApiServerCommand<NoRecord>
{
public:
    ReportWhisperService(int32_t serverId, ReportWhisperInput input);

private:
    std::optional<Json> MakeRequestContent() const override;
    const ReportWhisperInput _input;
};

class ReportGeneralService final : public ApiServerCommand<NoRecord>
{
public:
    ReportGeneralService(int32_t serverId, ReportGeneralInput input);

private:
    std::optional<Json> MakeRequestContent() const override;
    const ReportGeneralInput _input;
};
}
