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

// Gets what a channel has for its stream: on the main thread, in the order in which it happened.
struct ChannelReceiver
{
    virtual ~ChannelReceiver() = default;
    virtual void OnConnect(bool /*isConnected*/) {} // after BeginConnect
    virtual void ProcessPacket(std::unique_ptr<IncomingPacket> packet) = 0;
    virtual void OnDisconnect(bool isRemote) = 0; // false: the channel has closed itself for what arrived
};

// One connection between a client and an account or game server, either end. A worker thread deciphers, cuts and decodes what arrives; requests leave one
// at a time, each enciphered when its turn comes, so the cipher follows the order on the wire. For one connection only.
class ProtocolTcpChannel : public std::enable_shared_from_this<ProtocolTcpChannel>
{
public:
    static constexpr size_t ReceiveBufferSize = LongestPacket;
    static constexpr size_t MostWaiting = 16 << 20; // bytes, received or to be sent; the connection ends when there are more

    explicit ProtocolTcpChannel(std::string name) : _name(std::move(name)) {}
    ProtocolTcpChannel(std::string name, std::shared_ptr<TcpSocket> accepted) : _name(std::move(name)), _isServer(true), _socket(std::move(accepted)) {}

    // Main thread.
    bool ConnectServer(Endpoint server); // blocks; then receives
    void BeginConnect(Endpoint server);  // the same on a worker thread; the receiver hears of it, unless we have given up
    bool BeginReceive();                 // for a server, once its receiver is set
    void SetReceiver(ChannelReceiver* receiver) { _receiver = receiver; }
    void CreateCipher(const Key128& key, const Key128& counter);                  // once; goes on with the server's word about it
    void InjectMessage(std::vector<uint8_t> packet, bool switchesCipher = false); // true: this is that word
    bool ProcessSendQueue();                                                      // goes on with what waits; false: nothing can be sent any more
    static bool IsDisconnectRequest(const GamePacket* message);                   // none, or one without a header
    static bool IsDisconnectRequest(const IncomingPacket*) { return true; }       // no request at all

    // For who receives by hand, while no other receive is outstanding.
    void ReceiveMessage();                                        // takes what has arrived; closes if that is nothing
    bool ReceiveInternalBuffer();                                 // only keeps it; false if it is nothing
    size_t GetReceiveBufferSize() const { return _end - _begin; } // kept bytes that aren't a packet yet
    void SetReceiveBufferSize(size_t size);                       // empties the buffer, unless it is larger
    void Reset() { SetReceiveBufferSize(ReceiveBufferSize); }

    // Any thread.
    void DisconnectServer();                                // tells nobody
    bool IsConnect() const { return _socket->Connected(); } // also after the server has closed its side
    bool CipherActive() const { return _cipher.Active(); }

    // Once, on the main thread, when the connection is lost and we haven't closed it.
    Signal<void(bool /*isRemote*/)> EventDisconnect;

private:
    struct Outgoing
    {
        std::vector<uint8_t> bytes;
        bool switchesCipher;
    };
    bool EndConnect(bool isReached);
    std::span<uint8_t> Room(); // for the next bytes
    void EndReceive(SocketResult result);
    void Keep(size_t bytes);
    bool HandleMessages(); // false: the connection has ended for them
    void Cut(std::vector<std::unique_ptr<IncomingPacket>>& arrived);
    void Count(const std::vector<std::unique_ptr<IncomingPacket>>& arrived, size_t bytes);
    void Deliver(std::vector<std::unique_ptr<IncomingPacket>> arrived);
    void BeginSend(); // with the lock held
    void EndSend(SocketResult result);
    void Lose(std::string_view why);
    void Fail(std::string_view why, bool isLogged = false); // closes, too
    void Tell(ChannelMoment moment, std::span<const uint8_t> packet = {}, std::string_view failure = {}) const;

    const std::string _name;
    const bool _isServer = false;
    const std::shared_ptr<TcpSocket> _socket = TcpSocket::Create();
    ChannelReceiver* _receiver = nullptr; // main thread, like the next
    bool _isConnecting = false;           // until the server has spoken: it begins
    ChannelCipher _cipher;
    std::atomic<bool> _lost = false;

    // One receive at a time touches these: received and not yet decoded are the bytes from _begin to _end.
    std::vector<uint8_t> _received = std::vector<uint8_t>(ReceiveBufferSize);
    size_t _begin = 0, _end = 0;
    const std::shared_ptr<std::atomic<size_t>> _unhandled = std::make_shared<std::atomic<size_t>>(0); // bytes; packets may outlive us

    std::mutex _sendLock;
    std::deque<Outgoing> _toSend;
    size_t _unsent = 0; // bytes of these
    Outgoing _leaving;
    bool _sending = false, _sendFailed = false;
};
}
