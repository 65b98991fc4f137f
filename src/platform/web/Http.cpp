#include "web/Http.h"
#include "log/Log.h"
#include "runtime/MainQueue.h"
#include "web/WebAddress.h"
#include <algorithm>
#include <fmt/format.h>

namespace Platform
{
namespace
{
HttpTransport network;

// Returns false for headers that would end early, and so could smuggle in others.
bool CanSend(const std::pair<std::string, std::string>& header)
{
    constexpr std::string_view Breaks("\r\n\0", 3);
    const auto& [name, value] = header;
    return !name.empty() && name.find_first_of(Breaks) == name.npos && value.find_first_of(Breaks) == value.npos;
}
}

constinit HttpTransport* Http::_transport = &network;

void HttpRequest::End(int status, std::string body, std::string error)
{
    if (_ended.exchange(true)) return;
    _reported = {status, std::move(body), std::move(error)};
    _isReported = true;
    MainQueue::Post([self = shared_from_this()] { self->ApplyResult(); });
}

void HttpRequest::ApplyResult()
{
    if (_done || !_isReported) return;
    _status = _reported.status;
    _body = std::move(_reported.body);
    _error = std::move(_reported.error);
    _done = true;
}

std::shared_ptr<HttpRequest> Http::Send(HttpCall call)
{
    const auto request = std::make_shared<HttpRequest>();
    if (!WebAddress::Parse(call.url))
    {
        Log::Write(LogLevel::Error, fmt::format("Http.Send({}) - No absolute http or https address", call.method));
        request->End(0, "", "No absolute http or https address");
        return request;
    }
    std::erase_if(call.headers, [](const auto& header) { return !CanSend(header); });
    _transport->Send(std::move(call), request);
    return request;
}

void Http::UseNetwork() { _transport = &network; }
}
