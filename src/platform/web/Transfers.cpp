#include "text/Encoding.h"
#include "web/Http.h"
#include "web/WebAddress.h"
#include <cmath>
#include <curl/curl.h>
#include <fmt/format.h>
#include <mutex>
#include <thread>

namespace Platform
{
namespace
{
constexpr size_t MaxHeaderBytes = 256 * 1024;

// A request that is being sent or answered.
struct Transfer
{
    Transfer(HttpCall sentCall, std::shared_ptr<HttpRequest> sentRequest);
    ~Transfer()
    {
        curl_easy_cleanup(easy);
        curl_slist_free_all(headers);
    }
    Transfer(const Transfer&) = delete;
    void SetBody();
    void SetLimits(); // protocols, redirects and time
    void End(CURLcode code);

    // Called by the library. Returning 0 bytes, or CURL_PREREQFUNC_ABORT, ends the transfer.
    static size_t OnHeader(const char* line, size_t, size_t bytes, Transfer* transfer);
    static size_t OnBody(const char* data, size_t, size_t bytes, Transfer* transfer);
    static int BeforeRequest(Transfer* transfer, const char*, const char*, int, int);

    template<class T> void Set(CURLoption option, T value) { curl_easy_setopt(easy, option, value); }

    HttpCall call;
    std::shared_ptr<HttpRequest> request;
    CURL* easy = curl_easy_init();
    curl_slist* headers = nullptr; // to send
    size_t headerBytes = 0;        // received, over all redirects
    bool hasAllHeaders = false;    // of the last answer
    std::string body;              // received
    std::string failure;           // why we have ended the transfer; empty = we haven't
    char error[CURL_ERROR_SIZE] = "";
};

Transfer::Transfer(HttpCall sentCall, std::shared_ptr<HttpRequest> sentRequest)
    : call(std::move(sentCall)), request(std::move(sentRequest))
{
    const auto addHeader = [&](const std::string& line) { headers = curl_slist_append(headers, line.c_str()); };
    for (const auto& [name, value] : call.headers)
        addHeader(value.empty() ? name + ";" : name + ": " + value); // the first form sends an empty header
    addHeader("Expect:");                                            // removes this header
    Set(CURLOPT_URL, call.url.c_str());
    Set(CURLOPT_HTTPHEADER, headers);
    if (call.body)
        SetBody();
    else if (call.method == "HEAD")
        Set(CURLOPT_NOBODY, 1L);
    const std::string_view usualMethod = call.body ? "POST" : "GET";
    if (call.method != usualMethod && call.method != "HEAD") Set(CURLOPT_CUSTOMREQUEST, call.method.c_str());
    SetLimits();
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_QUICK_EXIT, 1L); // otherwise all requests wait for a name server that this one has given up
    Set(CURLOPT_ERRORBUFFER, error);
    Set(CURLOPT_HEADERFUNCTION, &OnHeader);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_WRITEFUNCTION, &OnBody);
    Set(CURLOPT_WRITEDATA, this);
    Set(CURLOPT_PRIVATE, this);
}

void Transfer::SetBody()
{
    Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(call.body->size()));
    Set(CURLOPT_POSTFIELDS, call.body->c_str());
    // On a reused connection the library may send a request twice, and a purchase with it.
    Set(CURLOPT_FRESH_CONNECT, 1L);
    Set(CURLOPT_PREREQFUNCTION, &BeforeRequest);
    Set(CURLOPT_PREREQDATA, this);
}

void Transfer::SetLimits()
{
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, WebAddress::Parse(call.url)->isSecure ? "https" : "http,https");
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, 10L);
    Set(CURLOPT_TIMEOUT_MS, long(std::ceil(std::max(call.timeout, 0.0) * 1000)));
}

size_t Transfer::OnHeader(const char* line, size_t, size_t bytes, Transfer* transfer)
{
    const bool isStatusLine = std::string_view(line, bytes).starts_with("HTTP/");
    const bool isEmptyLine = *line == '\r' || *line == '\n';
    if (isStatusLine)
        transfer->hasAllHeaders = false;
    else if (isEmptyLine)
        transfer->hasAllHeaders = true; // and stays so: trailers may follow the body
    const char* scheme = nullptr;
    curl_easy_getinfo(transfer->easy, CURLINFO_SCHEME, &scheme);
    if (scheme && std::string_view(scheme) == "HTTPS")
        transfer->Set(CURLOPT_REDIR_PROTOCOLS_STR, "https"); // later redirects must stay there, too
    transfer->headerBytes += bytes;
    if (transfer->headerBytes <= MaxHeaderBytes) return bytes;
    transfer->failure = "The headers are too long";
    return 0;
}

// Bodies prove the account, so a redirect must not take them to another host.
int Transfer::BeforeRequest(Transfer* transfer, const char*, const char*, int, int)
{
    const char* url = "";
    curl_easy_getinfo(transfer->easy, CURLINFO_EFFECTIVE_URL, &url);
    const auto next = WebAddress::Parse(url), first = WebAddress::Parse(transfer->call.url);
    if (next && EqualIgnoringCase(next->host, first->host)) return CURL_PREREQFUNC_OK;
    transfer->failure = "The server sends us to another one";
    return CURL_PREREQFUNC_ABORT;
}

size_t Transfer::OnBody(const char* data, size_t, size_t bytes, Transfer* transfer)
{
    if (bytes > transfer->call.maxBytes - transfer->body.size())
    {
        transfer->failure = fmt::format("The answer is longer than {} bytes", transfer->call.maxBytes);
        return 0;
    }
    transfer->body.append(data, bytes);
    return bytes;
}

void Transfer::End(CURLcode code)
{
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    if (code && failure.empty()) failure = *error ? error : curl_easy_strerror(code);
    if (!code && !hasAllHeaders)
        failure = "The server closed in the middle of the headers"; // the library reports a success
    if (!failure.empty()) body.clear();
    request->End(int(status), std::move(body), std::move(failure));
}

// Runs all transfers on its own thread, so that neither a slow name server nor a flood of data delays a frame.
class TransferThread
{
public:
    void Add(HttpCall call, std::shared_ptr<HttpRequest> request)
    {
        const std::lock_guard hold(_lock);
        _added.emplace_back(std::move(call), std::move(request));
        if (_added.size() == 1) curl_multi_wakeup(_multi); // the others will be found with it
    }
    ~TransferThread()
    {
        {
            const std::lock_guard hold(_lock);
            _closed = true;
        }
        curl_multi_wakeup(_multi);
        _thread.join();
        for (auto& transfer : _running)
            curl_multi_remove_handle(_multi, transfer->easy);
        _running.clear();
        curl_multi_cleanup(_multi);
    }

private:
    // Starts the transfers that were added since the last call. Returns false when the program ends.
    bool StartAdded()
    {
        decltype(_added) added;
        {
            const std::lock_guard hold(_lock);
            if (_closed) return false;
            added.swap(_added);
        }
        for (auto& [call, request] : added)
        {
            _running.push_back(std::make_unique<Transfer>(std::move(call), std::move(request)));
            curl_multi_add_handle(_multi, _running.back()->easy);
        }
        return true;
    }
    void Run()
    {
        constexpr int IdleWait = 60'000; // ms; Add() ends the wait
        constexpr int BusyWait = 500;    // ms until a request that the caller has aborted is removed
        while (StartAdded())
        {
            int ignored;
            curl_multi_perform(_multi, &ignored);
            while (const CURLMsg* message = curl_multi_info_read(_multi, &ignored))
            {
                Transfer* transfer = nullptr;
                curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
                transfer->End(message->data.result);
            }
            std::erase_if(_running, [&](const auto& transfer) { // ended, or aborted by the caller
                return transfer->request->Ended() && !curl_multi_remove_handle(_multi, transfer->easy);
            });
            curl_multi_poll(_multi, nullptr, 0, _running.empty() ? IdleWait : BusyWait, nullptr);
        }
    }

    CURLM* _multi = curl_multi_init();
    std::mutex _lock;
    std::vector<std::pair<HttpCall, std::shared_ptr<HttpRequest>>> _added;
    std::vector<std::unique_ptr<Transfer>> _running;
    bool _closed = false;
    std::thread _thread{[this] { Run(); }}; // the last member, because it uses the others
};
}

void HttpTransport::Send(HttpCall call, std::shared_ptr<HttpRequest> request)
{
    static TransferThread thread;
    thread.Add(std::move(call), std::move(request));
}
}
