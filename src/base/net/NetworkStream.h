#pragma once
#include "net/ProtocolTcpChannel.h"

namespace VuriZaz
{
// One side of a conversation with a server; the sessions derive from it. Each connect gets a channel of its own, and what an
// old one still had for us is dropped. Main thread.
class NetworkStream : ChannelReceiver
{
public:
    explicit NetworkStream(std::string name) : _name(std::move(name)) {} // "Login", "Game": for the log
    ~NetworkStream() override { Drop(); }
    virtual void Dispose(); // closes for good; a connected stream hears OnDisconnect(false)

    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override = 0;
    void OnDisconnect(bool isRemote) override = 0; // not after our own Disconnect
    virtual void OnConnectFailure() = 0;
    virtual void OnConnectSuccess() = 0;

    // Drops the old connection and blocks until one of the two above has run; always true. Addresses are numeric.
    virtual bool Connect(const std::string& address, uint16_t port);
    void BeginConnect(const std::string& address, uint16_t port); // no frame waits for it: they run in a later one
    virtual void Disconnect() { Drop(); }

    // False only if the request can't be made. A failure on the way arrives as the channel's EventDisconnect.
    template<class Request> bool Send(const Request& request) { return SendBytes(Pack(request)); }

    const std::shared_ptr<ProtocolTcpChannel>& Channel() const { return _channel; } // none before the first connect and after Dispose

private:
    void Drop();
    std::optional<Endpoint> Renew(const std::string& address, uint16_t port);
    void OnConnect(bool isConnected) override { isConnected ? OnConnectSuccess() : OnConnectFailure(); }
    bool SendBytes(std::vector<uint8_t> packet);

    const std::string _name;
    std::shared_ptr<ProtocolTcpChannel> _channel;
};
}
