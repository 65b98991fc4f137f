#include "webapi/WebResponse.h"
#include "locale/TR.h"
#include "webapi/ApiDecryption.h"
#include <fmt/format.h>

namespace GameMain::API
{
std::string TextKey(ErrorCode code)
{
    using enum ErrorCode;
    std::string name(EnumName(code));
    // The prefixes are those of the table LocaleGame, where some codes have none. SAS_SUCCESS has no text of its own.
    if (name.empty() || code == SAS_SUCCESS) return "ATTENDANCE_UNEXPECTED_ERROR";
    if (code <= RATE_LIMIT_EXCEEDED) return "ATTENDANCE_" + name;
    if (code >= EVENT_NOT_FOUND && code <= REWARD_CLAIM_EXPIRED) return "DAILY_REWARD_" + name;
    return name;
}

std::string WebResponse::ReadEnvelope(std::string_view sResponse)
{
    std::string parseError;
    content = Json::Parse(sResponse, &parseError);
    if (!content) throw std::runtime_error(parseError);
    isOK = JsonTreeUtil::GetProperty<bool>(*content, "status");
    std::string errors;
    if (JsonTreeUtil::Contains(*content, "errors"))
        for (const Json& error : *JsonTreeUtil::GetValue<Json::Array>(JsonTreeUtil::GetProperty(*content, "errors")))
            errors += *JsonTreeUtil::GetValue<std::string>(error) + "\n";
    return errors;
}

std::string WebResponse::Trace() const
{
    return fmt::format("[API-DEBUG] [{}]\n# Response.result: {}\n# Response.errorMessage: {}\n# Response.content : {}",
                       Name(), isOK ? 0 : 1, errorMessage.value_or("null"), content ? content->Write() : "null");
}

void AuthServerResponse::Handle(std::string_view sResponse)
{
    errorMessage = ReadEnvelope(sResponse);
    if (isOK) HandleBody();
}

void GameApiServerResponse::Handle(std::string_view sResponse)
{
    const std::string errors = ReadEnvelope(sResponse);
    if (!errors.empty()) errorMessage = errors;
    int32_t number; // 0 without an error code
    JsonTreeUtil::TryGetProperty<int32_t>(*content, "errorCode", number);
    const auto code = ErrorCode(number);
    if (number) errorMessage = TR::LocalizeGame(TextKey(code));
    IsClaimedAlready = code == ErrorCode::REWARD_ALREADY_CLAIMED ||
                       code == ErrorCode::REWARD_ALREADY_CLAIMED_WITH_ITEM ||
                       code == ErrorCode::MAILBOX_ALREADY_CLAIMED;
    ReadPayload();
    if (isOK && !number) HandleBody();
}

// Replaces `content` by its member "data"; by nothing if that is null.
void GameApiServerResponse::ReadPayload()
{
    const Json& data = JsonTreeUtil::GetProperty(*content, "data");
    const bool isEncrypted = JsonTreeUtil::GetProperty<bool>(*content, "encrypted");
    if (!isEncrypted)
    {
        const auto* object = JsonTreeUtil::GetProperty<Json::Object>(*content, "data"); // null for JSON null
        content = object ? std::optional(Json(Json::Object(*object))) : std::nullopt;
        return;
    }
    const std::string encrypted = *JsonTreeUtil::GetValue<std::string>(data);
    std::string parseError;
    content = Json::Parse(ApiDecryption::Decrypt(encrypted), &parseError);
    if (!content || !content->As<Json::Object>()) throw std::runtime_error("The payload is no object. " + parseError);
    (*content)["data_raw"] = encrypted;
}
}
