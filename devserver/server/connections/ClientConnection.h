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

// A connected client. Derived classes answer its requests; the class itself only does what a test tells it to.
class ClientConnection : ChannelReceiver
{
public:
    ClientConnection(std::string name, std::shared_ptr<TcpSocket> socket, bool isScripted = true);
    ~ClientConnection() override;
    virtual void Welcome() {}
    bool IsGone() const { return _gone; }

    template<class Record> void Send(const Record& record, uint8_t header = Record::Header)
    {
        SendBytes(Pack(record, header));
    }
    void SendBytes(std::vector<uint8_t> bytes) { _channel->InjectMessage(std::move(bytes)); } // as they are
    void SendSlowly(const std::vector<uint8_t>& bytes);                                       // one byte at a time
    void Cut()
    {
        _channel->DisconnectServer();
        _answers.clear();
        _gone = true;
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

    // Sets the answer to a kind of request. Without one, requests wait in Unanswered if a test plays the server;
    // otherwise they are dropped, and the first of each kind is logged. `Leave<PacketCGPong>()` puts pongs into
    // Unanswered in any case.
    template<class Request, class F> void On(F answer)
    {
        _answers[Request::Header] = [answer](const IncomingPacket& packet) { answer(packet.As<Request>()); };
    }
    template<class V, class Request> void On(void (V::*answer)(const Request&))
    {
        On<Request>([this, answer](const Request& request) { (static_cast<V*>(this)->*answer)(request); });
    }
    template<class Request> void Leave() { _answers[Request::Header] = nullptr; }
    template<class... Requests> void Refuse() { (_answers.erase(Requests::Header), ...); }
    std::deque<std::unique_ptr<IncomingPacket>> Unanswered;

    Lifetime Life;

private:
    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override;
    void OnDisconnect(bool) override { _gone = true; }
    void AgreeOnKeys(std::function<void()> then);

    const std::shared_ptr<ProtocolTcpChannel> _channel;
    const bool _isScripted;
    std::map<uint8_t, std::function<void(const IncomingPacket&)>> _answers;
    std::set<uint8_t> _unknown; // kinds of requests that have been logged
    bool _gone = false;
    int _unansweredPings = 0;
};
}
