#pragma once
#include "runtime/Clock.h"
#include "runtime/MainQueue.h"
#include "web/TcpSocket.h"
#include <array>
#include <atomic>

namespace DevServer::Testing
{
using namespace Platform;

// A relay between clients and a server. After `toServer` or `toClient` bytes it stops both directions, and after
// `delay` seconds of the game's time it closes both connections. Tests can also cut all connections, or delay what the
// server sends.
class FaultyProxy
{
public:
    FaultyProxy(uint16_t server, size_t toServer, size_t toClient, double delay = 0)
    {
        _listener = TcpListener::Listen({}, [=, lines = _lines](std::shared_ptr<TcpSocket> client) {
            MainQueue::Post([=] { // a connect blocks
                const auto line = std::make_shared<Line>(client, TcpSocket::Create(), delay, lines);
                lines->all.push_back(line);
                line->up = {line->client, line->server, toServer};
                line->down = {line->server, line->client, toClient};
                if (!toServer || !toClient || !line->server->Connect({.port = server})) return line->End();
                line->Forward(line->up);
                line->Forward(line->down);
            });
        });
    }
    ~FaultyProxy() { _lines->isOver = true; }
    uint16_t Port() const { return _listener->Port(); }

    void SetLag(double seconds) { _lines->lag = seconds; } // of the game's time
    void Disconnect()
    {
        for (const auto& line : std::exchange(_lines->all, {}))
            if (const auto there = line.lock()) there->Disconnect();
    }

private:
    struct Line;
    struct Lines
    {
        std::vector<std::weak_ptr<Line>> all; // for the main thread only
        std::atomic<double> lag = 0;
        bool isOver = false; // ends all waiting
    };
    struct Way
    {
        std::shared_ptr<TcpSocket> from, to;
        size_t left = 0;
        std::array<uint8_t, 65536> bytes{};
    };
    struct Line : std::enable_shared_from_this<Line>
    {
        Line(std::shared_ptr<TcpSocket> client_, std::shared_ptr<TcpSocket> server_, double delay_,
             std::shared_ptr<Lines> lines_)
            : client(std::move(client_)), server(std::move(server_)), delay(delay_), lines(std::move(lines_))
        {
        }
        void Forward(Way& way)
        {
            const auto room = std::span(way.bytes).first(std::min(way.left, way.bytes.size()));
            const bool waits = way.from->BeginReceive(room, [self = shared_from_this(), &way](SocketResult received) {
                if (received.error || !received.bytes) return self->Disconnect();
                const double lag = self->lines->lag;
                if (&way == &self->up || lag <= 0) return self->Send(way, received.bytes);
                MainQueue::Post([self, count = received.bytes, lag] { self->SendAt(Clock::Time() + lag, count); });
            });
            if (!waits) Disconnect();
        }
        void Send(Way& way, size_t count)
        {
            way.left -= count;
            const bool sends = way.to->BeginSend(std::span(way.bytes).first(count),
                                                 [self = shared_from_this(), &way](SocketResult sent) {
                                                     if (sent.error)
                                                         self->Disconnect();
                                                     else if (!way.left)
                                                         self->End();
                                                     else
                                                         self->Forward(way);
                                                 });
            if (!sends) Disconnect();
        }
        void SendAt(double time, size_t count)
        {
            if (Clock::Time() >= time) return Send(down, count);
            // In the next frame.
            if (!lines->isOver)
                MainQueue::Post([self = shared_from_this(), time, count] { self->SendAt(time, count); });
        }
        void End()
        {
            if (delay <= 0) return Disconnect();
            MainQueue::Post([self = shared_from_this()] { self->CutAt(Clock::Time() + self->delay); });
        }
        void CutAt(double time)
        {
            if (Clock::Time() >= time || lines->isOver) return Disconnect();
            MainQueue::Post([self = shared_from_this(), time] { self->CutAt(time); });
        }
        void Disconnect()
        {
            for (const auto& socket : {client, server})
            {
                socket->Shutdown();
                socket->Close();
            }
        }
        const std::shared_ptr<TcpSocket> client, server;
        const double delay;
        const std::shared_ptr<Lines> lines;
        Way up, down;
    };
    const std::shared_ptr<Lines> _lines = std::make_shared<Lines>();
    std::unique_ptr<TcpListener> _listener;
};
}
