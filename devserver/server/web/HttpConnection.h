#pragma once
#include "core/Namespaces.h"
#include "runtime/Life.h"
#include "text/Json.h"
#include "web/TcpSocket.h"

namespace DevServer
{
using namespace VuriZaz;

struct WebRequest
{
    std::string head;   // first line and headers, as they came
    std::string method; // "GET"
    std::string path;   // "api/shop/3", without its query
    std::string query;  // "page=2"
    std::string body;

    static std::optional<WebRequest> Take(const std::string& received); // none until the request is complete
    std::string Header(std::string_view name) const;                    // empty if it is missing
};

// A connection with one request, which waits for its answer.
class HttpConnection : public std::enable_shared_from_this<HttpConnection>
{
public:
    using Asked = std::function<void(std::shared_ptr<HttpConnection>, WebRequest)>; // on a worker thread
    explicit HttpConnection(std::shared_ptr<TcpSocket> socket) : _socket(std::move(socket)) {}
    void Listen(Asked asked);
    void Answer(int status, std::string_view type, std::string_view body); // once

private:
    const std::shared_ptr<TcpSocket> _socket;
    std::vector<uint8_t> _buffer = std::vector<uint8_t>(16384);
    std::string _received, _answer;
};
}
