#include "net/NetworkStream.h"
#include "core/Log.h"

namespace VuriZaz
{
bool NetworkStream::Connect(const std::string& address, uint16_t port)
{
    if (const auto server = CreateChannel(address, port)) OnConnect(_channel->ConnectServer(*server));
    return true; // also after a failure, which OnConnectFailure() has reported
}

void NetworkStream::BeginConnect(const std::string& address, uint16_t port)
{
    if (const auto server = CreateChannel(address, port)) _channel->BeginConnect(*server);
}

void NetworkStream::OnConnect(bool isConnected)
{
    if (isConnected)
        OnConnectSuccess();
    else
        OnConnectFailure();
}

// Replaces the channel and returns the server's endpoint. If the address is invalid, calls OnConnectFailure() and
// returns nothing.
std::optional<Endpoint> NetworkStream::CreateChannel(const std::string& address, uint16_t port)
{
    Disconnect();
    _channel = std::make_shared<ProtocolTcpChannel>(_name);
    _channel->SetReceiver(this);
    try
    {
        return Endpoint{ParseIp(address), port};
    }
    catch (const std::invalid_argument& invalid)
    {
        Log::Error("NetworkStream.Connect({}) - {}", _name, invalid.what());
        OnConnectFailure();
        return {};
    }
}

void NetworkStream::CloseChannel()
{
    if (!_channel) return;
    _channel->SetReceiver(nullptr);
    _channel->EventDisconnect.RemoveAll();
    _channel->DisconnectServer();
}

void NetworkStream::Dispose()
{
    const bool wasConnected = _channel && _channel->IsConnect();
    CloseChannel();
    _channel = nullptr;
    if (wasConnected) OnDisconnect(/*isRemote=*/false);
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
