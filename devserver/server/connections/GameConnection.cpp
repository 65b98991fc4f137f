#include "server/connections/GameConnection.h"
#include "runtime/Clock.h"
#include "runtime/Numbers.h"
#include "server/web/WebServices.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
void GameConnection::Welcome()
{
    On<PacketCGClientVersion>([](const PacketCGClientVersion&) {}); // any version may play
    On(&GameConnection::Login);
    Send(PacketGCPhase{PHASE_HANDSHAKE});
    ShakeHands([this] { Send(PacketGCPhase{PHASE_LOGIN}); });
}

GameConnection::~GameConnection() { LeaveWorld(); }

void GameConnection::Login(const PacketCGLogin2& request)
{
    const bool isValid = _world.loginKeys.IsValid(request.Username, request.LoginKey, request.SecurityKey);
    Account* account = isValid ? _world.FindAccount(request.Username) : nullptr;
    if (!account) return Send(PacketGCLoginFailure{.Status = "WRONGPWD", .Reason = ""});
    if (GameConnection* older = account->connection)
    {
        const bool isPlaying = older->CurrentCharacter() && !older->IsGone();
        if (isPlaying && older->_loginKey != request.LoginKey) // not a change of maps, but another login
        {
            void(ReplaceSilentLogin(request)); // goes on by itself
            return;
        }
        older->LeaveWorld(); // the player has changed to this connection
        older->Disconnect();
    }
    _account = account;
    _account->connection = this;
    _loginKey = request.LoginKey;
    RemoveHandlers<PacketCGLogin2>();
    SendCharacterList();
    Send(PacketGCLoginKey{request.LoginKey}); // good for the next game server, too
    Send(PacketGCPhase{PHASE_SELECT});
    SyncTime();
}

// Decides a second login: the older connection stays if it answers a ping, and is cut if it is silent.
Task<> GameConnection::ReplaceSilentLogin(PacketCGLogin2 request)
{
    constexpr double TimeToAnswer = 4, CheckInterval = 0.1; // seconds
    RemoveHandlers<PacketCGLogin2>();
    // The older connection may end while this function waits.
    const auto older = [&] { return _world.FindAccount(request.Username)->connection; };
    older()->Ping();
    const double end = Clock::RealTime() + TimeToAnswer;
    while (older() && older()->UnansweredPings() && Clock::RealTime() < end)
        co_await Delay(CheckInterval);
    On(&GameConnection::Login);
    if (older() && !older()->UnansweredPings()) co_return Send(PacketGCLoginFailure{.Status = "ALREADY", .Reason = ""});
    if (older()) older()->Disconnect();
    Login(request);
}

void GameConnection::LeaveWorld()
{
    if (_account && _account->connection == this) _account->connection = nullptr;
    const bool wasInGame = std::erase(_world.players, this) > 0;
    if (!wasInGame) return;
    cards.Leave();
    exchange.Abandon();
    const bool isChangingMaps = travel.IsLeaving();
    if (!isChangingMaps) _character->invitations.clear(); // nobody will see those questions again
    friends.NotifyFriends(MESSENGER_SUBHEADER_GC_LOGOUT);
    _world.duels.EndFor(_world, _body->Vid());
    _character->info = CurrentInfo();
    _character->effects = _body->effects;  // they go on running out
    StatusEffects::EndAll(_world, *_body); // otherwise the saved points would include temporary bonuses
    party.ApplyBonuses({});
    _world.Remove(_body->Vid());
    _body = nullptr;
    equipment.UpdateBonuses(/*withUpgrades=*/false);
    pet.Leave();
    _world.RefreshViews();
    if (const Guild* guild = _world.guilds.Of(Id()))
        Guilds::Send(_world, *guild, {.Subheader = GUILD_SUBHEADER_GC_LOGOUT, .GuildLogout = {{Id()}}});
    Parties::SendChanges(_world);
}

void GameConnection::Update(Milliseconds now)
{
    _character->playDays.insert(TodayUtc());
    party.Update();
    exchange.Update();
    recovery.Update(now);
    mining.Update(now);
    fishing.Update(now);
    skillPath.Update(now);
    skillUse.UpdateWisps(now);
    cards.Update(now);
    pet.Update(now);
    guide.Update(now);
    travel.EnterNearbyGate(now);
}

void GameConnection::PassTime(uint32_t seconds)
{
    if (!_character || !_character->hasPlayed) return;
    _uncountedSeconds += seconds;
    _character->info.PlayMinutes += _uncountedSeconds / 60;
    _uncountedSeconds %= 60;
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
    Send(PacketGCPointChange{_character->Vid(), /*IsBaseStat=*/false, type, WrapSubtract(value, old), value});
    if (type == POINT_ATT_GRADE_BONUS) SetPoint(POINT_ATT_BONUS, value); // clients add this one to the attack
    if (type == POINT_DEF_GRADE_BONUS || type == POINT_PARTY_DEF_GRADE) equipment.UpdateDefence();
}

std::array<int32_t, POINT_MAX_NUM> GameConnection::PermanentPoints() const
{
    auto points = _character->points;
    party.RemoveBonusesFrom(points);
    equipment.RemoveUpgradesFrom(points);
    if (!_body) return points;
    for (const StatusEffect& effect : _body->effects)
        if (effect.point != POINT_NONE) points[effect.point] -= effect.value;
    return points;
}

bool GameConnection::IsLucky(EnumPointTypes chance) const
{
    return _world.random.Chance(uint32_t(std::max(Point(chance), 0)));
}

void GameConnection::Inform(std::string_view key, std::initializer_list<std::string> arguments)
{
    Send(PacketGCChat{.Type = CHAT_TYPE_INFO, .Message = Token(key, arguments), .Buffer = {}});
}

void GameConnection::SendCommand(std::string text)
{
    Send(PacketGCChat{.Type = CHAT_TYPE_COMMAND, .Message = std::move(text), .Buffer = {}});
}
}
