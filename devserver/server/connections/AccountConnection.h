#pragma once
#include "server/connections/ClientConnection.h"
#include "server/world/World.h"

namespace DevServer
{
// Checks the password and grants a key for the game server.
class AccountConnection final : public ClientConnection
{
public:
    AccountConnection(std::shared_ptr<TcpSocket> socket, World& world)
        : ClientConnection("Account server", std::move(socket)), _world(world)
    {
    }
    void Welcome() override;

private:
    void Login(const PacketCGLogin3& request);
    World& _world;
};
}
