#include "server/connections/GameConnection.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "server/web/WebServices.h"
#include "server/world/Fights.h"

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

void GameConnection::Login(const PacketCGLogin2& request)
{
    Account* account = _world.Redeem(request.Username, request.LoginKey, request.SecurityKey);
    if (!account) return Send(PacketGCLoginFailure{.Status = "WRONGPWD", .Reason = ""});
    if (GameConnection* older = account->connection)
    {
        const bool plays = older->CurrentCharacter() && !older->IsGone();
        if (plays && older->_loginKey != request.LoginKey) return void(ReplaceOlderLogin(request));
        older->LeaveWorld(); // the player has changed to this connection
        older->Cut();
    }
    _account = account;
    _account->connection = this;
    _loginKey = request.LoginKey;
    Refuse<PacketCGLogin2>();
    ListCharacters();
    Send(PacketGCLoginKey{request.LoginKey}); // good for the next game server, too
    Send(PacketGCPhase{PHASE_SELECT});
    SyncTime();
}

// Decides a second login: the older connection stays if it answers a ping, and is cut if it is silent.
Task<> GameConnection::ReplaceOlderLogin(PacketCGLogin2 request)
{
    constexpr double Patience = 4, Pause = 0.1; // seconds
    Refuse<PacketCGLogin2>();
    const auto older = [&] { return _world.FindAccount(request.Username)->connection; };
    older()->Ping();
    for (const double end = Clock::RealTime() + Patience;
         older() && older()->UnansweredPings() && Clock::RealTime() < end;)
        co_await Delay(Pause);
    On(&GameConnection::Login);
    if (older() && !older()->UnansweredPings()) co_return Send(PacketGCLoginFailure{.Status = "ALREADY", .Reason = ""});
    if (older()) older()->Cut();
    Login(request);
}

void GameConnection::LeaveWorld()
{
    if (_account && _account->connection == this) _account->connection = nullptr;
    if (!std::erase(_world.players, this)) return;
    cards.Leave();
    exchange.Abandon();
    if (!travel.IsLeaving()) _character->invitations.clear(); // nobody will see those questions again
    friends.TellAll(MESSENGER_SUBHEADER_GC_LOGOUT);
    _world.EndDuels(_body->Vid());
    _character->info = CurrentInfo();
    _character->effects = _body->effects; // they go on running out
    Fights::EndAll(_world, *_body);       // otherwise the saved points would include temporary bonuses
    party.ApplyBonuses({});
    _world.Remove(std::exchange(_body, nullptr)->Vid());
    equipment.UpdateUpgrades();
    pet.Leave();
    _world.RefreshViews();
    if (const Guild* guild = _world.GuildOf(Id()))
        _world.SendToGuild(*guild, {.Subheader = GUILD_SUBHEADER_GC_LOGOUT, .GuildLogout = {{Id()}}});
    _world.TellParties();
}

void GameConnection::Update(Moment now)
{
    _character->days.insert(TodayUtc());
    party.Update();
    exchange.Update();
    recovery.Update(now);
    mining.Update(now);
    fishing.Update(now);
    skillPath.Remind(now);
    skillUse.SendWisp(now);
    cards.Update(now);
    pet.Update(now);
    guide.Update(now);
    travel.TouchGates(now);
}

void GameConnection::PassTime(uint32_t seconds)
{
    if (!_character || !_character->hasPlayed) return;
    _played += seconds;
    _character->info.PlayMinutes += _played / 60;
    _played %= 60;
    mailbox.DropOldMails();
    equipment.Age(seconds);
}

SimplePlayerInformation GameConnection::CurrentInfo() const
{
    SimplePlayerInformation info = _character->info;
    if (_body)
    {
        info.X = int32_t(_body->Destination().x);
        info.Y = int32_t(_body->Destination().y);
    }
    return info;
}

void GameConnection::SetPoint(EnumPointTypes type, int32_t value)
{
    const int32_t old = std::exchange(_character->points[size_t(type)], value);
    Send(PacketGCPointChange{_character->Vid(), false, type, WrapSubtract(value, old), value});
    if (type == POINT_ATT_GRADE_BONUS) SetPoint(POINT_ATT_BONUS, value); // the character window adds this one
    if (type == POINT_DEF_GRADE_BONUS || type == POINT_PARTY_DEF_GRADE) equipment.UpdateDefence();
}

std::array<int32_t, POINT_MAX_NUM> GameConnection::PermanentPoints() const
{
    auto own = _character->points;
    party.RemoveBonusesFrom(own);
    equipment.RemoveUpgradesFrom(own);
    if (!_body) return own;
    for (const StatusEffect& one : _body->effects)
        if (one.point != POINT_NONE) own[one.point] -= one.value;
    return own;
}

bool GameConnection::IsLucky(EnumPointTypes chance) const
{
    return _world.monsters.Happens(uint32_t(std::max(Point(chance), 0)));
}

void GameConnection::Inform(std::string_view key, std::initializer_list<std::string> arguments)
{
    Send(PacketGCChat{.Type = CHAT_TYPE_INFO, .Message = Token(key, arguments), .Buffer = {}});
}

void GameConnection::Command(std::string text)
{
    const bool asksForPassword = text == "ShowMeSafeboxPassword" || text == "ShowMeMallPassword";
    Send(PacketGCChat{.Type = CHAT_TYPE_COMMAND, .Message = std::move(text), .Buffer = {}});
    if (asksForPassword)
        Inform("SAY_STORAGE_PASSWORD", {_account->storagePassword}); // the password is shown nowhere else
}
}
