#pragma once
#include "net/ProtocolTcpChannel.h"
#include "net/packets/CGLogin.h"
#include "net/packets/GCLogin.h"
#include <deque>
#include <map>
#include <set>

namespace DevServer
{
using namespace VuriZaz;

// A connected client. Derived classes are servers, with a handler for each kind of request. By itself, the class only
// does what a test tells it to.
class ClientConnection : ChannelReceiver
{
public:
    // `isScripted`: a test plays the server, so requests without a handler wait in Unanswered.
    ClientConnection(std::string name, std::shared_ptr<TcpSocket> socket, bool isScripted = true);
    ~ClientConnection() override;
    virtual void Welcome() {} // begins the conversation, once the client has connected
    bool IsGone() const { return _isGone; }

    template<class Record> void Send(const Record& record, uint8_t header = Record::Header)
    {
        SendBytes(Pack(record, header));
    }
    void SendBytes(std::vector<uint8_t> bytes) { _channel->InjectMessage(std::move(bytes)); } // as they are
    void SendByteByByte(const std::vector<uint8_t>& bytes); // to test that clients join the pieces
    void Disconnect()
    {
        _channel->DisconnectServer();
        _handlers.clear();
        _isGone = true;
    }

    // Handshake, time sync and key agreement. Everything after it is encrypted.
    void ShakeHands(std::function<void()> then);
    void SyncTime(); // repeats the time sync later
    void Ping()
    {
        Send(PacketGCPing{});
        ++_unansweredPings;
    }
    int UnansweredPings() const { return _unansweredPings; } // pings since the client last sent anything

    // Sets the handler of a kind of request: On<PacketCGPong>([](const PacketCGPong&) {}) or
    // On(&GameConnection::Login). Requests without one are dropped, and the first of each kind is logged; those for a
    // scripted server are recorded.
    template<class Request, class F> void On(F handler)
    {
        _handlers[Request::Header] = [handler](const IncomingPacket& packet) { handler(packet.As<Request>()); };
    }
    template<class V, class Request> void On(void (V::*handler)(const Request&))
    {
        On<Request>([this, handler](const Request& request) { (static_cast<V*>(this)->*handler)(request); });
    }
    template<class... Requests> void Ignore() { (_handlers.erase(Requests::Header), ...); } // removes the handlers
    template<class Request> void RecordOnly() { _handlers[Request::Header] = nullptr; }     // for tests
    std::deque<std::unique_ptr<IncomingPacket>> Unanswered; // the recorded requests, oldest first

    Lifetime Life;

private:
    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override;
    void OnDisconnect(bool) override { _isGone = true; } // after invalid data
    void AgreeOnKeys(std::function<void()> then);

    const std::shared_ptr<ProtocolTcpChannel> _channel;
    const bool _isScripted;
    // By the request's header; null = the request is recorded.
    std::map<uint8_t, std::function<void(const IncomingPacket&)>> _handlers;
    std::set<uint8_t> _loggedRequests; // kinds that had no handler
    bool _isGone = false;
    int _unansweredPings = 0;
};
}
