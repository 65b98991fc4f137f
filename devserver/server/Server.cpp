#include "server/Server.h"
#include "net/PacketWriter.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "runtime/MainQueue.h"
#include "server/SavedGame.h"

namespace DevServer
{
Server::Server(World world, uint16_t accountPort, uint16_t gamePort, uint16_t webPort)
    : GameWorld(std::move(world)), _nextPing(Clock::RealTime() + PingInterval)
{
    _accountListener = Listen(accountPort, &Server::MakeAccountConnection);
    _gameListener = Listen(gamePort, &Server::MakeGameConnection);
    Web.emplace(GameWorld, webPort, AccountPort(), GamePort());
    GameWorld.webPort = Web->Port();
    Frame::OnPhase(Phase::Initialization, 0, *this, [this] { Update(); });
}

std::unique_ptr<TcpListener> Server::Listen(uint16_t port, MakeConnection make)
{
    return TcpListener::Listen({.port = port}, [this, make, id = Life.Id()](std::shared_ptr<TcpSocket> socket) {
        MainQueue::Post([this, make, id, socket] {
            if (!IsAlive(id)) return;
            _connections.push_back((this->*make)(socket));
            _connections.back()->Welcome();
        });
    });
}

std::unique_ptr<ClientConnection> Server::MakeAccountConnection(std::shared_ptr<TcpSocket> socket)
{
    return std::make_unique<AccountConnection>(std::move(socket), GameWorld);
}
std::unique_ptr<ClientConnection> Server::MakeGameConnection(std::shared_ptr<TcpSocket> socket)
{
    return std::make_unique<GameConnection>(std::move(socket), GameWorld, ProxyPort ? ProxyPort : GamePort());
}

// ---- the saved game

// Returns a number that changes when a character is created or deleted.
static uint32_t SumOfCharacters(const World& world)
{
    uint32_t sum = 0;
    for (const Account& account : world.accounts)
        for (const Character& character : account.characters)
            sum += character.info.Id;
    return sum;
}

void Server::LoadAndAutosave(const std::string& file)
{
    const std::string unread = LoadSavedGame(GameWorld, file); // a file that has what couldn't be read
    if (!unread.empty())
        GameWorld.web["announcements"].Add(Json::Object{{"content", Token("WEB_UNREAD") + "\n" + unread}});
    _mayOverwriteFile = unread != file;
    _saveFile = file;
    _characterSum = SumOfCharacters(GameWorld);
    Save(); // reports a file that can't be written from the beginning
}

bool Server::Save()
{
    _nextSave = Clock::RealTime() + SaveInterval;
    if (_saveFile.empty()) return true;
    _hasSaveFailed = !_mayOverwriteFile || !SaveGame(GameWorld, _saveFile);
    return !_hasSaveFailed;
}

Server::~Server()
{
    _connections.clear(); // players who leave still get what they have won
    Save();
}

void Server::WarnPlayers()
{
    constexpr double Interval = 300; // seconds
    if (!_hasSaveFailed || GameWorld.players.empty() || Clock::RealTime() < _nextWarning) return;
    _nextWarning = Clock::RealTime() + Interval;
    // A system text with its number. Large ones are shown long enough to be read, and stay in the chat.
    constexpr uint16_t GameIsNotSaved = 60000;
    constexpr uint8_t EndOfArguments = 0;
    PacketWriter text;
    text(uint8_t(CHAT_TYPE_BIG_NOTICE), GameIsNotSaved, EndOfArguments);
    GameWorld.SendToAll(PacketGCChat{.Type = CHAT_TYPE_QMLOCALIZATON, .Buffer = std::move(text.Bytes())});
}

// ---- each frame

void Server::Update()
{
    const uint32_t characterSum = SumOfCharacters(GameWorld);
    const bool haveCharactersChanged = std::exchange(_characterSum, characterSum) != characterSum;
    if (haveCharactersChanged || Clock::RealTime() >= _nextSave) Save();
    WarnPlayers();
    Web->Update();
    if (Clock::RealTime() >= _nextStep)
    {
        _nextStep = std::max(_nextStep + World::StepTime, Clock::RealTime()); // missed steps are left out
        GameWorld.Step(Now());
    }
    std::erase_if(_connections, [](const auto& connection) { return connection->IsGone(); });
    if (Clock::RealTime() < _nextPing) return;
    _nextPing = Clock::RealTime() + PingInterval;
    PingClients();
}

void Server::PingClients()
{
    // Missed pings are counted, not timed: after the machine has slept, all connections have been silent for hours.
    constexpr int MaxUnansweredPings = 3;
    for (const auto& connection : _connections)
    {
        if (connection->UnansweredPings() >= MaxUnansweredPings)
            connection->Disconnect(); // the connection is dead, and would keep its player from coming back
        else
            connection->Ping();
        if (auto* player = dynamic_cast<GameConnection*>(connection.get())) player->PassTime(uint32_t(PingInterval));
    }
}
}
