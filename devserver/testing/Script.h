// For tests that play the server.
#pragma once
#include "runtime/MainQueue.h"
#include "server/connections/ClientConnection.h"
#include "testing/Testing.h"
#include <deque>

namespace DevServer::Testing
{
using RequestQueue = std::deque<std::unique_ptr<IncomingPacket>>; // oldest first

// A client whose server is played by a test: requests without a handler wait until the test takes them.
class ScriptedConnection final : public ClientConnection
{
public:
    explicit ScriptedConnection(std::shared_ptr<TcpSocket> socket)
        : ClientConnection("Scripted server", std::move(socket))
    {
    }
    void SendByteByByte(const std::vector<uint8_t>& bytes) // to test that clients join the pieces
    {
        for (const uint8_t byte : bytes)
            SendBytes({byte});
    }
    RequestQueue Unanswered;

private:
    void HandleUnexpected(std::unique_ptr<IncomingPacket> request) override
    {
        Unanswered.push_back(std::move(request));
    }
};

// Runs frames until a request is in the queue, and takes it. Fails if it isn't of this kind.
template<class Request> Request NextRequest(RequestQueue& queue)
{
    if (!Platform::Testing::FramesUntil([&] { return !queue.empty(); }))
    {
        ADD_FAILURE() << "No request came";
        return {};
    }
    const auto packet = std::move(queue.front());
    queue.pop_front();
    if (packet->OpCode == Request::Header) return packet->As<Request>();
    ADD_FAILURE() << "Another request came: " << EnumName(Opcode::Request(packet->OpCode));
    return {};
}

template<class Request> Request NextRequest(ScriptedConnection& connection)
{
    return NextRequest<Request>(connection.Unanswered);
}

// Lets requests of these kinds wait in the queue, although the connection belongs to a real server.
template<class... Requests> void Record(ClientConnection& connection, RequestQueue& queue)
{
    const auto record = [&]<class Request>(std::type_identity<Request>) {
        connection.On<Request>([&queue](const Request& request) {
            auto packet = std::make_unique<TypedIncomingPacket<Request>>(Request::Header);
            packet->record = request;
            queue.push_back(std::move(packet));
        });
    };
    (record(std::type_identity<Requests>()), ...);
}

// Runs frames until the client has answered a ping. Then the server has handled all its earlier requests.
inline void WaitForPong(ClientConnection& connection)
{
    bool hasAnswered = false;
    connection.On<PacketCGPong>([&](const PacketCGPong&) { hasAnswered = true; });
    connection.Ping();
    EXPECT_TRUE(Platform::Testing::FramesUntil([&] { return hasAnswered; })) << "No pong came";
    connection.On<PacketCGPong>([](const PacketCGPong&) {});
}

// Only listens. The test sends all answers.
struct ScriptedServer
{
    uint16_t Port() const { return listener->Port(); }
    ScriptedConnection& Client() // the client that connected last
    {
        if (!Platform::Testing::FramesUntil([&] { return !clients.empty(); }))
            throw std::runtime_error("No client came");
        return *clients.back();
    }
    std::vector<std::unique_ptr<ScriptedConnection>> clients;
    std::unique_ptr<TcpListener> listener;
    Lifetime Life;

    ScriptedServer()
    {
        listener = TcpListener::Listen({}, [this, id = Life.Id()](std::shared_ptr<TcpSocket> socket) {
            MainQueue::Post([this, id, socket] {
                if (IsAlive(id)) clients.push_back(std::make_unique<ScriptedConnection>(socket));
            });
        });
    }
};
}
