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
HttpCarrier network;

bool CanSend(const std::pair<std::string, std::string>& header)
{
    constexpr std::string_view Breaks("\r\n\0", 3);
    return !header.first.empty() && header.first.find_first_of(Breaks) == std::string::npos &&
           header.second.find_first_of(Breaks) == std::string::npos;
}
}

constinit HttpCarrier* Http::_carrier = &network;

void HttpRequest::End(int status, std::string body, std::string error)
{
    if (_ended.exchange(true)) return;
    _answer = {status, std::move(body), std::move(error)};
    _told = true;
    MainQueue::Post([self = shared_from_this()] { self->Settle(); });
}

void HttpRequest::Settle()
{
    if (_done || !_told) return;
    _status = _answer.status;
    _body = std::move(_answer.body);
    _error = std::move(_answer.error);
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
    _carrier->Carry(std::move(call), request);
    return request;
}

void Http::UseNetwork() { _carrier = &network; }
}
