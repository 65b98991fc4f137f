#include "server/web/HttpConnection.h"
#include "text/Crypto.h"
#include "text/Encoding.h"
#include <charconv>
#include <fmt/format.h>

namespace DevServer
{
std::string WebRequest::Header(std::string_view name) const
{
    for (size_t line = head.find("\r\n"); line != head.npos; line = head.find("\r\n", line + 2))
    {
        const std::string_view header = std::string_view(head).substr(line + 2, head.find("\r\n", line + 2) - line - 2);
        const size_t colon = header.find(':');
        if (colon != header.npos && EqualIgnoringCase(header.substr(0, colon), name))
            return Trim(header.substr(colon + 1));
    }
    return {};
}

std::optional<WebRequest> WebRequest::Take(const std::string& received)
{
    const size_t end = received.find("\r\n\r\n");
    if (end == received.npos) return {};
    WebRequest request{
        .head = received.substr(0, end), .method = {}, .path = {}, .query = {}, .body = received.substr(end + 4)};
    const std::string length = request.Header("Content-Length");
    size_t bytes = 0;
    std::from_chars(length.data(), length.data() + length.size(), bytes);
    if (request.body.size() < bytes) return {};

    std::string_view line = std::string_view(request.head).substr(0, request.head.find("\r\n"));
    request.method = line.substr(0, line.find(' '));
    line = line.substr(line.find('/') + 1); // without a slash, npos + 1 is 0
    line = line.substr(0, line.find(' '));
    const size_t query = line.find('?');
    request.path = line.substr(0, query);
    if (query != line.npos) request.query = line.substr(query + 1);
    return request;
}

void HttpConnection::Listen(Asked asked)
{
    _socket->BeginReceive(_buffer, [self = shared_from_this(), asked = std::move(asked)](SocketResult result) {
        constexpr size_t Longest = 1 << 20;
        if (!result.bytes || self->_received.size() > Longest) return self->_socket->Close();
        self->_received += TextOf(std::span(self->_buffer).first(result.bytes));
        if (auto request = WebRequest::Take(self->_received))
            asked(self, std::move(*request));
        else
            self->Listen(asked);
    });
}

void HttpConnection::Answer(int status, std::string_view type, std::string_view body)
{
    _answer = fmt::format("HTTP/1.1 {} -\r\nContent-Type: {}\r\nContent-Length: {}\r\nConnection: close\r\n\r\n{}",
                          status, type, body.size(), body);
    _socket->BeginSend(BytesOf(_answer), [self = shared_from_this()](SocketResult) {
        self->_socket->Shutdown();
        self->_socket->Close();
    });
}
}
