#include "net/NetworkStream.h"
#include "core/Log.h"

namespace VuriZaz
{
bool NetworkStream::Connect(const std::string& address, uint16_t port)
{
    Disconnect();
    _channel = std::make_shared<ProtocolTcpChannel>(_name);
    _channel->SetReceiver(this);
    bool connected = false;
    try
    {
        connected = _channel->ConnectServer({ParseIp(address), port});
    }
    catch (const std::invalid_argument& wrong)
    {
        Log::Error("NetworkStream.Connect({}) - {}", _name, wrong.what());
    }
    connected ? OnConnectSuccess() : OnConnectFailure();
    return true;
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
