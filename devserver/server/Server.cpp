#include "server/Server.h"
#include "net/PacketWriter.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/MainQueue.h"
#include "server/SavedGame.h"

namespace DevServer
{
Server::Server(World world, uint16_t accountPort, uint16_t gamePort, uint16_t webPort)
    : Data(std::move(world)), _nextPing(Clock::RealTime() + PingEvery)
{
    _account = Listen(accountPort, &Server::ToAccount);
    _game = Listen(gamePort, &Server::ToGame);
    Data.webPort = Web.emplace(Data, webPort, AccountPort(), GamePort()).Port();
    Frame::OnPhase(Phase::Initialization, 0, *this, [this] { Update(); });
}

std::unique_ptr<TcpListener>
Server::Listen(uint16_t port, std::unique_ptr<ClientConnection> (Server::*make)(std::shared_ptr<TcpSocket>))
{
    return TcpListener::Listen({.port = port}, [this, make, id = Life.Id()](std::shared_ptr<TcpSocket> socket) {
        MainQueue::Post([this, make, id, socket] {
            if (!IsAlive(id)) return;
            _connections.push_back((this->*make)(socket));
            _connections.back()->Welcome();
        });
    });
}

std::unique_ptr<ClientConnection> Server::ToAccount(std::shared_ptr<TcpSocket> socket)
{
    return std::make_unique<AccountConnection>(std::move(socket), Data);
}
std::unique_ptr<ClientConnection> Server::ToGame(std::shared_ptr<TcpSocket> socket)
{
    return std::make_unique<GameConnection>(std::move(socket), Data, ProxyPort ? ProxyPort : GamePort());
}

static uint32_t SumOfCharacters(const World& world) // changes when a character is created or deleted
{
    uint32_t sum = 0;
    for (const Account& account : world.accounts)
        for (const Character& character : account.characters)
            sum += character.info.Id;
    return sum;
}

void Server::AutosaveTo(const std::string& file)
{
    const std::string unread = LoadSavedGame(Data, file);
    if (!unread.empty()) Data.web["announcements"].Add(Json::Object{{"content", Token("WEB_UNREAD") + "\n" + unread}});
    _maySave = unread != file;
    _saveFile = file;
    _characters = SumOfCharacters(Data);
    Save(); // reports a file that can't be written from the beginning
}

bool Server::Save()
{
    _nextSave = Clock::RealTime() + SaveEvery;
    _isLost = !_saveFile.empty() && !(_maySave && SaveGame(Data, _saveFile));
    return !_isLost;
}

Server::~Server()
{
    _connections.clear(); // players who leave still get what they have won
    Save();
}

void Server::WarnPlayers()
{
    constexpr double Pause = 300;
    if (!_isLost || Data.players.empty() || Clock::RealTime() < _nextWarning) return;
    _nextWarning = Clock::RealTime() + Pause;
    // a system text; large ones are shown long enough to be read, and stay in the chat.
    constexpr uint16_t NotKept = 60000;
    PacketWriter text;
    text(uint8_t(CHAT_TYPE_BIG_NOTICE), NotKept, uint8_t(0));
    Data.SendToAll(PacketGCChat{.Type = CHAT_TYPE_QMLOCALIZATON, .Buffer = std::move(text.Bytes())});
}

void Server::Update()
{
    const uint32_t characters = SumOfCharacters(Data);
    const bool haveChanged = std::exchange(_characters, characters) != characters; // saved at once
    if (haveChanged || Clock::RealTime() >= _nextSave) Save();
    WarnPlayers();
    Web->Update();
    if (Clock::RealTime() >= _nextStep) // ten times a second; what was missed is left out
    {
        _nextStep = std::max(_nextStep + World::StepTime, Clock::RealTime());
        Data.Step(Now());
    }
    std::erase_if(_connections, [](const auto& connection) { return connection->IsGone(); });
    if (Clock::RealTime() < _nextPing) return;
    _nextPing = Clock::RealTime() + PingEvery;
    for (const auto& connection : _connections)
    {
        if (connection->UnansweredPings() >= PatientPings)
            connection->Cut(); // the connection is dead, and would keep its player from coming back
        else
            connection->Ping();
        if (auto* player = dynamic_cast<GameConnection*>(connection.get())) player->PassTime(uint32_t(PingEvery));
    }
}
}
