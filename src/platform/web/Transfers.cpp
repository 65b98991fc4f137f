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

struct Transfer
{
    Transfer(HttpCall what, std::shared_ptr<HttpRequest> who);
    ~Transfer()
    {
        curl_easy_cleanup(easy);
        curl_slist_free_all(headers);
    }
    Transfer(const Transfer&) = delete;
    void End(CURLcode code);

    static size_t TakeHeader(const char* line, size_t, size_t bytes, Transfer* t);
    static size_t TakeBody(const char* data, size_t, size_t bytes, Transfer* t);
    static int CheckHost(Transfer* t, const char*, const char*, int, int);

    HttpCall call;
    std::shared_ptr<HttpRequest> request;
    CURL* easy = curl_easy_init();
    curl_slist* headers = nullptr;
    size_t headerBytes = 0;
    bool headersEnded = false;
    std::string body, refusal;
    char error[CURL_ERROR_SIZE] = "";
};

Transfer::Transfer(HttpCall what, std::shared_ptr<HttpRequest> who) : call(std::move(what)), request(std::move(who))
{
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
    const auto add = [&](const std::string& line) { headers = curl_slist_append(headers, line.c_str()); };
    for (const auto& [name, value] : call.headers)
        add(value.empty() ? name + ";" : name + ": " + value); // the first form sends an empty header
    add("Expect:");                                            // removes this header
    set(CURLOPT_URL, call.url.c_str());
    set(CURLOPT_HTTPHEADER, headers);
    if (call.body)
    {
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(call.body->size()));
        set(CURLOPT_POSTFIELDS, call.body->c_str());
        // On a reused connection the library may send a request twice, and a purchase with it.
        set(CURLOPT_FRESH_CONNECT, 1L);
        set(CURLOPT_PREREQFUNCTION, &CheckHost);
        set(CURLOPT_PREREQDATA, this);
    }
    else if (call.method == "HEAD")
        set(CURLOPT_NOBODY, 1L);
    if (call.method != (call.body ? "POST" : "GET") && call.method != "HEAD")
        set(CURLOPT_CUSTOMREQUEST, call.method.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, WebAddress::Parse(call.url)->isSecure ? "https" : "http,https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 10L);
    set(CURLOPT_TIMEOUT_MS, long(std::ceil(std::max(call.limit, 0.0) * 1000)));
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L); // otherwise all requests wait for a name server that this one has given up
    set(CURLOPT_ERRORBUFFER, error);
    set(CURLOPT_HEADERFUNCTION, &TakeHeader);
    set(CURLOPT_HEADERDATA, this);
    set(CURLOPT_WRITEFUNCTION, &TakeBody);
    set(CURLOPT_WRITEDATA, this);
    set(CURLOPT_PRIVATE, this);
}

size_t Transfer::TakeHeader(const char* line, size_t, size_t bytes, Transfer* t)
{
    if (std::string_view(line, bytes).starts_with("HTTP/"))
        t->headersEnded = false;
    else
        t->headersEnded |= *line == '\r' || *line == '\n'; // trailers may follow the body
    const char* scheme = nullptr;
    curl_easy_getinfo(t->easy, CURLINFO_SCHEME, &scheme);
    if (scheme && std::string_view(scheme) == "HTTPS")
        curl_easy_setopt(t->easy, CURLOPT_REDIR_PROTOCOLS_STR, "https"); // later redirects must stay there, too
    if ((t->headerBytes += bytes) <= MaxHeaderBytes) return bytes;
    t->refusal = "The headers are too long";
    return 0;
}

// Bodies prove the account, so a redirect must not take them to another host.
int Transfer::CheckHost(Transfer* t, const char*, const char*, int, int)
{
    const char* url = "";
    curl_easy_getinfo(t->easy, CURLINFO_EFFECTIVE_URL, &url);
    const auto address = WebAddress::Parse(url);
    if (address && EqualIgnoringCase(address->host, WebAddress::Parse(t->call.url)->host)) return CURL_PREREQFUNC_OK;
    t->refusal = "The server sends us to another one";
    return CURL_PREREQFUNC_ABORT;
}

size_t Transfer::TakeBody(const char* data, size_t, size_t bytes, Transfer* t)
{
    if (bytes > t->call.maxBytes - t->body.size())
    {
        t->refusal = fmt::format("The answer is longer than {} bytes", t->call.maxBytes);
        return 0;
    }
    t->body.append(data, bytes);
    return bytes;
}

void Transfer::End(CURLcode code)
{
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    if (code && refusal.empty()) refusal = *error ? error : curl_easy_strerror(code);
    if (!code && !headersEnded)
        refusal = "The server closed in the middle of the headers"; // the library reports a success
    request->End(int(status), refusal.empty() ? std::move(body) : "", std::move(refusal));
}

// Carries out all requests on its own thread, so that neither a slow name server nor a flood of data delays a frame.
class Thread
{
public:
    void Add(HttpCall call, std::shared_ptr<HttpRequest> request)
    {
        const std::lock_guard hold(_lock);
        _added.emplace_back(std::move(call), std::move(request));
        if (_added.size() == 1) curl_multi_wakeup(_multi); // the others will be found with it
    }
    ~Thread()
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
    bool TakeAdded()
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
        while (TakeAdded())
        {
            int count;
            curl_multi_perform(_multi, &count);
            while (const CURLMsg* message = curl_multi_info_read(_multi, &count))
            {
                Transfer* transfer = nullptr;
                curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
                transfer->End(message->data.result);
            }
            std::erase_if(_running, [&](const auto& transfer) { // ended, or aborted by the caller
                return transfer->request->Ended() && !curl_multi_remove_handle(_multi, transfer->easy);
            });
            curl_multi_poll(_multi, nullptr, 0, _running.empty() ? 60'000 : 500, nullptr);
        }
    }

    CURLM* _multi = curl_multi_init();
    std::mutex _lock;
    std::vector<std::pair<HttpCall, std::shared_ptr<HttpRequest>>> _added;
    std::vector<std::unique_ptr<Transfer>> _running;
    bool _closed = false;
    std::thread _thread{[this] { Run(); }}; // last: it uses the others
};
}

void HttpCarrier::Carry(HttpCall call, std::shared_ptr<HttpRequest> request)
{
    static Thread thread;
    thread.Add(std::move(call), std::move(request));
}
}
