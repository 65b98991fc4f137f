#include "server/Server.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/MainQueue.h"
#include "server/Keeping.h"
#include "server/Words.h"

namespace DevServer
{
Server::Server(World world, uint16_t accountPort, uint16_t gamePort, uint16_t webPort) : Data(std::move(world)), _nextPing(Clock::RealTime() + PingEvery)
{
    _account = Listen(accountPort, &Server::ToAccount);
    _game = Listen(gamePort, &Server::ToGame);
    Data.webPort = Web.emplace(Data, webPort, AccountPort(), GamePort()).Port();
    Frame::OnPhase(Phase::Initialization, 0, *this, [this] { Update(); });
}

std::unique_ptr<TcpListener> Server::Listen(uint16_t port, std::unique_ptr<Visitor> (Server::*make)(std::shared_ptr<TcpSocket>))
{
    return TcpListener::Listen({.port = port}, [this, make, id = Life.Id()](std::shared_ptr<TcpSocket> socket) {
        MainQueue::Post([this, make, id, socket] {
            if (!IsAlive(id)) return;
            _visitors.push_back((this->*make)(socket));
            _visitors.back()->Welcome();
        });
    });
}

std::unique_ptr<Visitor> Server::ToAccount(std::shared_ptr<TcpSocket> socket) { return std::make_unique<AccountVisitor>(std::move(socket), Data); }
std::unique_ptr<Visitor> Server::ToGame(std::shared_ptr<TcpSocket> socket)
{ return std::make_unique<GameVisitor>(std::move(socket), Data, GameDoor ? GameDoor : GamePort()); }

void Server::KeepIn(const std::string& file)
{
    _isKept = ReadKept(Data, file);
    if (_isKept) _kept = file;
    Keep(); // whoever can't keep anything shall know it from the beginning
}

bool Server::Keep()
{
    _nextKeep = Clock::RealTime() + KeepEvery;
    Data.hasNewCharacters = false;
    if (!_kept.empty()) _isKept = DevServer::Keep(Data, _kept);
    return _isKept;
}

Server::~Server() { Keep(); }

void Server::WarnPlayers()
{
    if (_isKept || Data.players.empty() || Clock::RealTime() < _nextWarning) return;
    _nextWarning = Clock::RealTime() + WarnEvery;
    Data.TellAll(PacketGCChat{.Type = CHAT_TYPE_NOTICE, .Message = Token("SAY_NOT_KEPT")});
}

void Server::Update()
{
    if (Data.hasNewCharacters || Clock::RealTime() >= _nextKeep) Keep();
    WarnPlayers();
    Web->Update();
    if (Clock::RealTime() >= _nextStep) // ten times a second; what was missed is left out
    {
        _nextStep = std::max(_nextStep + World::StepTime, Clock::RealTime());
        Data.Step(Now());
    }
    std::erase_if(_visitors, [](const auto& visitor) { return visitor->IsGone(); });
    if (Clock::RealTime() < _nextPing) return;
    _nextPing = Clock::RealTime() + PingEvery;
    for (const auto& visitor : _visitors)
    {
        visitor->Ping();
        if (auto* player = dynamic_cast<GameVisitor*>(visitor.get())) player->PassTime(uint32_t(PingEvery));
    }
}
}
