// Fakes of the web. Each replaces the real one during its lifetime and records the calls: see RecordEvent.
#pragma once
#include "testing/Testing.h"
#include "web/Browser.h"
#include "web/Http.h"
#include <deque>

namespace Platform::Testing
{
// Requests wait until the test answers them, the oldest first.
struct FakeHttp final : HttpTransport
{
    FakeHttp() { Http::Use(*this); }
    ~FakeHttp() override { Http::UseNetwork(); }
    void Send(HttpCall call, std::shared_ptr<HttpRequest> request) override
    {
        RecordEvent(call.method + ":" + call.url);
        last = std::move(call);
        waiting.push_back(std::move(request));
    }
    // Both complete the oldest request and run a frame, in which the code under test receives the result.
    void Answer(std::string body, int status = 200) { End(std::move(body), status, ""); }
    void Fail(std::string error) { End("", 0, std::move(error)); }

    HttpCall last; // the call made last
    std::deque<std::shared_ptr<HttpRequest>> waiting;

private:
    void End(std::string body, int status, std::string error)
    {
        ASSERT_FALSE(waiting.empty());
        waiting.front()->End(status, std::move(body), std::move(error));
        waiting.pop_front();
        Frames(1, 0);
    }
};

struct RecordedBrowser final : BrowserSource
{
    RecordedBrowser() { Browser::Use(*this); }
    ~RecordedBrowser() override { Browser::UseSystem(); }
    bool Open(const std::string& url) override
    {
        RecordEvent("open:" + url);
        return true;
    }
    void ViewCalled(std::string_view call) override { RecordEvent(std::string(call)); }
};
}
