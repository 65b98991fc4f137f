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
    ~NetworkStream() override { CloseChannel(); }

    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override = 0;
    void OnDisconnect(bool isRemote) override = 0; // see ChannelReceiver; not called after Disconnect()
    virtual void OnConnectFailure() = 0;
    virtual void OnConnectSuccess() = 0;

    // Both close the old connection first. `address` is a numeric IP address.
    // Connect() blocks until it has called OnConnectSuccess() or OnConnectFailure(), which report the result. It always
    // returns true.
    virtual bool Connect(const std::string& address, uint16_t port);
    // Doesn't block. Reports the result in the same way, but in a later frame; for an invalid address at once.
    void BeginConnect(const std::string& address, uint16_t port);

    virtual void Disconnect() { CloseChannel(); } // without OnDisconnect()
    virtual void Dispose();                       // closes for good; calls OnDisconnect(false) if connected

    // Returns false if the packet can't be built or there is no channel. Later failures raise the channel's
    // EventDisconnect.
    template<class Request> bool Send(const Request& request) { return SendBytes(Pack(request)); }

    // Null before the first connection and after Dispose().
    const std::shared_ptr<ProtocolTcpChannel>& Channel() const { return _channel; }

private:
    void CloseChannel(); // without any notification
    std::optional<Endpoint> CreateChannel(const std::string& address, uint16_t port);
    void OnConnect(bool isConnected) override;
    bool SendBytes(std::vector<uint8_t> packet);

    const std::string _name;
    std::shared_ptr<ProtocolTcpChannel> _channel;
};
}
