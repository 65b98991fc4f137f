#pragma once
#include "runtime/Clock.h"
#include "runtime/MainQueue.h"
#include "web/TcpSocket.h"
#include <array>

namespace DevServer::Testing
{
using namespace Platform;

// Stands between clients and a server. After so many bytes in one of the directions nothing passes any more, and after some
// seconds of the game's time both lines are cut.
class CuttingRelay
{
public:
    CuttingRelay(uint16_t server, size_t toServer, size_t toClient, double delay = 0)
    {
        _listener = TcpListener::Listen({}, [=](std::shared_ptr<TcpSocket> client) {
            MainQueue::Post([=] { // a connect blocks
                const auto line = std::make_shared<Line>(client, TcpSocket::Create(), delay);
                line->up = {line->client, line->server, toServer};
                line->down = {line->server, line->client, toClient};
                if (!toServer || !toClient || !line->server->Connect({.port = server})) return line->End();
                line->Forward(line->up);
                line->Forward(line->down);
            });
        });
    }
    uint16_t Port() const { return _listener->Port(); }

private:
    struct Way
    {
        std::shared_ptr<TcpSocket> from, to;
        size_t left = 0;
        std::array<uint8_t, 4096> bytes;
    };
    struct Line : std::enable_shared_from_this<Line>
    {
        Line(std::shared_ptr<TcpSocket> client_, std::shared_ptr<TcpSocket> server_, double delay_)
            : client(std::move(client_)), server(std::move(server_)), delay(delay_)
        {
        }
        void Forward(Way& way)
        {
            const auto room = std::span(way.bytes).first(std::min(way.left, way.bytes.size()));
            const bool waits = way.from->BeginReceive(room, [self = shared_from_this(), &way](SocketResult received) {
                if (received.error || !received.bytes) return self->Cut();
                way.left -= received.bytes;
                const bool sends = way.to->BeginSend(std::span(way.bytes).first(received.bytes), [self, &way](SocketResult sent) {
                    if (sent.error) self->Cut();
                    else if (!way.left) self->End();
                    else self->Forward(way);
                });
                if (!sends) self->Cut();
            });
            if (!waits) Cut();
        }
        void End()
        {
            if (delay <= 0) return Cut();
            MainQueue::Post([self = shared_from_this()] { self->CutAt(Clock::Time() + self->delay); });
        }
        void CutAt(double time)
        {
            if (Clock::Time() >= time) return Cut();
            MainQueue::Post([self = shared_from_this(), time] { self->CutAt(time); }); // looks again in the next frame
        }
        void Cut()
        {
            for (const auto& socket : {client, server}) socket->Shutdown(), socket->Close();
        }
        const std::shared_ptr<TcpSocket> client, server;
        const double delay;
        Way up, down;
    };
    std::unique_ptr<TcpListener> _listener;
};
}
