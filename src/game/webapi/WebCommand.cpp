#include "webapi/WebCommand.h"
#include "core/Log.h"
#include "model/events/SceneEvents.h"
#include "text/Encoding.h"
#include "web/WebAddress.h"
#include "webapi/WebService.h"

namespace GameMain::API
{
std::optional<Json> WebCommand::MakeRequestContent() const
{
    return _method == Method::Get ? std::nullopt : std::optional<Json>(Json::Object{});
}

void WebCommand::SetCommand(std::string_view newCommand, bool truncate)
{
    if (truncate) _command.clear();
    if (!_command.empty() && !_command.ends_with('/')) _command += '/';
    _command += newCommand;
}

void WebCommand::Run()
{
    if (_status != kStatus_None) throw std::logic_error(RunError());
    std::string url = _apiUrl;
    if (!IsBlank(_command)) url += (url.ends_with('/') ? "" : "/") + _command;
    auto content = MakeRequestContent();
    Sign(url, content);

    const auto self = shared_from_this();
    const auto onResult = [self](const std::string& sContent) { self->OnResult(sContent); };
    const auto onError = [self](int32_t nErrorNo, const std::string& sErrorMessage) {
        self->OnError(nErrorNo, sErrorMessage);
    };
    if (content)
        WebService::Instance().SendPost(std::move(url), content->Write(), timeoutInterval(), onResult, onError);
    else
        WebService::Instance().SendGet(std::move(url), timeoutInterval(), onResult, onError);
    _status = kStatus_Running;
    ShowLoading(true);
}

void WebCommand::OnResult(const std::string& sContent)
{
    try
    {
        response().Handle(sContent);
    }
    catch (const std::exception& failure)
    {
        Log::Error(" [ApiServerCommand] OnResult: Exception occurred while handling response. {}", failure.what());
        return Finish(kResult_Error, failure.what());
    }
    Finish(kResult_OK, {});
}

void WebCommand::OnError(int32_t nErrorNo, const std::string& sErrorMessage)
{
    // WebService reports no other errors than timeouts yet.
    Finish(nErrorNo == WebService::kErrorNo_Timeout ? kResult_Timeout : kResult_WebError, sErrorMessage);
}

void WebCommand::Finish(CommandResult result, std::string error)
{
    if (_status != kStatus_Running) return;
    _result = result;
    _error = std::move(error);
    _status = kStatus_Finished;
    ShowLoading(false);
    RaiseFinished();
}

std::string WebCommand::TraceRequestContent() const
{
    auto content = MakeRequestContent();
    if (!content) return {};
    for (const char* secret : {"hash", "sas"})
        if (content->Find(secret)) (*content)[secret] = "***";
    return content->Write();
}

std::string WebCommand::Trace() const
{
    const std::string name = NameOf(typeid(*this));
    const bool hasReply = _status == kStatus_Finished && (_result == kResult_OK || _result == kResult_Error);
    return fmt::format("[{}]\n# Request Content: {}\n# Command.result: {}\n# Command.error: {}\n# Response: {}",
                       name.substr(name.rfind(':') + 1), // without the namespace
                       TraceRequestContent(), _result, _error.empty() ? "null" : _error,
                       hasReply ? response().Trace() : "null");
}

void SignedCommand::Sign(std::string& url, std::optional<Json>& content) const
{
    const MallUrlParameters* player = MallUrlParameters::Current();
    if (!player) return;
    if (!content)
    {
        url += fmt::format("{}sas={}&epochTime={}", url.find('?') == url.npos ? '?' : '&',
                           WebAddress::EscapeQuery(player->Sas), player->EpochTime);
        return;
    }
    (*content)["sas"] = player->Sas;
    (*content)["epochTime"] = player->EpochTime;
}

void SignedCommand::ShowLoading(bool show) const
{
    if (_loading == Loading::Silent || !SceneEvents::Instantiated()) return;
    if (show)
        SceneEvents::Instance().OnLoadingShow();
    else
        SceneEvents::Instance().OnLoadingHide();
}
}
