#include "web/TcpSocket.h"
#include "log/Log.h"
#include "runtime/Guard.h"
#include <asio/connect.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/steady_timer.hpp>
#include <fmt/format.h>
#include <future>
#include <thread>

namespace Platform
{
using asio::ip::tcp;

namespace
{
// A single thread serves all sockets. The context is never freed: sockets may outlive every static.
asio::io_context& WorkerContext()
{
    static auto& context = *new asio::io_context(1);
    static const auto work = asio::make_work_guard(context); // lets it run while there is nothing to do
    static struct Thread
    {
        ~Thread()
        {
            context.stop();
            thread.join();
        }
        std::thread thread{[] { context.run(); }};
    } thread;
    return context;
}

// Converts Asio's error to a system error, which compares with std::errc. The peer's close is no error.
std::error_code ToSystemError(std::error_code error)
{
    if (!error || error == asio::error::eof) return {};
    return std::error_code(error.value(), std::system_category());
}

tcp::endpoint ToAsio(Endpoint e) { return {asio::ip::address_v4(e.ip), e.port}; }

class MachineSocket final : public TcpSocket, public std::enable_shared_from_this<MachineSocket>
{
public:
    explicit MachineSocket(tcp::socket socket) : _socket(std::move(socket)), _connected(_socket.is_open())
    {
        DisableDelay();
    }

    bool Connect(Endpoint to, double timeout) override
    {
        const auto promise = std::make_shared<std::promise<std::error_code>>();
        auto result = promise->get_future();
        {
            const std::lock_guard hold(_lock);
            if (_isUsed || _socket.is_open()) return false;
            _isUsed = true;
            _socket.async_connect(
                ToAsio(to), [self = shared_from_this(), promise](std::error_code error) { promise->set_value(error); });
        }
        const bool isInTime = result.wait_for(std::chrono::duration<double>(timeout)) == std::future_status::ready;
        if (!isInTime || result.get())
        {
            Close();
            return false;
        }
        const std::lock_guard hold(_lock);
        _connected = _socket.is_open(); // another thread may have closed it meanwhile
        DisableDelay();
        return _connected;
    }
    bool Connected() const override
    {
        const std::lock_guard hold(_lock);
        return _connected;
    }

    bool BeginReceive(std::span<uint8_t> buffer, Done done) override
    {
        const std::lock_guard hold(_lock);
        if (!_connected || _receiving || buffer.empty()) return false;
        _receiving = true;
        _socket.async_read_some(
            asio::buffer(buffer.data(), buffer.size()),
            [self = shared_from_this(), done = std::move(done)](std::error_code error, size_t bytes) {
                self->Complete(self->_receiving, done, {bytes, ToSystemError(error)});
            });
        return true;
    }
    bool BeginSend(std::span<const uint8_t> buffer, Done done) override
    {
        const std::lock_guard hold(_lock);
        if (!_connected || _sending || buffer.empty()) return false;
        _sending = true;
        SendRest({.rest = buffer, .sentBytes = 0, .done = std::move(done)});
        return true;
    }
    SocketResult ReceiveNow(std::span<uint8_t> buffer) override
    {
        const std::lock_guard hold(_lock);
        std::error_code error;
        _socket.non_blocking(true, error);
        const size_t bytes = error ? 0 : _socket.read_some(asio::buffer(buffer.data(), buffer.size()), error);
        const SocketResult result{bytes, ToSystemError(error)};
        if (result.error && !result.WouldBlock()) _connected = false;
        return result;
    }
    void Shutdown() override
    {
        const std::lock_guard hold(_lock);
        std::error_code ignored;
        _socket.shutdown(tcp::socket::shutdown_both, ignored);
    }
    void Close() override
    {
        const std::lock_guard hold(_lock);
        std::error_code ignored;
        _connected = false;
        _isUsed = true;
        _socket.close(ignored);
    }

private:
    struct PendingSend
    {
        std::span<const uint8_t> rest; // not sent yet
        size_t sentBytes;
        Done done;
    };

    // Otherwise the system would hold small packets back, to join them with later ones.
    void DisableDelay()
    {
        std::error_code ignored;
        _socket.set_option(tcp::no_delay(true), ignored);
    }
    // The system may take only some of the bytes at once. The caller holds the lock.
    void SendRest(PendingSend send)
    {
        const auto buffer = asio::buffer(send.rest.data(), send.rest.size());
        _socket.async_write_some(
            buffer, [self = shared_from_this(), send = std::move(send)](std::error_code error, size_t bytes) {
                const size_t sentBytes = send.sentBytes + bytes;
                if (error || bytes == send.rest.size())
                    return self->Complete(self->_sending, send.done, {sentBytes, ToSystemError(error)});
                const std::lock_guard hold(self->_lock);
                self->SendRest({.rest = send.rest.subspan(bytes), .sentBytes = sentBytes, .done = send.done});
            });
    }
    // Resets the flag first, so that `done` may start the next operation.
    void Complete(bool& isPending, const Done& done, SocketResult result)
    {
        {
            const std::lock_guard hold(_lock);
            isPending = false;
            if (result.error) _connected = false;
        }
        Guard("Socket", [&] { done(result); });
    }

    mutable std::mutex _lock; // Asio lets one thread at a time touch a socket
    tcp::socket _socket;
    bool _isUsed = false; // Connect() or Close() was called
    bool _connected = false;
    bool _receiving = false, _sending = false; // an operation is pending
};

std::shared_ptr<TcpSocket> (*createSocket)() = nullptr;
}

uint32_t ParseIp(std::string_view text)
{
    std::error_code error;
    const auto address = asio::ip::make_address_v4(text, error);
    if (error) throw std::invalid_argument(fmt::format("'{}' is no numeric IP address", text));
    return address.to_uint();
}

std::shared_ptr<TcpSocket> TcpSocket::Create()
{
    return createSocket ? createSocket() : std::make_shared<MachineSocket>(tcp::socket(WorkerContext()));
}
void TcpSocket::Use(std::shared_ptr<TcpSocket> (*create)()) { createSocket = create; }

struct TcpListener::State : std::enable_shared_from_this<State>
{
    void AcceptNext() // the caller holds the lock
    {
        acceptor.async_accept([self = shared_from_this()](std::error_code error, tcp::socket socket) {
            if (!error) Guard("Listener", [&] { self->accepted(std::make_shared<MachineSocket>(std::move(socket))); });
            const std::lock_guard hold(self->lock);
            if (!self->acceptor.is_open()) return;
            if (error)
                self->AcceptAfterPause();
            else
                self->AcceptNext();
        });
    }
    // For when the system has no free descriptor: each new attempt fails at once, and would keep a core busy.
    void AcceptAfterPause() // the caller holds the lock
    {
        pause.expires_after(std::chrono::milliseconds(100));
        pause.async_wait([self = shared_from_this()](std::error_code) {
            const std::lock_guard hold(self->lock);
            if (self->acceptor.is_open()) self->AcceptNext();
        });
    }
    std::mutex lock;
    tcp::acceptor acceptor{WorkerContext()};
    asio::steady_timer pause{WorkerContext()};
    Accepted accepted;
};

TcpListener::TcpListener(std::shared_ptr<State> state) : _state(std::move(state)) {}

std::unique_ptr<TcpListener> TcpListener::Listen(Endpoint at, Accepted accepted)
{
    auto state = std::make_shared<State>();
    state->accepted = std::move(accepted);
    try
    {
        state->acceptor = tcp::acceptor(WorkerContext(), ToAsio(at));
    }
    catch (const std::system_error& e)
    {
        const bool isTaken = e.code() == asio::error::address_in_use; // no error: the caller may try another port
        Log::Write(isTaken ? LogLevel::Info : LogLevel::Error,
                   fmt::format("TcpListener.Listen(port={}) - {}", at.port, e.what()));
        return nullptr;
    }
    const std::lock_guard hold(state->lock);
    state->AcceptNext();
    return std::unique_ptr<TcpListener>(new TcpListener(state));
}

TcpListener::~TcpListener()
{
    const std::lock_guard hold(_state->lock);
    std::error_code ignored;
    _state->acceptor.close(ignored);
}

uint16_t TcpListener::Port() const
{
    const std::lock_guard hold(_state->lock);
    return _state->acceptor.local_endpoint().port();
}
}
