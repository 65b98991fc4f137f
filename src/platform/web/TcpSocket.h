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
    uint32_t ip = 0x7F000001; // IPv4, the first part highest: this machine
    uint16_t port = 0;
};
uint32_t ParseIp(std::string_view text); // "127.0.0.1"; throws std::invalid_argument for all but numeric addresses

struct SocketResult
{
    size_t bytes = 0; // received: 0 without error says that the peer has closed its side
    std::error_code error;
    bool WouldBlock() const { return error == std::errc::operation_would_block; }
};

// One TCP connection over IPv4; all calls from any thread. What was started completes exactly once, also after a close,
// on a worker thread and never inside the call that started it. `done` must itself keep the buffer alive.
class TcpSocket
{
public:
    using Done = std::function<void(SocketResult)>;

    static std::shared_ptr<TcpSocket> Create();
    static void Use(std::shared_ptr<TcpSocket> (*create)()); // for tests; none = the machine's sockets

    virtual ~TcpSocket() = default;
    // Once; blocks, at most `limit` seconds, until then or a close; false after a close. Not from inside a `done`.
    virtual bool Connect(Endpoint to, double limit = 5) = 0;
    virtual bool Connected() const = 0; // until our close or an error; the peer's close doesn't count

    // At most one of each is outstanding, the next may start inside `done`. False: refused, `done` never runs. A send
    // completes when all is written or has failed. Buffers aren't empty.
    virtual bool BeginReceive(std::span<uint8_t> buffer, Done done) = 0;
    virtual bool BeginSend(std::span<const uint8_t> buffer, Done done) = 0;

    virtual SocketResult ReceiveNow(std::span<uint8_t> buffer) = 0; // only while no receive is outstanding
    virtual void Shutdown() = 0;                                    // what was sent still arrives; the peer reads the end
    virtual void Close() = 0;
};

// Waits for connections until it is destroyed. `accepted` runs on a worker thread, maybe still while it is destroyed.
class TcpListener
{
public:
    using Accepted = std::function<void(std::shared_ptr<TcpSocket>)>;
    static std::unique_ptr<TcpListener> Listen(Endpoint at, Accepted accepted); // port 0: any free one. None if it can't
    ~TcpListener();
    uint16_t Port() const;

private:
    struct State;
    explicit TcpListener(std::shared_ptr<State> state);
    std::shared_ptr<State> _state;
};
}
