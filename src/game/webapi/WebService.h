#pragma once
#include "core/Namespaces.h"
#include "runtime/Component.h"
#include "runtime/Routine.h"
#include "web/Http.h"
#include <functional>

namespace GameMain::API
{
// Sends the requests of WebCommand. This component has an object of its own, which outlives scene changes. Each request
// is sent once and ends in exactly one call of a handler, on the main thread. Any reply is a result, even with an HTTP
// error. Without a connection, the result is an empty text.
class WebService final : public Component
{
public:
    enum : int32_t { kErrorNo_Error = 1, kErrorNo_Timeout = 2, kErrorNo_BusinessError = 4 };
    using ResultHandler = std::function<void(const std::string& sContent)>;
    using ErrorHandler = std::function<void(int32_t nErrorNo, const std::string& sErrorMessage)>;

    static WebService& Instance(); // created on demand

    // Timeouts are in seconds; 0 or less = none.
    void SendPost(std::string sUrl, std::string postData, float fTimeoutInterval, ResultHandler resultHandler,
                  ErrorHandler errorHandler);
    void SendGet(std::string sUrl, float fTimeoutInterval, ResultHandler resultHandler, ErrorHandler errorHandler);

    void Update(float) override
    {
        _headers.clear();
        _handledReplies = 0;
    }

private:
    Routine Process(std::shared_ptr<HttpRequest> request, float fTimeoutInterval, ResultHandler resultHandler,
                    ErrorHandler errorHandler);
    const HttpHeaders& DeviceHeaders();

    HttpHeaders _headers;    // cached for this frame, as some are read from files
    int _handledReplies = 0; // in this frame
    static inline Ref<WebService> s_instance;
};
}
