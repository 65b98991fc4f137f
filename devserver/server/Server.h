#pragma once
#include "server/AccountVisitor.h"
#include "server/GameVisitor.h"
#include "server/WebServices.h"

namespace DevServer
{
// Account server, game server and web services on this machine; port 0 = any free one. It lives on frames like the game itself.
class Server
{
public:
    explicit Server(World world, uint16_t accountPort = 0, uint16_t gamePort = 0, uint16_t webPort = 0);
    uint16_t AccountPort() const { return _account ? _account->Port() : 0; } // 0: it can't listen there, which is logged
    uint16_t GamePort() const { return _game ? _game->Port() : 0; }

    template<class V> V* Last() const // who came last, none when nobody is there
    {
        for (auto v = _visitors.rbegin(); v != _visitors.rend(); ++v)
            if (auto* visitor = dynamic_cast<V*>(v->get()); visitor && !visitor->IsGone()) return visitor;
        return nullptr;
    }

    void KeepIn(const std::string& file); // what players have outlives the server
    bool Keep();                          // now; false: it can't, and players are told
    ~Server();

    World Data;
    std::optional<WebServices> Web;
    uint16_t GameDoor = 0; // where players are sent to reach the game server, if something stands before it

private:
    static constexpr double PingEvery = 30; // seconds
    static constexpr int PatientPings = 3;  // no seconds: a machine that has slept has heard nobody for hours

    std::unique_ptr<TcpListener> Listen(uint16_t port, std::unique_ptr<Visitor> (Server::*make)(std::shared_ptr<TcpSocket>));
    std::unique_ptr<Visitor> ToAccount(std::shared_ptr<TcpSocket> socket);
    std::unique_ptr<Visitor> ToGame(std::shared_ptr<TcpSocket> socket);
    void Update();
    void WarnPlayers();

    std::vector<std::unique_ptr<Visitor>> _visitors;
    static constexpr double KeepEvery = 60;
    double _nextPing = 0, _nextStep = 0, _nextKeep = 0;
    std::string _kept; // the file, if any
    bool _mayKeep = true, _isLost = false;
    uint32_t _characters = 0; // a sum of them
    double _nextWarning = 0;
    std::unique_ptr<TcpListener> _account, _game;

public:
    Lifetime Life;
};
}
