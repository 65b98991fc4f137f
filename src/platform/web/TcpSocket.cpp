#include "web/TcpSocket.h"
#include "log/Log.h"
#include "runtime/Guard.h"
#include <asio/connect.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <fmt/format.h>
#include <future>
#include <thread>

namespace Platform
{
using asio::ip::tcp;

namespace
{
// A single thread serves all sockets. The context stays: sockets may outlive every static.
asio::io_context& Worker()
{
    static auto& context = *new asio::io_context(1);
    static const auto work = asio::make_work_guard(context);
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

// Returns a system error that compares with std::errc. The peer's close is no error.
std::error_code Plain(std::error_code error)
{
    return error && error != asio::error::eof ? std::error_code(error.value(), std::system_category())
                                              : std::error_code();
}

tcp::endpoint ToAsio(Endpoint e) { return {asio::ip::address_v4(e.ip), e.port}; }

class MachineSocket final : public TcpSocket, public std::enable_shared_from_this<MachineSocket>
{
public:
    explicit MachineSocket(tcp::socket socket) : _socket(std::move(socket)), _connected(_socket.is_open())
    {
        SendAtOnce();
    }

    bool Connect(Endpoint to, double limit) override
    {
        const auto end = std::make_shared<std::promise<std::error_code>>();
        auto result = end->get_future();
        {
            const std::lock_guard hold(_lock);
            if (_isUsed || _socket.is_open()) return false;
            _isUsed = true;
            _socket.async_connect(ToAsio(to),
                                  [self = shared_from_this(), end](std::error_code error) { end->set_value(error); });
        }
        const bool ended = result.wait_for(std::chrono::duration<double>(limit)) == std::future_status::ready;
        if (!ended || result.get())
        {
            Close();
            return false;
        }
        const std::lock_guard hold(_lock);
        _connected = _socket.is_open(); // somebody may have closed it meanwhile
        SendAtOnce();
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
                self->End(self->_receiving, done, {bytes, Plain(error)});
            });
        return true;
    }
    bool BeginSend(std::span<const uint8_t> buffer, Done done) override
    {
        const std::lock_guard hold(_lock);
        if (!_connected || _sending || buffer.empty()) return false;
        _sending = true;
        SendRest(buffer, 0, std::move(done));
        return true;
    }
    SocketResult ReceiveNow(std::span<uint8_t> buffer) override
    {
        const std::lock_guard hold(_lock);
        std::error_code error;
        _socket.non_blocking(true, error);
        const size_t bytes = error ? 0 : _socket.read_some(asio::buffer(buffer.data(), buffer.size()), error);
        const SocketResult result{bytes, Plain(error)};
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
    void SendAtOnce()
    {
        std::error_code ignored;
        _socket.set_option(tcp::no_delay(true), ignored);
    }
    void SendRest(std::span<const uint8_t> rest, size_t sent, Done done) // with the lock held
    {
        _socket.async_write_some(
            asio::buffer(rest.data(), rest.size()),
            [self = shared_from_this(), rest, sent, done = std::move(done)](std::error_code error, size_t bytes) {
                if (error || bytes == rest.size()) return self->End(self->_sending, done, {sent + bytes, Plain(error)});
                const std::lock_guard hold(self->_lock);
                self->SendRest(rest.subspan(bytes), sent + bytes, done);
            });
    }
    void End(bool& outstanding, const Done& done, SocketResult result)
    {
        {
            const std::lock_guard hold(_lock);
            outstanding = false;
            if (result.error) _connected = false;
        }
        Guard("Socket", [&] { done(result); });
    }

    mutable std::mutex _lock; // Asio lets one thread at a time touch a socket
    tcp::socket _socket;
    bool _isUsed = false, _connected = false, _receiving = false, _sending = false;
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
    return createSocket ? createSocket() : std::make_shared<MachineSocket>(tcp::socket(Worker()));
}
void TcpSocket::Use(std::shared_ptr<TcpSocket> (*create)()) { createSocket = create; }

struct TcpListener::State : std::enable_shared_from_this<State>
{
    void AcceptNext() // with the lock held
    {
        acceptor.async_accept([self = shared_from_this()](std::error_code error, tcp::socket socket) {
            if (!error) Guard("Listener", [&] { self->accepted(std::make_shared<MachineSocket>(std::move(socket))); });
            const std::lock_guard hold(self->lock);
            if (self->acceptor.is_open()) self->AcceptNext();
        });
    }
    std::mutex lock;
    tcp::acceptor acceptor{Worker()};
    Accepted accepted;
};

TcpListener::TcpListener(std::shared_ptr<State> state) : _state(std::move(state)) {}

std::unique_ptr<TcpListener> TcpListener::Listen(Endpoint at, Accepted accepted)
{
    auto state = std::make_shared<State>();
    state->accepted = std::move(accepted);
    try
    {
        state->acceptor = tcp::acceptor(Worker(), ToAsio(at));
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
