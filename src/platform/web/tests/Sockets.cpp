#include "runtime/Clock.h"
#include "testing/Testing.h"
#include "web/TcpSocket.h"
#include <ctime>
#include <future>
#include <netinet/in.h>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>

using namespace Platform;

namespace
{
using Bytes = std::vector<uint8_t>;
using Socket = std::shared_ptr<TcpSocket>;

// Two ends of one connection on this machine.
struct Sockets : testing::Test
{
    Sockets()
    {
        std::promise<Socket> accepted;
        listener = TcpListener::Listen({}, [&](Socket socket) { accepted.set_value(socket); });
        EXPECT_TRUE(client->Connect({.port = listener->Port()}));
        server = accepted.get_future().get();
    }
    // Both start an operation. Its completion keeps the buffer alive, and would throw if it ran twice.
    using Result = std::future<SocketResult>;
    static Result Receive(const Socket& socket, const std::shared_ptr<Bytes>& buffer)
    {
        const auto promise = std::make_shared<std::promise<SocketResult>>();
        EXPECT_TRUE(socket->BeginReceive(*buffer, [promise, buffer](SocketResult r) { promise->set_value(r); }));
        return promise->get_future();
    }
    static Result Send(const Socket& socket, const std::shared_ptr<Bytes>& buffer)
    {
        const auto promise = std::make_shared<std::promise<SocketResult>>();
        EXPECT_TRUE(socket->BeginSend(*buffer, [promise, buffer](SocketResult r) { promise->set_value(r); }));
        return promise->get_future();
    }
    Testing::CapturedLog log;
    std::unique_ptr<TcpListener> listener;
    Socket client = TcpSocket::Create(), server;
    std::shared_ptr<Bytes> small = std::make_shared<Bytes>(16), large = std::make_shared<Bytes>(20'000'000);
};
}

TEST_F(Sockets, SendEndsWhenAllIsWritten)
{
    for (size_t i = 0; i < large->size(); ++i)
        (*large)[i] = uint8_t(i * 7 + (i >> 11));
    const auto received = std::make_shared<Bytes>(large->size() + 1); // room for a byte too many
    Result sent = Send(client, large);
    EXPECT_FALSE(client->BeginSend(*small, [](SocketResult) { ADD_FAILURE(); })) << "only one send at a time";
    EXPECT_EQ(sent.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout)
        << "the peer hasn't read it yet";

    std::promise<size_t> receivedBytes;
    std::function<void(size_t)> receiveFrom = [&](size_t start) {
        server->BeginReceive(std::span(*received).subspan(start), [&, start](SocketResult r) {
            const size_t end = start + r.bytes;
            if (end < large->size())
                receiveFrom(end); // a completion may start the next receive
            else
                receivedBytes.set_value(end);
        });
    };
    receiveFrom(0);
    EXPECT_EQ(receivedBytes.get_future().get(), large->size());
    EXPECT_EQ(sent.get().bytes, large->size());
    received->pop_back();
    EXPECT_TRUE(*received == *large);
}

TEST_F(Sockets, CloseByPeerGivesEmptyReceive)
{
    EXPECT_TRUE(client->ReceiveNow(*small).WouldBlock());
    Send(server, small).get();
    server->Shutdown();
    server->Close();
    EXPECT_EQ(Receive(client, small).get().bytes, 16u);
    const SocketResult end = Receive(client, small).get();
    EXPECT_TRUE(end.bytes == 0 && !end.error);
    EXPECT_TRUE(client->Connected()) << "it could still send";
    const SocketResult again = client->ReceiveNow(*small);
    EXPECT_TRUE(again.bytes == 0 && !again.error);
}

TEST_F(Sockets, CloseEndsPendingOperationsAndRefusesNewOnes)
{
    Result received = Receive(client, small), sent = Send(client, large);
    EXPECT_FALSE(client->BeginReceive(*large, [](SocketResult) { ADD_FAILURE(); }));
    client->Close();
    EXPECT_FALSE(client->Connected());
    EXPECT_TRUE(received.get().error);
    EXPECT_TRUE(sent.get().error);
    EXPECT_FALSE(client->BeginReceive(*small, [](SocketResult) { ADD_FAILURE(); }));
    EXPECT_FALSE(client->BeginSend(*small, [](SocketResult) { ADD_FAILURE(); }));
    EXPECT_TRUE(client->ReceiveNow(*small).error);
}

TEST_F(Sockets, ThrowingCompletionIsLoggedAndNextOneRuns)
{
    const auto message = std::make_shared<Bytes>(16);
    std::promise<void> ran;
    client->BeginReceive(*small, [&](SocketResult) {
        ran.set_value();
        throw std::runtime_error("oops");
    });
    Send(server, message).get();
    ran.get_future().get();
    Result next = Receive(client, small);
    Send(server, message).get();
    EXPECT_EQ(next.get().bytes, 16u);
    EXPECT_THAT(log.Take(), testing::ElementsAre("Socket: oops"));
}

TEST(TcpSockets, ConnectGivesUpInTime)
{
    const uint16_t closedPort = TcpListener::Listen({}, [](Socket) {})->Port(); // the listener is destroyed at once
    const Socket refused = TcpSocket::Create();
    EXPECT_FALSE(refused->Connect({.port = closedPort}));
    EXPECT_FALSE(refused->Connected());
    EXPECT_FALSE(refused->BeginReceive({}, [](SocketResult) { ADD_FAILURE(); }));

    // A listener that accepts nobody: once its queue is full, others wait.
    const int busy = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ASSERT_TRUE(!bind(busy, reinterpret_cast<sockaddr*>(&address), size) && !listen(busy, 0));
    getsockname(busy, reinterpret_cast<sockaddr*>(&address), &size);
    std::vector<Socket> queue;
    double waited = 0; // seconds until the first Connect() gave up
    while (!waited && queue.size() < 9)
    {
        queue.push_back(TcpSocket::Create());
        const double start = Clock::RealTime();
        if (!queue.back()->Connect({.port = ntohs(address.sin_port)}, 0.2)) waited = Clock::RealTime() - start;
    }
    EXPECT_GT(waited, 0.19);
    EXPECT_LT(waited, 3);
    close(busy);
}

TEST(TcpSockets, ListenerPausesWhileDescriptorsAreExhausted)
{
    std::promise<void> accepted;
    const auto listener = TcpListener::Listen({}, [&](Socket) { accepted.set_value(); });
    const Socket client = TcpSocket::Create();
    EXPECT_TRUE(client->Connect({.port = listener->Port()}));
    accepted.get_future().get();
    accepted = {};

    const int waiting = socket(AF_INET, SOCK_STREAM, 0);
    rlimit old{};
    getrlimit(RLIMIT_NOFILE, &old);
    const rlimit none{rlim_t(waiting) + 1, old.rlim_max}; // the next descriptor would be too high
    setrlimit(RLIMIT_NOFILE, &none);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(listener->Port());
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(connect(waiting, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    const std::clock_t start = std::clock();
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    const double busySeconds = double(std::clock() - start) / CLOCKS_PER_SEC; // of all threads
    setrlimit(RLIMIT_NOFILE, &old);
    EXPECT_LT(busySeconds, 0.1);
    EXPECT_EQ(accepted.get_future().wait_for(std::chrono::seconds(5)), std::future_status::ready);
    close(waiting);
}

TEST(TcpSockets, OnlyNumericAddressesParse)
{
    EXPECT_EQ(ParseIp("1.2.3.4"), 0x01020304u);
    for (const char* text : {"", "localhost", "1.2.3", "1.2.3.4.5", "256.1.1.1", "::1", "1.2.3.4 "})
        EXPECT_THROW(ParseIp(text), std::invalid_argument) << text;
}
