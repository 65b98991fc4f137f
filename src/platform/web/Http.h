#pragma once
#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace Platform
{
using HttpHeaders = std::vector<std::pair<std::string, std::string>>; // sent in this order

// The progress and result of a transfer, for the main thread. It has no callbacks: check Done() in each frame, or await
// it in a routine. It changes only in the main queue of a frame. The transfer continues if nobody holds it any more.
class HttpRequest : public std::enable_shared_from_this<HttpRequest>
{
public:
    bool Done() const { return _done; }
    bool KeepWaiting() const { return !_done; }
    int Status() const { return _status; } // 0 without an answer
    const std::string& Text() const { return _body; }
    std::span<const uint8_t> Bytes() const { return {reinterpret_cast<const uint8_t*>(_body.data()), _body.size()}; }
    // Why the transfer failed, empty if it didn't. Errors that the server reports are in Status(). A failed transfer
    // has no body.
    const std::string& Error() const { return _error; }
    void Abort() { End(0, "", "Aborted"); }

    // Applies a result that another thread has reported, without waiting for the main queue. For callers that block, as
    // at start-up.
    void ApplyResult();

    // For the transport, on any thread. Only the first call counts.
    void End(int status, std::string body, std::string error);
    bool Ended() const { return _ended; }

private:
    struct Result
    {
        int status;
        std::string body, error;
    };
    Result _reported{};                    // written by the thread that ends the transfer
    std::atomic<bool> _ended = false;      // End() was called
    std::atomic<bool> _isReported = false; // `_reported` is complete
    // The rest belongs to the main thread.
    bool _done = false;
    int _status = 0;
    std::string _body, _error;
};

// A request to send, and its limits.
struct HttpCall
{
    std::string method, url; // absolute, http or https
    HttpHeaders headers{};   // one with a line break or NUL is left out
    std::optional<std::string> body{};
    size_t maxBytes = 0; // a longer answer ends as an error; 0 = only an empty one is accepted
    double timeout = 0;  // seconds until it ends as an error, 0 = never
};

// Sends requests over the network. Tests install their own with Http::Use().
struct HttpTransport
{
    virtual ~HttpTransport() = default;
    virtual void Send(HttpCall call, std::shared_ptr<HttpRequest> request);
};

// Certificates are checked. Redirects never lead from https to http nor, with a body, to another host. Nothing is sent
// twice.
class Http
{
public:
    static std::shared_ptr<HttpRequest> Send(HttpCall call);
    static void Use(HttpTransport& transport) { _transport = &transport; }
    static void UseNetwork();

private:
    static HttpTransport* _transport;
};
}
