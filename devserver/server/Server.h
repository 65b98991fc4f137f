#pragma once
#include "server/connections/AccountConnection.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"

namespace DevServer
{
// The account server, the game server and the web services on this machine; port 0 = any free one. It is updated each
// frame.
class Server
{
public:
    explicit Server(World world, uint16_t accountPort = 0, uint16_t gamePort = 0, uint16_t webPort = 0);
    // The ports are 0 if the server can't listen, which is logged.
    uint16_t AccountPort() const { return _accountListener ? _accountListener->Port() : 0; }
    uint16_t GamePort() const { return _gameListener ? _gameListener->Port() : 0; }

    template<class Connection> Connection* Last() const // the latest connection of this type; null if there is none
    {
        for (auto entry = _connections.rbegin(); entry != _connections.rend(); ++entry)
            if (auto* connection = dynamic_cast<Connection*>(entry->get()); connection && !connection->IsGone())
                return connection;
        return nullptr;
    }

    void LoadAndAutosave(const std::string& file); // the saved game; a missing file is created
    bool Save();                                   // saves now; on failure returns false, and players are told
    ~Server();

    World GameWorld;
    std::optional<WebServices> Web;
    uint16_t ProxyPort = 0; // port of a relay in front of the game server, which players are sent to; 0 = none

private:
    static constexpr double PingInterval = 30, SaveInterval = 60; // seconds

    using MakeConnection = std::unique_ptr<ClientConnection> (Server::*)(std::shared_ptr<TcpSocket>);
    std::unique_ptr<TcpListener> Listen(uint16_t port, MakeConnection make);
    std::unique_ptr<ClientConnection> MakeAccountConnection(std::shared_ptr<TcpSocket> socket);
    std::unique_ptr<ClientConnection> MakeGameConnection(std::shared_ptr<TcpSocket> socket);
    void Update();
    void WarnPlayers(); // while the game can't be saved
    void PingClients();

    std::vector<std::unique_ptr<ClientConnection>> _connections;
    double _nextPing = 0, _nextStep = 0, _nextSave = 0, _nextWarning = 0; // see Clock::RealTime()
    std::string _saveFile;                                                // empty = the game isn't saved
    bool _mayOverwriteFile = true; // false if it has lines that couldn't be read or copied
    bool _hasSaveFailed = false;
    uint32_t _characterSum = 0; // SumOfCharacters() at the last update
    std::unique_ptr<TcpListener> _accountListener, _gameListener;

public:
    Lifetime Life; // the last member: callbacks end before the other members do
};
}
