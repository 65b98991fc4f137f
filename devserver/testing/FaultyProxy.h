#pragma once
#include "runtime/Clock.h"
#include "runtime/MainQueue.h"
#include "web/TcpSocket.h"
#include <array>
#include <atomic>

namespace DevServer::Testing
{
using namespace Platform;

// A relay between clients and a server that fails like a bad network. Each direction stops after its number of bytes;
// if one number is 0, neither begins. `delay` seconds of the game's time later, both connections close. Tests can also
// close all connections, or delay what the server sends.
class FaultyProxy
{
public:
    FaultyProxy(uint16_t serverPort, size_t bytesToServer, size_t bytesToClient, double delay = 0)
    {
        _listener = TcpListener::Listen({}, [=, state = _state](std::shared_ptr<TcpSocket> client) {
            MainQueue::Post([=] { // Connect() waits for the thread that runs this callback
                const auto relay = std::make_shared<Relay>(client, TcpSocket::Create(), delay, state);
                state->relays.push_back(relay);
                relay->toServer = {relay->client, relay->server, bytesToServer};
                relay->toClient = {relay->server, relay->client, bytesToClient};
                const bool mayForward = bytesToServer && bytesToClient;
                if (!mayForward || !relay->server->Connect({.port = serverPort})) return relay->CloseAfterDelay();
                relay->Forward(relay->toServer);
                relay->Forward(relay->toClient);
            });
        });
    }
    ~FaultyProxy() { _state->isOver = true; }
    uint16_t Port() const { return _listener->Port(); }

    void SetLag(double seconds) { _state->lag = seconds; } // of the game's time, for all that the server sends
    void Disconnect()
    {
        for (const auto& entry : std::exchange(_state->relays, {}))
            if (const auto relay = entry.lock()) relay->Disconnect();
    }

private:
    struct Relay;
    struct State
    {
        std::vector<std::weak_ptr<Relay>> relays; // for the main thread only
        std::atomic<double> lag = 0;
        bool isOver = false; // ends all waiting
    };
    struct Direction
    {
        std::shared_ptr<TcpSocket> from, to;
        size_t bytesLeft = 0;
        std::array<uint8_t, 65536> buffer{};
    };
    // The connections of one client. Sockets call back on worker threads.
    struct Relay : std::enable_shared_from_this<Relay>
    {
        Relay(std::shared_ptr<TcpSocket> client_, std::shared_ptr<TcpSocket> server_, double delay_,
              std::shared_ptr<State> state_)
            : client(std::move(client_)), server(std::move(server_)), delay(delay_), state(std::move(state_))
        {
        }
        void Forward(Direction& direction)
        {
            const auto room = std::span(direction.buffer).first(std::min(direction.bytesLeft, direction.buffer.size()));
            const bool isReceiving =
                direction.from->BeginReceive(room, [self = shared_from_this(), &direction](SocketResult received) {
                    if (received.error || !received.bytes) return self->Disconnect();
                    const double lag = self->state->lag;
                    if (&direction == &self->toServer || lag <= 0) return self->Send(direction, received.bytes);
                    MainQueue::Post(
                        [self, count = received.bytes, lag] { self->SendToClientAt(Clock::Time() + lag, count); });
                });
            if (!isReceiving) Disconnect();
        }
        void Send(Direction& direction, size_t count)
        {
            direction.bytesLeft -= count;
            const auto onSent = [self = shared_from_this(), &direction](SocketResult sent) {
                if (sent.error)
                    self->Disconnect();
                else if (!direction.bytesLeft)
                    self->CloseAfterDelay();
                else
                    self->Forward(direction);
            };
            if (!direction.to->BeginSend(std::span(direction.buffer).first(count), onSent)) Disconnect();
        }
        void SendToClientAt(double time, size_t count)
        {
            if (Clock::Time() >= time) return Send(toClient, count);
            if (!state->isOver) // tries again in the next frame
                MainQueue::Post([self = shared_from_this(), time, count] { self->SendToClientAt(time, count); });
        }
        void CloseAfterDelay()
        {
            if (delay <= 0) return Disconnect();
            MainQueue::Post([self = shared_from_this()] { self->DisconnectAt(Clock::Time() + self->delay); });
        }
        void DisconnectAt(double time)
        {
            if (Clock::Time() >= time || state->isOver) return Disconnect();
            MainQueue::Post([self = shared_from_this(), time] { self->DisconnectAt(time); });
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
        const std::shared_ptr<State> state;
        Direction toServer, toClient;
    };
    const std::shared_ptr<State> _state = std::make_shared<State>();
    std::unique_ptr<TcpListener> _listener;
};
}
