#pragma once
#include "net/ChannelCipher.h"
#include "net/ChannelEvent.h"
#include "net/Packet.h"
#include "runtime/Signal.h"
#include "web/TcpSocket.h"
#include <deque>

namespace VuriZaz
{
class GamePacket;

// Receives the packets and events of a channel, in order, on the main thread.
struct ChannelReceiver
{
    virtual ~ChannelReceiver() = default;
    virtual void OnConnect(bool /*isConnected*/) {} // after BeginConnect
    virtual void ProcessPacket(std::unique_ptr<IncomingPacket> packet) = 0;
    // `isRemote`: whether the other side has closed the connection. The channel itself calls this only after closing
    // because of invalid data or too much of it, with false.
    virtual void OnDisconnect(bool isRemote) = 0;
};

// A connection between a client and an account or game server, seen from one end. A worker thread decrypts received
// data, splits it into packets and queues them for the main thread. Packets are sent one at a time, and encrypted just
// before that, so that the cipher follows the order on the wire. Can't be used for a second connection.
class ProtocolTcpChannel : public std::enable_shared_from_this<ProtocolTcpChannel>
{
public:
    static constexpr size_t ReceiveBufferSize = MaxPacketSize;
    // The connection closes if more bytes than this wait to be handled, or to be sent.
    static constexpr size_t MaxWaitingBytes = 16 << 20; // 16 MB

    explicit ProtocolTcpChannel(std::string name) : _name(std::move(name)) {}
    ProtocolTcpChannel(std::string name, std::shared_ptr<TcpSocket> accepted) // the server's end
        : _name(std::move(name)), _isServer(true), _socket(std::move(accepted))
    {
    }

    // ---- main thread

    bool ConnectServer(Endpoint server); // blocks; then receives. False if it can't connect
    // The same on a worker thread; then calls OnConnect() of the receiver, if it's still set.
    void BeginConnect(Endpoint server);
    bool BeginReceive(); // for a server, once its receiver is set
    void SetReceiver(ChannelReceiver* receiver) { _receiver = receiver; }
    // Sets the keys, once. The cipher becomes active with PacketKeyAgreementCompleted.
    void CreateCipher(const Key128& key, const Key128& counter);
    // Sends a packet after those that wait already. `activatesCipher`: all later packets are encrypted.
    void InjectMessage(std::vector<uint8_t> packet, bool activatesCipher = false);
    bool ProcessSendQueue(); // sends waiting packets; false after a failure
    // True for a request that only asks to disconnect: null, or one without a header.
    static bool IsDisconnectRequest(const GamePacket* message);
    static bool IsDisconnectRequest(const IncomingPacket*) { return true; } // is never sent

    // ---- receiving manually, while no other receive is pending

    void ReceiveMessage();                                        // handles the received data; closes if there is none
    bool ReceiveInternalBuffer();                                 // only stores it; false if there is none
    size_t GetReceiveBufferSize() const { return _end - _begin; } // stored bytes that aren't a packet yet
    void SetReceiveBufferSize(size_t size); // also empties the buffer; ignored if it's larger already
    void Reset() { SetReceiveBufferSize(ReceiveBufferSize); }

    // ---- any thread

    void DisconnectServer();                                // without EventDisconnect and OnDisconnect()
    bool IsConnect() const { return _socket->Connected(); } // also after the server has closed its side
    bool CipherActive() const { return _cipher.Active(); }

    // Raised once, on the main thread, if the connection is lost without DisconnectServer(), also after invalid data.
    // `isRemote` is always true.
    Signal<void(bool /*isRemote*/)> EventDisconnect;

private:
    using PacketList = std::vector<std::unique_ptr<IncomingPacket>>;
    struct OutgoingPacket
    {
        std::vector<uint8_t> bytes;
        bool activatesCipher = false;
    };

    bool EndConnect(bool isReached);
    std::span<uint8_t> FreeSpace(); // for the next bytes
    void EndReceive(SocketResult result);
    void DecryptReceived(size_t bytes);
    bool HandleMessages(); // false if they have ended the connection
    void SplitPackets(PacketList& packets);
    void ActivateCipher();
    void CountUnhandledBytes(const PacketList& packets, size_t bytes);
    void Deliver(PacketList packets);
    void BeginSend(); // with _sendLock held
    bool IsWaitingForCipher() const;
    void EndSend(SocketResult result);
    void OnConnectionLost(std::string_view reason);
    void Fail(std::string_view reason, bool isLogged = false); // also closes the connection
    void RaiseEvent(ChannelEventType type, std::span<const uint8_t> packet = {}, std::string_view failure = {}) const;

    const std::string _name;
    const bool _isServer = false;
    const std::shared_ptr<TcpSocket> _socket = TcpSocket::Create();
    ChannelReceiver* _receiver = nullptr; // main thread, like _isConnecting
    bool _isConnecting = false;           // until the server's first packet; nothing is sent before it
    ChannelCipher _cipher;
    std::atomic<bool> _isLost = false; // closed by either side

    // Used by one receive at a time. The bytes from _begin to _end are received, but not decoded yet.
    std::vector<uint8_t> _received = std::vector<uint8_t>(ReceiveBufferSize);
    size_t _begin = 0, _end = 0;
    // Bytes of the packets that the main thread hasn't handled yet. Shared, as packets may outlive the channel.
    const std::shared_ptr<std::atomic<size_t>> _unhandledBytes = std::make_shared<std::atomic<size_t>>(0);

    std::mutex _sendLock; // for all below
    std::deque<OutgoingPacket> _sendQueue;
    size_t _queuedBytes = 0;         // in _sendQueue
    OutgoingPacket _packetBeingSent; // or the last one
    bool _isSending = false, _hasSendFailed = false;
};
}
