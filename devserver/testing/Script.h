// For tests that play the server.
#pragma once
#include "runtime/MainQueue.h"
#include "server/connections/ClientConnection.h"
#include "testing/Testing.h"

namespace DevServer::Testing
{
// Runs frames until a request has come that the server doesn't answer by itself. Fails if it isn't of this kind.
template<class Request> Request NextRequest(ClientConnection& connection)
{
    if (!Platform::Testing::FramesUntil([&] { return !connection.Unanswered.empty(); }))
    {
        ADD_FAILURE() << "No request came";
        return {};
    }
    const auto packet = std::move(connection.Unanswered.front());
    connection.Unanswered.pop_front();
    if (packet->OpCode == Request::Header) return packet->As<Request>();
    ADD_FAILURE() << "Another request came: " << EnumName(Opcode::Request(packet->OpCode));
    return {};
}

// Only listens. The test sends all answers.
struct ScriptedServer
{
    uint16_t Port() const { return listener->Port(); }
    ClientConnection& Client() // the client that connected last
    {
        if (!Platform::Testing::FramesUntil([&] { return !clients.empty(); }))
            throw std::runtime_error("No client came");
        return *clients.back();
    }
    std::vector<std::unique_ptr<ClientConnection>> clients;
    std::unique_ptr<TcpListener> listener;
    Lifetime Life;

    ScriptedServer()
    {
        listener = TcpListener::Listen({}, [this, id = Life.Id()](std::shared_ptr<TcpSocket> socket) {
            MainQueue::Post([this, id, socket] {
                if (IsAlive(id)) clients.push_back(std::make_unique<ClientConnection>("Scripted server", socket));
            });
        });
    }
};
}
