#pragma once
#include "core/Delegate.h"
#include "model/MallUrlParameters.h"
#include "webapi/WebResponse.h"
#include "webapi/WebSettings.h"
#include <any>

namespace GameMain::API
{
OPEN_ENUMERATION(CommandStatus, int32_t, kStatus_None, kStatus_Running, kStatus_Finished)
// kResult_OK: the reply could be read. Whether the server did what was requested is in WebResponse::isOK.
// kResult_Error: it couldn't be read, or there was no connection. kResult_WebError and kResult_BusinessError don't
// occur.
OPEN_ENUMERATION(CommandResult, int32_t, kResult_OK, kResult_Error, kResult_WebError, kResult_Timeout,
                 kResult_BusinessError)

constexpr float DefaultTimeout = 5; // seconds

enum class Method : uint8_t { Get, Post };
enum class Loading : bool { Silent, Shown }; // whether the player sees a loading indicator

// A request to a web service. It runs once, and ends with one `Finished` event on the main thread:
//
//     const auto command = std::make_shared<ChannelCommand>(server->Id);
//     command->Finished.Add(*this, [this](const auto& sender) {
//         if (sender.isAllOK()) Show(sender.Response.Channels);
//     });
//     command->Run();
//
// The caller doesn't need to keep the command alive. It can't be cancelled, and is never repeated.
class WebCommand : public std::enable_shared_from_this<WebCommand>
{
public:
    virtual ~WebCommand() = default;
    void Run(); // throws if it was run before

    CommandStatus status() const { return _status; }
    CommandResult result() const { return _result; }
    const std::string& error() const { return _error; } // empty without one
    bool isOK() const { return _result == kResult_OK; }
    // Also true until it has finished.
    bool isAllOK() const { return _status != kStatus_Finished || (isOK() && response().isOK); }
    const std::string& command() const { return _command; }
    float timeoutInterval() const { return _timeout > 0 ? _timeout : _timeoutInterval; } // seconds; 0 = no timeout
    // Only for commands without their own timeout.
    void SetTimeoutInterval(float seconds) { _timeoutInterval = seconds; }
    void SetApiUrl(std::string apiUrl) { _apiUrl = std::move(apiUrl); }
    // Adds a "/" and `newCommand` to the path. `truncate`: replaces the path instead.
    void SetCommand(std::string_view newCommand, bool truncate = false);
    std::string Trace() const;               // readable text, without the account's digest and signature
    std::string TraceRequestContent() const; // the request's body in it; empty for a Get

    std::any stateData; // free for the command's creator

protected:
    WebCommand(Method method, std::string apiUrl, std::string command, float timeout)
        : _apiUrl(std::move(apiUrl)), _command(std::move(command)), _timeout(timeout), _method(method)
    {
    }
    virtual std::optional<Json> MakeRequestContent() const; // none for Get, else an empty object
    virtual const char* Name() const { return "[ApiServerCommand]"; }
    // The message of the exception if the command is run twice.
    virtual std::string RunError() const { return Name() + std::string(" Run: Invalid status."); }
    // Adds the proof of who sends the request, to the content or, without one, to the address.
    virtual void Sign(std::string& /*url*/, std::optional<Json>& /*content*/) const {}
    virtual void ShowLoading(bool /*show*/) const {}

    std::string _apiUrl;  // the address that the command continues
    std::string _command; // a path, maybe with a query

private:
    // Both are in CommandWith, which knows the type of the response.
    virtual WebResponse& response() = 0;
    virtual void RaiseFinished() = 0;
    const WebResponse& response() const { return const_cast<WebCommand*>(this)->response(); } // changes nothing
    void OnResult(const std::string& sContent);
    void OnError(int32_t nErrorNo, const std::string& sErrorMessage);
    void Finish(CommandResult result, std::string error);

    const float _timeout;       // seconds; set by the class of the command, 0 = none
    float _timeoutInterval = 0; // set by SetTimeoutInterval()
    const Method _method;
    CommandStatus _status = kStatus_None;
    CommandResult _result = kResult_OK;
    std::string _error;
};

// A request to the game's own services. It is signed with the data of the player's link to the web shop.
class SignedCommand : public WebCommand
{
protected:
    SignedCommand(Method method, std::string command, Loading loading = Loading::Silent)
        : WebCommand(method, WebSettings::Current().GameServer, std::move(command), DefaultTimeout), _loading(loading)
    {
    }
    const char* Name() const override { return "[GameApiServerCommand]"; }
    void Sign(std::string& url, std::optional<Json>& content) const override;
    void ShowLoading(bool show) const override;

private:
    const Loading _loading;
};

// A command with its response and event. Response is a ResponseWith.
template<class Base, class ResponseType> class CommandWith : public Base
{
public:
    using Base::Base;
    ResponseType Response; // empty until the server has replied
    Delegate<const CommandWith&> Finished;

private:
    WebResponse& response() override { return Response; }
    void RaiseFinished() override { Finished(*this); }
};

// Commands derive from one of these two. `Record` is a struct with the data of the reply, see JsonRecord.h.
template<class Record> struct ApiServerCommand : CommandWith<WebCommand, ResponseWith<AuthServerResponse, Record>>
{
    using CommandWith<WebCommand, ResponseWith<AuthServerResponse, Record>>::CommandWith;
};
template<class Record>
struct GameApiServerCommand : CommandWith<SignedCommand, ResponseWith<GameApiServerResponse, Record>>
{
    using CommandWith<SignedCommand, ResponseWith<GameApiServerResponse, Record>>::CommandWith;
};

// Returns a path such as "3/77/claim/5": the server's ID, the player's ID, and the formatted `path`.
template<class... Args> std::string PlayerPath(fmt::format_string<Args...> path, Args&&... args)
{
    const MallUrlParameters* player = MallUrlParameters::Current();
    return fmt::format("{}/{}", player ? player->ServerId : 0, player ? player->PlayerId : 0) +
           fmt::format(path, std::forward<Args>(args)...);
}
}
