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

    static std::optional<WebRequest> Parse(const std::string& received); // none until the request is complete
    std::string Header(std::string_view name) const;                     // empty if it is missing
};

// A connection with one request and one response.
class HttpConnection : public std::enable_shared_from_this<HttpConnection>
{
public:
    // Runs on a worker thread.
    using OnRequest = std::function<void(std::shared_ptr<HttpConnection>, WebRequest)>;
    explicit HttpConnection(std::shared_ptr<TcpSocket> socket) : _socket(std::move(socket)) {}
    void Receive(OnRequest onRequest); // calls `onRequest` once the request is complete
    void Respond(int status, std::string_view contentType, std::string_view body); // then closes the connection

private:
    const std::shared_ptr<TcpSocket> _socket;
    std::vector<uint8_t> _buffer = std::vector<uint8_t>(16384); // bytes that arrived last
    std::string _received, _response;
};
}
