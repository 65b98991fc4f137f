#include "server/GameConnection.h"
#include "server/Fights.h"
#include "server/WebServices.h"

namespace DevServer
{
void GameConnection::Welcome()
{
    On<PacketCGClientVersion>([](const PacketCGClientVersion&) {});
    On(&GameConnection::Login);
    Send(PacketGCPhase{PHASE_HANDSHAKE});
    ShakeHands([this] { Send(PacketGCPhase{PHASE_LOGIN}); });
}

GameConnection::~GameConnection() { LeaveWorld(); }

void GameConnection::Live(Moment now)
{
    _character->days.insert(TodayUtc());
    LookAtParty();
    WatchExchange();
    Rest(now);
    EndDigging(now);
    WaitForFish(now);
    RemindOfPath(now);
    SendWisp(now);
    ClearCards(now);
    LeadPet(now);
    LeadOn(now);
    TouchGates(now);
}

SimplePlayerInformation GameConnection::OwnInfo() const
{
    SimplePlayerInformation info = _character->info;
    if (_body)
    {
        info.X = int32_t(_body->Goal().x);
        info.Y = int32_t(_body->Goal().y);
    }
    return info;
}

void GameConnection::LeaveWorld()
{
    if (_account && _account->connection == this) _account->connection = nullptr;
    if (!std::erase(_world.players, this)) return;
    if (_cards) EndCards(); // the player has paid for them
    if (GameConnection* partner = _exchange ? _exchange->partner : nullptr)
    {
        partner->Inform("SAY_TRADE_LEFT", {Name()});
        partner->_exchange->partner = nullptr;
        partner->EndExchange();
    }
    if (!_isLeaving) _character->invitations.clear(); // nobody will see those questions again
    TellFriends(MESSENGER_SUBHEADER_GC_LOGOUT);
    _world.EndDuels(_body->Vid());
    _character->info = OwnInfo();
    _character->effects = _body->effects; // they go on running out
    Fights::EndAll(_world, *_body);       // otherwise the saved points would include temporary bonuses
    ApplyPartyBonuses({});
    _world.Remove(std::exchange(_body, nullptr)->Vid());
    UpdateItemUpgrades();
    _world.Remove(_pet);
    _world.RefreshViews();
    if (const Guild* guild = _world.GuildOf(Id()))
        _world.SendToGuild(*guild, {.Subheader = GUILD_SUBHEADER_GC_LOGOUT, .GuildLogout = {{Id()}}});
    _world.TellParties();
}

// Decides a second login: the older connection stays if it answers a ping, and is cut if it is silent.
Task<> GameConnection::AskForPlace(PacketCGLogin2 request)
{
    constexpr double Patience = 4, Pause = 0.1; // seconds
    Refuse<PacketCGLogin2>();
    const auto older = [&] { return _world.FindAccount(request.Username)->connection; };
    older()->Ping();
    for (const double end = Clock::RealTime() + Patience;
         older() && older()->UnheardPings() && Clock::RealTime() < end;)
        co_await Delay(Pause);
    On(&GameConnection::Login);
    if (older() && !older()->UnheardPings()) co_return Send(PacketGCLoginFailure{.Status = "ALREADY", .Reason = ""});
    if (older()) older()->Cut();
    Login(request);
}

void GameConnection::Login(const PacketCGLogin2& request)
{
    Account* account = _world.Redeem(request.Username, request.LoginKey, request.SecurityKey);
    if (!account) return Send(PacketGCLoginFailure{.Status = "WRONGPWD", .Reason = ""});
    if (GameConnection* older = account->connection)
    {
        const bool plays = older->Playing() && !older->IsGone();
        if (plays && older->_loginKey != request.LoginKey) return void(AskForPlace(request));
        older->LeaveWorld(); // the player has changed to this connection
        older->Cut();
    }
    _account = account;
    _account->connection = this;
    _loginKey = request.LoginKey;
    Refuse<PacketCGLogin2>();
    OpenCharacters();
    Send(PacketGCLoginKey{request.LoginKey}); // good for the next game server, too
    Send(PacketGCPhase{PHASE_SELECT});
    SyncTime();
}
}
