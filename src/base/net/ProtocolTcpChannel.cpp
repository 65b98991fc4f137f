#include "net/ProtocolTcpChannel.h"
#include "core/Log.h"
#include "net/GamePacket.h"
#include "net/PacketHeaderMap.h"
#include "runtime/Guard.h"
#include "runtime/MainQueue.h"
#include "runtime/Pool.h"

namespace VuriZaz
{
static constexpr size_t PacketOverhead = 64; // bytes of memory that a packet takes besides its own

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
    if (!_isLost.exchange(true) && IsConnect()) RaiseEvent(ChannelEventType::DisconnectServer);
    _socket->Shutdown();
    _socket->Close();
}

void ProtocolTcpChannel::OnConnectionLost(std::string_view reason)
{
    if (_isLost.exchange(true)) return;
    RaiseEvent(ChannelEventType::DisconnectServer, {}, reason);
    MainQueue::Post([self = shared_from_this()] { self->EventDisconnect(/*isRemote=*/true); });
}

// Reports the failure twice: as a lost connection, like any other, and then as closed by this side. The game's session
// keeps the first report, so that the player learns of it. The second one also reaches receivers that don't handle
// EventDisconnect.
void ProtocolTcpChannel::Fail(std::string_view reason, bool isLogged)
{
    if (!isLogged) Log::Error("{} Error: {}", _name, reason);
    OnConnectionLost(reason);
    if (IsConnect())
        MainQueue::Post([self = shared_from_this()] {
            if (self->_receiver) self->_receiver->OnDisconnect(/*isRemote=*/false);
        });
    DisconnectServer();
}

// ---- receiving

std::span<uint8_t> ProtocolTcpChannel::FreeSpace()
{
    // Moves the bytes that aren't decoded yet to the start of the buffer.
    std::copy(_received.begin() + ptrdiff_t(_begin), _received.begin() + ptrdiff_t(_end), _received.begin());
    _end -= _begin;
    _begin = 0;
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
    const auto buffer = FreeSpace();
    if (buffer.empty()) return true;
    const SocketResult result = _socket->ReceiveNow(buffer);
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
    PacketList packets;
    std::optional<std::string> failure;
    bool isLogged = false;
    const size_t begin = _begin;
    try
    {
        SplitPackets(packets);
        CountUnhandledBytes(packets, _begin - begin);
    }
    catch (const std::exception& e)
    {
        failure = e.what();
        isLogged = dynamic_cast<const UnknownPacket*>(&e);
    }
    Deliver(std::move(packets)); // also the packets before a failure
    if (failure) Fail(*failure, isLogged);
    return !failure;
}

// Counts the bytes as unhandled until the last of the packets is destroyed.
void ProtocolTcpChannel::CountUnhandledBytes(const PacketList& packets, size_t bytes)
{
    bytes += packets.size() * PacketOverhead;
    // All packets share this mark. Its deleter subtracts the bytes again.
    const std::shared_ptr<void> mark(nullptr, [total = _unhandledBytes, bytes](void*) { *total -= bytes; });
    for (const auto& packet : packets)
        packet->UnhandledMark = mark;
    const size_t total = *_unhandledBytes += bytes;
    if (total > MaxWaitingBytes) throw PacketError("More has arrived than anybody handles");
}

// Takes all complete packets out of the buffer.
void ProtocolTcpChannel::SplitPackets(PacketList& packets)
{
    const PacketHeaderMap& map = PacketHeaderMap::All();
    while (_begin < _end)
    {
        const auto received = std::span(_received).subspan(_begin, _end - _begin);
        auto [size, packet] = _isServer ? map.ParseRequest(received) : map.ParseResponse(received);
        if (!size && received.size() == _received.size()) throw PacketError("A packet longer than the receive buffer");
        if (!size) return;
        _begin += size;
        if (!packet) continue;
        RaiseEvent(ChannelEventType::ReceiveMessage, received.first(size));
        if (packet->OpCode == Opcode::HEADER_GC_KEY_AGREEMENT_COMPLETED && !_isServer) ActivateCipher();
        packets.push_back(std::move(packet));
    }
}

void ProtocolTcpChannel::ActivateCipher()
{
    if (!_cipher.Activate()) throw PacketError("The cipher is switched on without a key agreement");
    // The bytes after this packet are encrypted already, but were received before the cipher was active.
    _cipher.Decrypt(std::span(_received).subspan(_begin, _end - _begin));
    const std::lock_guard lock(_sendLock);
    if (!_isSending) BeginSend(); // packets that have waited for the cipher
}

// Hands the packets to the receiver on the main thread.
void ProtocolTcpChannel::Deliver(PacketList packets)
{
    if (packets.empty()) return;
    MainQueue::Post([self = shared_from_this(), packets = std::move(packets)]() mutable {
        self->_isConnecting = false;
        for (auto& packet : packets)
            Guard("ProcessPacket", [&] {
                if (self->_receiver) self->_receiver->ProcessPacket(std::move(packet));
            });
    });
}

// ---- sending

void ProtocolTcpChannel::InjectMessage(std::vector<uint8_t> packet, bool activatesCipher)
{
    if (packet.empty()) return Log::Error("{} Error: A request without bytes", _name);
    if (_isConnecting) return; // meant for the previous connection
    const std::lock_guard lock(_sendLock);
    if (_hasSendFailed) return;
    _queuedBytes += packet.size() + PacketOverhead;
    _sendQueue.push_back({std::move(packet), activatesCipher});
    if (!_isSending) BeginSend();
    if (_queuedBytes <= MaxWaitingBytes) return;
    _hasSendFailed = true;
    _sendQueue.clear();
    Fail("More is to be sent than anybody reads");
}

bool ProtocolTcpChannel::ProcessSendQueue()
{
    const std::lock_guard lock(_sendLock);
    if (!_isSending) BeginSend();
    return _isSending || !_hasSendFailed;
}

bool ProtocolTcpChannel::IsDisconnectRequest(const GamePacket* message) { return !message || message->OpCode() == 0; }

// The server decrypts everything that follows the client's key, so the next packet must wait until the cipher is
// active.
bool ProtocolTcpChannel::IsWaitingForCipher() const
{
    const std::vector<uint8_t>& last = _packetBeingSent.bytes;
    const bool hasSentKey = !_isServer && !last.empty() && last[0] == Opcode::HEADER_CG_KEY_AGREEMENT;
    return hasSentKey && !CipherActive();
}

void ProtocolTcpChannel::BeginSend()
{
    if (_hasSendFailed || _sendQueue.empty()) return;
    if (IsWaitingForCipher()) return;
    _packetBeingSent = std::move(_sendQueue.front());
    _sendQueue.pop_front();
    _queuedBytes -= _packetBeingSent.bytes.size() + PacketOverhead;
    RaiseEvent(ChannelEventType::SendMessage, _packetBeingSent.bytes);
    _cipher.Encrypt(_packetBeingSent.bytes);
    if (_packetBeingSent.activatesCipher) _cipher.Activate();
    _isSending = _socket->BeginSend(_packetBeingSent.bytes,
                                    [self = shared_from_this()](SocketResult result) { self->EndSend(result); });
    if (_isSending) return;
    _hasSendFailed = true; // the cipher has advanced, so later packets would arrive as garbage
    OnConnectionLost("Nothing can be sent any more");
}

void ProtocolTcpChannel::EndSend(SocketResult result)
{
    const std::lock_guard lock(_sendLock);
    _isSending = false;
    _hasSendFailed |= bool(result.error);
    if (_hasSendFailed)
        OnConnectionLost(result.error.message());
    else
        BeginSend();
}
}
