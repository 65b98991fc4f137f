#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <system_error>

namespace Platform
{
struct Endpoint
{
    uint32_t ip = 0x7F000001; // IPv4, first octet in the highest byte; default 127.0.0.1
    uint16_t port = 0;
};
uint32_t ParseIp(std::string_view text); // "127.0.0.1"; throws std::invalid_argument unless it is numeric

struct SocketResult
{
    size_t bytes = 0; // 0 after a receive without an error: the peer has closed its side
    std::error_code error;
    bool WouldBlock() const { return error == std::errc::operation_would_block; }
};

// A TCP connection over IPv4. All functions can be called from any thread. Each started operation completes exactly
// once, also after Close(). `done` runs on a worker thread, never inside the call that started it, and must keep the
// buffer alive.
class TcpSocket
{
public:
    using Done = std::function<void(SocketResult)>;

    static std::shared_ptr<TcpSocket> Create();
    static void Use(std::shared_ptr<TcpSocket> (*create)()); // for tests; null = real sockets

    virtual ~TcpSocket() = default;
    // Blocks until connected, failed or closed, at most `timeout` seconds. Works once per socket. Don't call it from
    // `done`.
    virtual bool Connect(Endpoint to, double timeout = 5) = 0;
    virtual bool Connected() const = 0; // until Close() or an error; a close by the peer doesn't count

    // At most one receive and one send may be pending at a time; `done` may start the next one. They return false if
    // refused: `done` never runs then. A send completes when all bytes are written or it has failed. An empty buffer is
    // refused.
    virtual bool BeginReceive(std::span<uint8_t> buffer, Done done) = 0;
    virtual bool BeginSend(std::span<const uint8_t> buffer, Done done) = 0;

    virtual SocketResult ReceiveNow(std::span<uint8_t> buffer) = 0; // only while no receive is pending
    virtual void Shutdown() = 0; // sent data still arrives, then the peer reads the end
    virtual void Close() = 0;
};

// Accepts connections until it is destroyed. `accepted` runs on a worker thread and may still run during the
// destructor.
class TcpListener
{
public:
    using Accepted = std::function<void(std::shared_ptr<TcpSocket>)>;
    // Port 0 = any free one; null on failure.
    static std::unique_ptr<TcpListener> Listen(Endpoint at, Accepted accepted);
    ~TcpListener();
    uint16_t Port() const;

private:
    struct State;
    explicit TcpListener(std::shared_ptr<State> state);
    std::shared_ptr<State> _state;
};
}
