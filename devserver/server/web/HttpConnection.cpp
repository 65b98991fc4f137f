#include "server/web/HttpConnection.h"
#include "text/Crypto.h"
#include "text/Encoding.h"
#include <charconv>
#include <fmt/format.h>

namespace DevServer
{
std::string WebRequest::Header(std::string_view name) const
{
    constexpr std::string_view LineBreak = "\r\n";
    for (size_t lineEnd = head.find(LineBreak); lineEnd != head.npos;)
    {
        const size_t start = lineEnd + LineBreak.size();
        lineEnd = head.find(LineBreak, start);
        const std::string_view header = std::string_view(head).substr(start, lineEnd - start);
        const size_t colon = header.find(':');
        if (colon != header.npos && EqualIgnoringCase(header.substr(0, colon), name))
            return Trim(header.substr(colon + 1));
    }
    return {};
}

std::optional<WebRequest> WebRequest::Parse(const std::string& received)
{
    constexpr std::string_view EmptyLine = "\r\n\r\n"; // between headers and body
    const size_t headEnd = received.find(EmptyLine);
    if (headEnd == received.npos) return {};
    WebRequest request{.head = received.substr(0, headEnd),
                       .method = {},
                       .path = {},
                       .query = {},
                       .body = received.substr(headEnd + EmptyLine.size())};
    const std::string length = request.Header("Content-Length");
    size_t bodySize = 0;
    std::from_chars(length.data(), length.data() + length.size(), bodySize);
    if (request.body.size() < bodySize) return {};

    // "GET /api/shop/3?page=2 HTTP/1.1"
    const std::string_view firstLine = std::string_view(request.head).substr(0, request.head.find("\r\n"));
    request.method = firstLine.substr(0, firstLine.find(' '));
    std::string_view address = firstLine.substr(firstLine.find('/') + 1); // without a slash, npos + 1 is 0
    address = address.substr(0, address.find(' '));
    const size_t queryMark = address.find('?');
    request.path = address.substr(0, queryMark);
    if (queryMark != address.npos) request.query = address.substr(queryMark + 1);
    return request;
}

void HttpConnection::Receive(OnRequest onRequest)
{
    _socket->BeginReceive(_buffer, [self = shared_from_this(), onRequest = std::move(onRequest)](SocketResult result) {
        constexpr size_t MaxSize = 1 << 20;
        if (!result.bytes || self->_received.size() > MaxSize) return self->_socket->Close();
        self->_received += TextOf(std::span(self->_buffer).first(result.bytes));
        if (auto request = WebRequest::Parse(self->_received))
            onRequest(self, std::move(*request));
        else
            self->Receive(onRequest);
    });
}

void HttpConnection::Respond(int status, std::string_view contentType, std::string_view body)
{
    _response = fmt::format("HTTP/1.1 {} -\r\nContent-Type: {}\r\nContent-Length: {}\r\nConnection: close\r\n\r\n{}",
                            status, contentType, body.size(), body);
    _socket->BeginSend(BytesOf(_response), [self = shared_from_this()](SocketResult) {
        self->_socket->Shutdown();
        self->_socket->Close();
    });
}
}
