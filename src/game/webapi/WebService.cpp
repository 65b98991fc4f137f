#include "webapi/WebService.h"
#include "locale/LocalizationManager.h"
#include "machine/Device.h"
#include "runtime/Clock.h"
#include "runtime/Object.h"
#include "text/Encoding.h"
#include <fmt/format.h>

namespace GameMain::API
{
constexpr size_t MaxReplyBytes = 4 << 20;
constexpr int MaxRepliesPerFrame = 50; // more would delay the frame; they wait for the next one

// Returns the headers that describe the device, in this order. Unknown values are left out.
const HttpHeaders& WebService::DeviceHeaders()
{
    if (!_headers.empty()) return _headers;
    const auto add = [&](const char* name, std::optional<std::string> value) {
        if (value) _headers.emplace_back(name, std::move(*value));
    };
    add("Accept-Language", LocalizationManager::Instantiated()
                               ? std::string(LocalizationManager::Instance().GetLanguageKey())
                               : Device::Language());
    add("deviceId", Device::ApplicationId()); // the same on all devices
    add("version", Device::Version());
    add("platform", Device::PlatformName());
    add("Cache-Control", "no-cache");
    add("batteryLevel", fmt::format("{}", Device::BatteryLevel()));
    add("batteryStatus", std::string(EnumName(Device::Battery())));
    add("operatingSystem", Device::System());
    add("operatingSystemFamily", Device::SystemFamily());
    add("deviceModel", Device::Model());
    add("deviceName", Device::Name());
    if (const auto kind = Device::Kind()) add("deviceType", std::string(EnumName(*kind)));
    add("deviceUniqueIdentifier", Device::UniqueId());
    return _headers;
}

WebService& WebService::Instance()
{
    if (!s_instance)
    {
        const auto host = Object::Create("WebService");
        host->SetPersistent();
        s_instance = host->Add<WebService>();
    }
    return *s_instance;
}

void WebService::SendPost(std::string sUrl, std::string postData, float fTimeoutInterval, ResultHandler resultHandler,
                          ErrorHandler errorHandler)
{
    HttpCall call{"POST", std::move(sUrl), DeviceHeaders(), std::move(postData), MaxReplyBytes};
    if (!IsBlank(*call.body)) call.headers.emplace_back("Content-Type", "application/json");
    Start(*this,
          Process(Http::Send(std::move(call)), fTimeoutInterval, std::move(resultHandler), std::move(errorHandler)));
}

void WebService::SendGet(std::string sUrl, float fTimeoutInterval, ResultHandler resultHandler,
                         ErrorHandler errorHandler)
{
    const auto request = Http::Send({"GET", std::move(sUrl), DeviceHeaders(), {}, MaxReplyBytes});
    Start(*this, Process(request, fTimeoutInterval, std::move(resultHandler), std::move(errorHandler)));
}

Routine WebService::Process(std::shared_ptr<HttpRequest> request, float fTimeoutInterval, ResultHandler resultHandler,
                            ErrorHandler errorHandler)
{
    const double start = Clock::PassedTime();
    const auto mustWait = [&] { // called once a frame
        if (request->Done())
        {
            ++_handledReplies;
            return _handledReplies > MaxRepliesPerFrame;
        }
        const bool hasTimedOut = fTimeoutInterval > 0 && Clock::PassedTime() - start >= fTimeoutInterval;
        return !hasTimedOut;
    };
    co_await While{mustWait};
    if (request->Done())
    {
        resultHandler(request->Text());
        co_return;
    }
    request->Abort();
    errorHandler(kErrorNo_Timeout, "Timeout.");
}
}
