#include "net/NetworkStream.h"
#include "core/Log.h"

namespace VuriZaz
{
bool NetworkStream::Connect(const std::string& address, uint16_t port)
{
    if (const auto server = Renew(address, port)) OnConnect(_channel->ConnectServer(*server));
    return true;
}

void NetworkStream::BeginConnect(const std::string& address, uint16_t port)
{
    if (const auto server = Renew(address, port)) _channel->BeginConnect(*server);
}

// Creates a new channel and returns the server's endpoint. If the address is invalid, calls OnConnectFailure() and
// returns nothing.
std::optional<Endpoint> NetworkStream::Renew(const std::string& address, uint16_t port)
{
    Disconnect();
    _channel = std::make_shared<ProtocolTcpChannel>(_name);
    _channel->SetReceiver(this);
    try
    {
        return Endpoint{ParseIp(address), port};
    }
    catch (const std::invalid_argument& wrong)
    {
        Log::Error("NetworkStream.Connect({}) - {}", _name, wrong.what());
        OnConnectFailure();
        return {};
    }
}

void NetworkStream::Drop()
{
    if (!_channel) return;
    _channel->SetReceiver(nullptr);
    _channel->EventDisconnect.RemoveAll();
    _channel->DisconnectServer();
}

void NetworkStream::Dispose()
{
    const bool connected = _channel && _channel->IsConnect();
    Drop();
    _channel = nullptr;
    if (connected) OnDisconnect(false);
}

bool NetworkStream::SendBytes(std::vector<uint8_t> packet)
{
    if (packet.empty()) return false; // logged where it was packed
    if (!_channel)
    {
        Log::Error("NetworkStream.Send({}) - No channel", _name);
        return false;
    }
    _channel->InjectMessage(std::move(packet));
    return true;
}
}
