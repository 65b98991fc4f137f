#pragma once
#include "net/ProtocolTcpChannel.h"
#include "net/packets/CGLogin.h"
#include "net/packets/GCLogin.h"
#include <map>
#include <set>

namespace DevServer
{
using namespace VuriZaz;

// A connected client. Derived classes are servers, with a handler for each kind of request.
class ClientConnection : ChannelReceiver
{
public:
    ClientConnection(std::string name, std::shared_ptr<TcpSocket> socket);
    ~ClientConnection() override;
    virtual void Welcome() {} // begins the conversation, once the client has connected
    bool IsGone() const { return _isGone; }

    template<class Record> void Send(const Record& record, uint8_t header = Record::Header)
    {
        SendBytes(Pack(record, header));
    }
    void SendBytes(std::vector<uint8_t> bytes) { _channel->InjectMessage(std::move(bytes)); } // as they are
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
    // On(&GameConnection::Login). Requests without one go to HandleUnexpected().
    template<class Request, class F> void On(F handler)
    {
        _handlers[Request::Header] = [handler](const IncomingPacket& packet) { handler(packet.As<Request>()); };
    }
    template<class V, class Request> void On(void (V::*handler)(const Request&))
    {
        On<Request>([this, handler](const Request& request) { (static_cast<V*>(this)->*handler)(request); });
    }
    template<class... Requests> void RemoveHandlers() { (_handlers.erase(Requests::Header), ...); }

    Lifetime Life;

protected:
    virtual void HandleUnexpected(std::unique_ptr<IncomingPacket> request); // drops it, and logs the first of each kind

private:
    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override;
    void OnDisconnect(bool) override { _isGone = true; } // after invalid data
    void AgreeOnKeys(std::function<void()> then);

    const std::shared_ptr<ProtocolTcpChannel> _channel;
    std::map<uint8_t, std::function<void(const IncomingPacket&)>> _handlers; // by the request's header
    std::set<uint8_t> _loggedRequests;                                       // kinds that had no handler
    bool _isGone = false;
    int _unansweredPings = 0;
};
}
