#pragma once
#include "server/Visitor.h"
#include "server/World.h"

namespace DevServer
{
// Checks the password and grants a key for the game server.
class AccountVisitor final : public Visitor
{
public:
    AccountVisitor(std::shared_ptr<TcpSocket> socket, World& world)
        : Visitor("Account server", std::move(socket), false), _world(world)
    {
    }
    void Welcome() override;

private:
    void Login(const PacketCGLogin3& request);
    World& _world;
};
}
