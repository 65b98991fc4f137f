#include "webapi/ReportServices.h"
#include "webapi/AccountDigest.h"

namespace GameMain::API
{
namespace
{
// Returns the seconds since 1970 in local time: the server expects no conversion to UTC.
int32_t UnixSeconds(LocalTime time)
{
    return int32_t(std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()).count());
}

// Returns the members that both reports have.
Json::Object CommonContent(const auto& input)
{
    return {{"hash", AccountDigest::Hash()},
            {"reporterCharacterName", input.ReporterCharacterName},
            {"u", AccountDigest::Account()},
            {"reportType", int32_t(input.ReportType)},
            {"characterName", input.CharacterName}};
}
}

ReportWhisperService::ReportWhisperService(int32_t serverId, ReportWhisperInput input)
    : ApiServerCommand(Method::Post, WebSettings::Current().ReportServer, fmt::format("{}/whisper", serverId),
                       DefaultTimeout),
      _input(std::move(input))
{
}

std::optional<Json> ReportWhisperService::MakeRequestContent() const
{
    Json content = CommonContent(_input);
    content["whisperType"] = int32_t(_input.WhisperType);
    Json& messages = content["messages"] = Json::Array{}; // must be there even without lines
    for (const WhisperInput& line : _input.Messages)
        messages.Add(Json::Object{
            {"message", line.Message}, {"time", UnixSeconds(line.Time)}, {"self", line.IsSelf}, {"hash", line.Hash}});
    return content;
}

ReportGeneralService::ReportGeneralService(int32_t serverId, ReportGeneralInput input)
    : ApiServerCommand(Method::Post, WebSettings::Current().ReportServer, fmt::format("{}/general", serverId),
                       DefaultTimeout),
      _input(std::move(input))
{
}

std::optional<Json> ReportGeneralService::MakeRequestContent() const
{
    Json content = CommonContent(_input);
    content["chatType"] = int32_t(_input.ChatType);
    content["messages"].Add(Json::Object{
        {"message", _input.Message}, {"time", UnixSeconds(_input.Time)}, {"hash", _input.Hash}, {"self", false}});
    return content;
}
}
