#pragma once
#include "net/packets/CGPlay.h"
#include "server/Visitor.h"
#include "server/World.h"

namespace DevServer
{
// A player on the game server: login, choice of a character, then the world. Answers to one kind of requests stand together
// in a file of their own, GameVisitor<Kind>.cpp.
class GameVisitor final : public Visitor
{
public:
    GameVisitor(std::shared_ptr<TcpSocket> socket, World& world, uint16_t port) : Visitor("Game server", std::move(socket)), _world(world), _port(port) {}
    void Welcome() override;
    Account* WhoseAccount() const { return _account; } // none before the login
    Character* Playing() const { return _character; }  // none before one is chosen

private:
    void Login(const PacketCGLogin2& request);

    // Characters
    void OpenCharacters(); // once the player is known
    void ChooseEmpire(const PacketCGEmpire& request);
    void Create(const PacketCGPlayerCreate& request);
    void Delete(const PacketCGDestroyCharacter& request);
    void Select(const PacketCGPlayerSelect& request);
    void EnterGame(const PacketCGEnterGame& request);
    SimplePlayerInformation Listed(const Character& character) const;

    void Talk(const PacketCGChat& line);

    World& _world;
    const uint16_t _port;
    Account* _account = nullptr;
    Character* _character = nullptr;
};
}
