#include "server/GameVisitor.h"
#include "server/Fights.h"
#include "server/WebServices.h"

namespace DevServer
{
void GameVisitor::Welcome()
{
    On<PacketCGClientVersion>([](const PacketCGClientVersion&) {});
    On(&GameVisitor::Login);
    Send(PacketGCPhase{PHASE_HANDSHAKE});
    ShakeHands([this] { Send(PacketGCPhase{PHASE_LOGIN}); });
}

GameVisitor::~GameVisitor() { LeaveWorld(); }

void GameVisitor::Live(Moment now)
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

SimplePlayerInformation GameVisitor::OwnInfo() const
{
    SimplePlayerInformation info = _character->info;
    if (_body)
    {
        info.X = int32_t(_body->Goal().x);
        info.Y = int32_t(_body->Goal().y);
    }
    return info;
}

void GameVisitor::LeaveWorld()
{
    if (_account && _account->line == this) _account->line = nullptr;
    if (!std::erase(_world.players, this)) return;
    if (_cards) EndCards(); // the player has paid for them
    if (GameVisitor* partner = _exchange ? _exchange->partner : nullptr)
    {
        partner->Inform("SAY_TRADE_LEFT", {Name()});
        partner->_exchange->partner = nullptr;
        partner->EndExchange();
    }
    if (!_isLeaving) _character->invitations.clear(); // nobody will see those questions again
    TellFriends(MESSENGER_SUBHEADER_GC_LOGOUT);
    _world.EndDuels(_body->Vid());
    _character->info = OwnInfo();
    _character->lasting = _body->lasting; // they go on running out
    Fights::EndAll(_world, *_body);       // otherwise the saved points would include temporary bonuses
    FeelParty({});
    _world.Remove(std::exchange(_body, nullptr)->Vid());
    WeighUpgrades();
    _world.Remove(_pet);
    _world.LetLook();
    if (const Guild* guild = _world.GuildOf(Id()))
        _world.TellGuild(*guild, {.Subheader = GUILD_SUBHEADER_GC_LOGOUT, .GuildLogout = {{Id()}}});
    _world.TellParties();
}

// Decides a second login: the older connection stays if it answers a ping, and is cut if it is silent.
Task<> GameVisitor::AskForPlace(PacketCGLogin2 request)
{
    constexpr double Patience = 4, Pause = 0.1; // seconds
    Refuse<PacketCGLogin2>();
    const auto older = [&] { return _world.FindAccount(request.Username)->line; };
    older()->Ping();
    for (const double end = Clock::RealTime() + Patience;
         older() && older()->UnheardPings() && Clock::RealTime() < end;)
        co_await Delay(Pause);
    On(&GameVisitor::Login);
    if (older() && !older()->UnheardPings()) co_return Send(PacketGCLoginFailure{.Status = "ALREADY", .Reason = ""});
    if (older()) older()->Cut();
    Login(request);
}

void GameVisitor::Login(const PacketCGLogin2& request)
{
    Account* account = _world.Redeem(request.Username, request.LoginKey, request.SecurityKey);
    if (!account) return Send(PacketGCLoginFailure{.Status = "WRONGPWD", .Reason = ""});
    if (GameVisitor* older = account->line)
    {
        const bool plays = older->Playing() && !older->IsGone();
        if (plays && older->_loginKey != request.LoginKey) return void(AskForPlace(request));
        older->LeaveWorld(); // the player has changed to this connection
        older->Cut();
    }
    _account = account;
    _account->line = this;
    _loginKey = request.LoginKey;
    Refuse<PacketCGLogin2>();
    OpenCharacters();
    Send(PacketGCLoginKey{request.LoginKey}); // good for the next game server, too
    Send(PacketGCPhase{PHASE_SELECT});
    SyncTime();
}
}
