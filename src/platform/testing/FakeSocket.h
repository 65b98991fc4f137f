#pragma once
#include "runtime/MainQueue.h"
#include "web/TcpSocket.h"
#include <mutex>
#include <string>
#include <vector>

namespace Platform::Testing
{
// A socket for tests, which play the peer: its functions for the peer run the code's completion handlers inside the
// call. As long as an `InPlace` exists, all new sockets are fakes.
struct FakeSocket final : TcpSocket, std::enable_shared_from_this<FakeSocket>
{
    using Bytes = std::vector<uint8_t>;
    struct InPlace
    {
        InPlace()
        {
            TcpSocket::Use([]() -> std::shared_ptr<TcpSocket> { return last = std::make_shared<FakeSocket>(); });
        }
        ~InPlace()
        {
            TcpSocket::Use(nullptr);
            last = nullptr;
            silent = false;
        }
    };
    static inline std::shared_ptr<FakeSocket> last; // the one created last

    bool Connect(Endpoint to, double) override
    {
        Note("Connect " + std::to_string(to.port));
        while (silent && !closed)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return connected = reachable && !closed;
    }
    bool Connected() const override { return connected; }
    bool BeginReceive(std::span<uint8_t> buffer, Done done) override
    {
        if (!connected || receiving || buffer.empty()) return false;
        _buffer = buffer;
        receiving = std::move(done);
        return true;
    }
    bool BeginSend(std::span<const uint8_t> buffer, Done done) override
    {
        if (!connected || sending || buffer.empty()) return false;
        Note("Send " + std::to_string(buffer.size()));
        sent.emplace_back(buffer.begin(), buffer.end());
        sending = std::move(done);
        return true;
    }
    SocketResult ReceiveNow(std::span<uint8_t> buffer) override
    {
        const size_t count = std::min(arrived.size(), buffer.size());
        if (!count) return {0, std::make_error_code(std::errc::operation_would_block)};
        std::copy_n(arrived.begin(), count, buffer.begin());
        arrived.erase(arrived.begin(), arrived.begin() + ptrdiff_t(count));
        return {count, {}};
    }
    void Shutdown() override { Note("Shutdown"); }
    void Close() override
    {
        Note("Close");
        closed = true;
        connected = false;
        MainQueue::Post([self = shared_from_this()] { // as in real sockets, completions never run inside Close
            self->EndReceive({0, std::make_error_code(std::errc::operation_canceled)});
            self->EndSend(std::make_error_code(std::errc::operation_canceled));
        });
    }

    // ---- the peer's side

    // Delivers bytes from the peer, in as many receives as the buffer's size needs. Returns false if the code under
    // test has stopped receiving.
    bool Arrive(std::span<const uint8_t> bytes)
    {
        while (!bytes.empty())
        {
            if (!receiving) return false;
            const size_t count = std::min(bytes.size(), _buffer.size());
            std::copy_n(bytes.begin(), count, _buffer.begin());
            bytes = bytes.subspan(count);
            EndReceive({count, {}});
        }
        return true;
    }
    void EndReceive(SocketResult result) // completes the pending BeginReceive, if there is one
    {
        if (const Done done = std::exchange(receiving, nullptr)) done(result);
    }
    void EndSend(std::error_code error = {}) // completes the pending BeginSend, if there is one
    {
        if (const Done done = std::exchange(sending, nullptr)) done({error ? 0 : sent.back().size(), error});
    }

    static inline std::atomic<bool> silent = false; // the peer never replies: Connect() waits until Close()
    std::atomic<bool> closed = false, connected = false;
    bool reachable = true;          // false: Connect() fails
    std::vector<std::string> calls; // such as "Connect 443" and "Send 12"
    std::vector<Bytes> sent;        // one entry per send
    Bytes arrived;                  // what ReceiveNow() returns
    Done receiving, sending;        // handlers of the pending operations, null = none

private:
    void Note(std::string call)
    {
        const std::scoped_lock lock(_callsLock); // Connect is called on another thread
        calls.push_back(std::move(call));
    }

    std::mutex _callsLock;
    std::span<uint8_t> _buffer; // of the pending BeginReceive
};
}
