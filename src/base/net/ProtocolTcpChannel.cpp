#include "net/ProtocolTcpChannel.h"
#include "core/Log.h"
#include "net/GamePacket.h"
#include "net/PacketHeaderMap.h"
#include "runtime/Guard.h"
#include "runtime/MainQueue.h"
#include "runtime/Pool.h"

namespace VuriZaz
{
static constexpr size_t WeightOfPacket = 64; // bytes of memory that even the shortest packet takes

Signal<void(const ChannelEvent&)>& ChannelEvent::Raised()
{
    // Never destroyed, as socket threads may run until the program ends.
    static auto& signal = *new Signal<void(const ChannelEvent&)>;
    return signal;
}

void ProtocolTcpChannel::RaiseEvent(ChannelEventType type, std::span<const uint8_t> packet,
                                    std::string_view failure) const
{
    if (!_isServer) ChannelEvent::Raised()({_name, type, packet, CipherActive(), failure});
}

bool ProtocolTcpChannel::ConnectServer(Endpoint server)
{
    RaiseEvent(ChannelEventType::BeginConnectServer);
    return EndConnect(_socket->Connect(server));
}

void ProtocolTcpChannel::BeginConnect(Endpoint server)
{
    RaiseEvent(ChannelEventType::BeginConnectServer);
    _isConnecting = true;
    Pool::Queue([self = shared_from_this(), server] {
        const bool isReached = self->_socket->Connect(server);
        MainQueue::Post([self, isReached] {
            if (self->_receiver) self->_receiver->OnConnect(self->EndConnect(isReached));
        });
    });
}

bool ProtocolTcpChannel::EndConnect(bool isReached)
{
    const bool connected = isReached && BeginReceive();
    RaiseEvent(connected ? ChannelEventType::ConnectServerSuccess : ChannelEventType::ConnectServerFail);
    return connected;
}

void ProtocolTcpChannel::CreateCipher(const Key128& key, const Key128& counter)
{
    if (!_cipher.Create(key, counter)) Fail("A second key agreement");
}

void ProtocolTcpChannel::DisconnectServer()
{
    if (!_lost.exchange(true) && IsConnect()) RaiseEvent(ChannelEventType::DisconnectServer);
    _socket->Shutdown();
    _socket->Close();
}

void ProtocolTcpChannel::OnConnectionLost(std::string_view why)
{
    if (_lost.exchange(true)) return;
    RaiseEvent(ChannelEventType::DisconnectServer, {}, why);
    MainQueue::Post([self = shared_from_this()] { self->EventDisconnect(true); });
}

void ProtocolTcpChannel::Fail(std::string_view why, bool isLogged)
{
    if (!isLogged) Log::Error("{} Error: {}", _name, why);
    OnConnectionLost(why);
    if (IsConnect())
        MainQueue::Post([self = shared_from_this()] {
            if (self->_receiver) self->_receiver->OnDisconnect(false);
        });
    DisconnectServer();
}

// ---- receiving

std::span<uint8_t> ProtocolTcpChannel::FreeSpace()
{
    std::copy(_received.begin() + ptrdiff_t(_begin), _received.begin() + ptrdiff_t(_end), _received.begin());
    _end -= std::exchange(_begin, 0);
    return std::span(_received).subspan(_end);
}

void ProtocolTcpChannel::DecryptReceived(size_t bytes)
{
    _cipher.Decrypt(std::span(_received).subspan(_end, bytes));
    _end += bytes;
}

bool ProtocolTcpChannel::BeginReceive()
{
    return _socket->BeginReceive(FreeSpace(),
                                 [self = shared_from_this()](SocketResult result) { self->EndReceive(result); });
}

void ProtocolTcpChannel::EndReceive(SocketResult result)
{
    if (result.error || !result.bytes) return OnConnectionLost("The server has closed the connection");
    DecryptReceived(result.bytes);
    if (HandleMessages() && !BeginReceive()) OnConnectionLost("The connection is closed");
}

void ProtocolTcpChannel::ReceiveMessage()
{
    if (!ReceiveInternalBuffer() || !HandleMessages()) DisconnectServer();
}

bool ProtocolTcpChannel::ReceiveInternalBuffer()
{
    const auto room = FreeSpace();
    if (room.empty()) return true;
    const SocketResult result = _socket->ReceiveNow(room);
    if (result.error && !result.WouldBlock()) OnConnectionLost(result.error.message());
    if (result.error || !result.bytes) return false;
    DecryptReceived(result.bytes);
    return true;
}

void ProtocolTcpChannel::SetReceiveBufferSize(size_t size)
{
    if (_received.size() > size) return;
    _received.assign(size, 0);
    _begin = _end = 0;
}

bool ProtocolTcpChannel::HandleMessages()
{
    std::vector<std::unique_ptr<IncomingPacket>> arrived;
    std::optional<std::string> failed;
    bool isLogged = false;
    const size_t begin = _begin;
    try
    {
        SplitPackets(arrived);
        Count(arrived, _begin - begin);
    }
    catch (const std::exception& failure)
    {
        failed = failure.what();
        isLogged = dynamic_cast<const UnknownPacket*>(&failure);
    }
    Deliver(std::move(arrived)); // also the packets before a failure
    if (failed) Fail(*failed, isLogged);
    return !failed;
}

void ProtocolTcpChannel::Count(const std::vector<std::unique_ptr<IncomingPacket>>& arrived, size_t bytes)
{
    bytes += arrived.size() * WeightOfPacket;
    const std::shared_ptr<void> counted(nullptr, [unhandled = _unhandled, bytes](void*) { *unhandled -= bytes; });
    for (const auto& packet : arrived)
        packet->Counted = counted;
    if ((*_unhandled += bytes) > MostWaiting) throw PacketError("More has arrived than anybody handles");
}

void ProtocolTcpChannel::SplitPackets(std::vector<std::unique_ptr<IncomingPacket>>& arrived)
{
    while (_begin < _end)
    {
        const auto waiting = std::span(_received).subspan(_begin, _end - _begin);
        auto [size, packet] =
            _isServer ? PacketHeaderMap::All().ParseRequest(waiting) : PacketHeaderMap::All().ParseResponse(waiting);
        if (!size && waiting.size() == _received.size()) throw PacketError("A packet longer than the receive buffer");
        if (!size) return;
        _begin += size;
        if (!packet) continue;
        RaiseEvent(ChannelEventType::ReceiveMessage, waiting.first(size));
        if (packet->OpCode == Opcode::HEADER_GC_KEY_AGREEMENT_COMPLETED && !_isServer)
        {
            if (!_cipher.Activate()) throw PacketError("The cipher is switched on without a key agreement");
            // Encrypted bytes that arrived together with it.
            _cipher.Decrypt(std::span(_received).subspan(_begin, _end - _begin));
            const std::lock_guard hold(_sendLock);
            if (!_sending) BeginSend(); // packets that have waited for the cipher
        }
        arrived.push_back(std::move(packet));
    }
}

void ProtocolTcpChannel::Deliver(std::vector<std::unique_ptr<IncomingPacket>> arrived)
{
    if (arrived.empty()) return;
    MainQueue::Post([self = shared_from_this(), arrived = std::move(arrived)]() mutable {
        self->_isConnecting = false;
        for (auto& packet : arrived)
            Guard("ProcessPacket", [&] {
                if (self->_receiver) self->_receiver->ProcessPacket(std::move(packet));
            });
    });
}

// ---- sending

void ProtocolTcpChannel::InjectMessage(std::vector<uint8_t> packet, bool switchesCipher)
{
    if (packet.empty()) return Log::Error("{} Error: A request without bytes", _name);
    if (_isConnecting) return; // meant for the previous connection
    const std::lock_guard hold(_sendLock);
    if (_sendFailed) return;
    _unsent += packet.size() + WeightOfPacket;
    _toSend.push_back({std::move(packet), switchesCipher});
    if (!_sending) BeginSend();
    if (_unsent <= MostWaiting) return;
    _sendFailed = true;
    _toSend.clear();
    Fail("More is to be sent than anybody reads");
}

bool ProtocolTcpChannel::ProcessSendQueue()
{
    const std::lock_guard hold(_sendLock);
    if (!_sending) BeginSend();
    return _sending || !_sendFailed;
}

bool ProtocolTcpChannel::IsDisconnectRequest(const GamePacket* message) { return !message || message->OpCode() == 0; }

void ProtocolTcpChannel::BeginSend()
{
    if (_sendFailed || _toSend.empty()) return;
    // The server decrypts everything after the client's key, so the next packet waits until the cipher is active.
    const bool isKeyGone =
        !_isServer && !_leaving.bytes.empty() && _leaving.bytes[0] == Opcode::HEADER_CG_KEY_AGREEMENT;
    if (isKeyGone && !CipherActive()) return;
    _leaving = std::move(_toSend.front());
    _toSend.pop_front();
    _unsent -= _leaving.bytes.size() + WeightOfPacket;
    RaiseEvent(ChannelEventType::SendMessage, _leaving.bytes);
    _cipher.Encrypt(_leaving.bytes);
    if (_leaving.switchesCipher) _cipher.Activate();
    _sending =
        _socket->BeginSend(_leaving.bytes, [self = shared_from_this()](SocketResult result) { self->EndSend(result); });
    if (_sending) return;
    _sendFailed = true; // the cipher has advanced, so later packets would arrive as garbage
    OnConnectionLost("Nothing can be sent any more");
}

void ProtocolTcpChannel::EndSend(SocketResult result)
{
    const std::lock_guard hold(_sendLock);
    _sending = false;
    _sendFailed |= bool(result.error);
    if (_sendFailed)
        OnConnectionLost(result.error.message());
    else
        BeginSend();
}
}
