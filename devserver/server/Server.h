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
    uint16_t AccountPort() const { return _account ? _account->Port() : 0; } // 0 if it can't listen, which is logged
    uint16_t GamePort() const { return _game ? _game->Port() : 0; }

    template<class V> V* Last() const // the latest connection of this type; null if there is none
    {
        for (auto v = _connections.rbegin(); v != _connections.rend(); ++v)
            if (auto* connection = dynamic_cast<V*>(v->get()); connection && !connection->IsGone()) return connection;
        return nullptr;
    }

    void AutosaveTo(const std::string& file); // loads the saved game from this file, and saves it there from now on
    bool Save();                              // saves now; on failure returns false, and players are told
    ~Server();

    World Data;
    std::optional<WebServices> Web;
    uint16_t ProxyPort = 0; // port of a relay in front of the game server, which players are sent to; 0 = none

private:
    static constexpr double PingEvery = 30; // seconds
    // a number, not seconds: after the machine has slept, nobody has been heard for hours.
    static constexpr int PatientPings = 3;

    std::unique_ptr<TcpListener> Listen(uint16_t port,
                                        std::unique_ptr<ClientConnection> (Server::*make)(std::shared_ptr<TcpSocket>));
    std::unique_ptr<ClientConnection> ToAccount(std::shared_ptr<TcpSocket> socket);
    std::unique_ptr<ClientConnection> ToGame(std::shared_ptr<TcpSocket> socket);
    void Update();
    void WarnPlayers();

    std::vector<std::unique_ptr<ClientConnection>> _connections;
    static constexpr double SaveEvery = 60;
    double _nextPing = 0, _nextStep = 0, _nextSave = 0;
    std::string _saveFile; // the file, if any
    bool _maySave = true, _isLost = false;
    uint32_t _characters = 0; // SumOfCharacters() at the last update
    double _nextWarning = 0;
    std::unique_ptr<TcpListener> _account, _game;

public:
    Lifetime Life;
};
}
