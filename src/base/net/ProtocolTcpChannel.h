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
    virtual void OnDisconnect(bool isRemote) = 0; // false: the channel has closed itself because of invalid data
};

// One end of a connection between a client and an account or game server. A worker thread decrypts, splits and decodes
// received data. Packets are sent one at a time, and encrypted just before that, so that the cipher follows the order
// on the wire. Can't be used for a second connection.
class ProtocolTcpChannel : public std::enable_shared_from_this<ProtocolTcpChannel>
{
public:
    static constexpr size_t ReceiveBufferSize = MaxPacketSize;
    // Bytes, received or to be sent; the connection closes if there are more.
    static constexpr size_t MostWaiting = 16 << 20;

    explicit ProtocolTcpChannel(std::string name) : _name(std::move(name)) {}
    ProtocolTcpChannel(std::string name, std::shared_ptr<TcpSocket> accepted)
        : _name(std::move(name)), _isServer(true), _socket(std::move(accepted))
    {
    }

    // Main thread.
    bool ConnectServer(Endpoint server); // blocks; then receives
    // The same on a worker thread; then calls OnConnect() of the receiver, if it's still set.
    void BeginConnect(Endpoint server);
    bool BeginReceive(); // for a server, once its receiver is set
    void SetReceiver(ChannelReceiver* receiver) { _receiver = receiver; }
    // Only once; takes effect with PacketKeyAgreementCompleted.
    void CreateCipher(const Key128& key, const Key128& counter);
    // `switchesCipher`: encrypts all later packets.
    void InjectMessage(std::vector<uint8_t> packet, bool switchesCipher = false);
    bool ProcessSendQueue();                                    // sends waiting packets; false after a failure
    static bool IsDisconnectRequest(const GamePacket* message); // null, or one without a header
    static bool IsDisconnectRequest(const IncomingPacket*) { return true; } // a received packet isn't a request

    // For receiving manually, while no other receive is pending.
    void ReceiveMessage();                                        // handles the received data; closes if there is none
    bool ReceiveInternalBuffer();                                 // only stores it; false if there is none
    size_t GetReceiveBufferSize() const { return _end - _begin; } // stored bytes that aren't a packet yet
    void SetReceiveBufferSize(size_t size); // also empties the buffer; ignored if it's larger already
    void Reset() { SetReceiveBufferSize(ReceiveBufferSize); }

    // Any thread.
    void DisconnectServer();                                // without EventDisconnect and OnDisconnect()
    bool IsConnect() const { return _socket->Connected(); } // also after the server has closed its side
    bool CipherActive() const { return _cipher.Active(); }

    // Raised once, on the main thread, if the connection is lost without DisconnectServer().
    Signal<void(bool /*isRemote*/)> EventDisconnect;

private:
    struct Outgoing
    {
        std::vector<uint8_t> bytes;
        bool switchesCipher;
    };
    bool EndConnect(bool isReached);
    std::span<uint8_t> FreeSpace(); // for the next bytes
    void EndReceive(SocketResult result);
    void DecryptReceived(size_t bytes);
    bool HandleMessages(); // false if they have ended the connection
    void SplitPackets(std::vector<std::unique_ptr<IncomingPacket>>& arrived);
    void Count(const std::vector<std::unique_ptr<IncomingPacket>>& arrived, size_t bytes);
    void Deliver(std::vector<std::unique_ptr<IncomingPacket>> arrived);
    void BeginSend(); // with _sendLock held
    void EndSend(SocketResult result);
    void OnConnectionLost(std::string_view why);
    void Fail(std::string_view why, bool isLogged = false); // also closes the connection
    void RaiseEvent(ChannelEventType type, std::span<const uint8_t> packet = {}, std::string_view failure = {}) const;

    const std::string _name;
    const bool _isServer = false;
    const std::shared_ptr<TcpSocket> _socket = TcpSocket::Create();
    ChannelReceiver* _receiver = nullptr; // main thread, like _isConnecting
    bool _isConnecting = false;           // until the server's first packet, which has to come first
    ChannelCipher _cipher;
    std::atomic<bool> _lost = false;

    // Used by one receive at a time. The bytes from _begin to _end are received, but not decoded yet.
    std::vector<uint8_t> _received = std::vector<uint8_t>(ReceiveBufferSize);
    size_t _begin = 0, _end = 0;
    // Bytes; packets may outlive the channel.
    const std::shared_ptr<std::atomic<size_t>> _unhandled = std::make_shared<std::atomic<size_t>>(0);

    std::mutex _sendLock;
    std::deque<Outgoing> _toSend;
    size_t _unsent = 0; // bytes in _toSend
    Outgoing _leaving;
    bool _sending = false, _sendFailed = false;
};
}
