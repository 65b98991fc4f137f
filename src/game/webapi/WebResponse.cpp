#include "webapi/WebResponse.h"
#include "locale/TR.h"
#include "webapi/ApiDecryption.h"
#include <fmt/format.h>

namespace GameMain::API
{
std::string TextKey(ErrorCode code)
{
    const std::string name(EnumName(code));
    if (name.empty() || code == ErrorCode::SAS_SUCCESS) return "ATTENDANCE_UNEXPECTED_ERROR";
    if (code < ErrorCode::IP_MARK_RATE_LIMIT_EXCEEDED) return "ATTENDANCE_" + name;
    return code >= ErrorCode::EVENT_NOT_FOUND && code <= ErrorCode::REWARD_CLAIM_EXPIRED ? "DAILY_REWARD_" + name
                                                                                         : name;
}

std::string WebResponse::ReadEnvelope(std::string_view sResponse)
{
    std::string fault, errors;
    content = Json::Parse(sResponse, &fault);
    if (!content) throw std::runtime_error(fault);
    isOK = JsonTreeUtil::GetProperty<bool>(*content, "status");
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
    if (std::string errors = ReadEnvelope(sResponse); !errors.empty()) errorMessage = std::move(errors);
    int32_t code;
    JsonTreeUtil::TryGetProperty<int32_t>(*content, "errorCode", code);
    const auto reason = ErrorCode(code);
    if (code) errorMessage = TR::LocalizeGame(TextKey(reason));
    IsClaimedAlready = reason == ErrorCode::REWARD_ALREADY_CLAIMED ||
                       reason == ErrorCode::REWARD_ALREADY_CLAIMED_WITH_ITEM ||
                       reason == ErrorCode::MAILBOX_ALREADY_CLAIMED;
    const Json& data = JsonTreeUtil::GetProperty(*content, "data");
    if (JsonTreeUtil::GetProperty<bool>(*content, "encrypted"))
    {
        const std::string raw = *JsonTreeUtil::GetValue<std::string>(data);
        std::string fault;
        content = Json::Parse(ApiDecryption::Decrypt(raw), &fault);
        if (!content || !content->As<Json::Object>()) throw std::runtime_error("The payload is no object. " + fault);
        (*content)["data_raw"] = raw;
    }
    else if (const auto* payload = JsonTreeUtil::GetProperty<Json::Object>(*content, "data"))
        content = Json(Json::Object(*payload));
    else
        content.reset();
    if (isOK && !code) HandleBody();
}
}
