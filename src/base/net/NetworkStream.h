#pragma once
#include "net/ProtocolTcpChannel.h"

namespace VuriZaz
{
// Base class of the sessions with a server. Each connection has a channel of its own; packets that are still waiting in
// an old one are dropped. Main thread.
class NetworkStream : ChannelReceiver
{
public:
    explicit NetworkStream(std::string name) : _name(std::move(name)) {} // "Login", "Game": for the log
    ~NetworkStream() override { Drop(); }
    virtual void Dispose(); // closes for good; calls OnDisconnect(false) if connected

    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override = 0;
    void OnDisconnect(bool isRemote) override = 0; // not called after Disconnect()
    virtual void OnConnectFailure() = 0;
    virtual void OnConnectSuccess() = 0;

    // Drops the old connection and blocks until one of the two functions above has run. Always returns true. Addresses
    // are numeric.
    virtual bool Connect(const std::string& address, uint16_t port);
    void BeginConnect(const std::string& address, uint16_t port); // doesn't block: they run in a later frame
    virtual void Disconnect() { Drop(); }

    // Returns false if the packet can't be built or there is no channel. Later failures raise the channel's
    // EventDisconnect.
    template<class Request> bool Send(const Request& request) { return SendBytes(Pack(request)); }

    // Null before the first connection and after Dispose().
    const std::shared_ptr<ProtocolTcpChannel>& Channel() const { return _channel; }

private:
    void Drop();
    std::optional<Endpoint> Renew(const std::string& address, uint16_t port);
    void OnConnect(bool isConnected) override { isConnected ? OnConnectSuccess() : OnConnectFailure(); }
    bool SendBytes(std::vector<uint8_t> packet);

    const std::string _name;
    std::shared_ptr<ProtocolTcpChannel> _channel;
};
}
