#include "PacketList.h"
#include "Pages.h"
#include "entities/CharacterManager.h"
#include "model/GameEventToUI.h"
#include "runtime/Instantiate.h"
#include "runtime/Routine.h"
#include "server/Server.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "ui/Button.h"

using namespace Platform;
using namespace GameMain;

namespace
{
constexpr auto ServerWorld =
    R"({"accounts": [{"name": "corvane", "password": "corvane", "empire": "EMPIRE_A", "characters":
    [{"name": "Arven", "job": "MAIN_RACE_WARRIOR_M", "level": 34, "x": 1494, "y": 1560}]}]})";

// The game's own connections and a server, side by side.
class WireBoard final : public Component
{
public:
    void Created() override
    {
        OpenGameData();
        GameEventToUI::Create(_model);
        Timer::Create(_timer);
        CharacterManager::Create(_characters);
        AccountConnector::Create(_account);
        GameNetworkStream::Create(_game);
        Ref<Button> loginButton;
        Bind(Host(), "Login", loginButton);
        loginButton->Clicked.Add(*this, [this] { Restart(_login, *this, LogIn()); });
        Restart(_login, *this, LogIn());
    }
    void Update(float) override { _game.Update(); }

private:
    // Logs in as far as the character list, where the server closes the connection.
    Routine LogIn()
    {
        Connect();
        const auto list = Host()->FindInChildren<PacketList>();
        const auto last = [list] {
            return list->DataSource()->Count() ? list->DataSource()->Items().back() : PacketLine();
        };
        co_await Until{[last] { return last().title == "HEADER_GC_HANDSHAKE_OK"; }}; // ends the login
        _server.Last<DevServer::GameConnection>()->Disconnect();
        co_await Until{[last] { return last().isFailure; }};
        list->SelectLast("HEADER_CG_LOGIN2");
        _pending.reset();
    }

    void Connect()
    {
        _account.SetLoginInfo("corvane", "corvane");
        _game.SetLoginInfo("corvane", "corvane");
        _account.Connect("127.0.0.1", _server.GamePort(), "127.0.0.1", _server.AccountPort());
    }

    RoutineHandle _login;
    std::optional<PendingPage> _pending{std::in_place};
    DevServer::Server _server{DevServer::World::Read(ServerWorld)};
    GameEventToUI _model;
    AccountConnector _account;
    Timer _timer;
    CharacterManager _characters;
    GameNetworkStream _game;
};
}

void BuildWires(Ref<Object> page) { page->Add<WireBoard>(); }
