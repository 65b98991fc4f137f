#include "model/GameEventUIToUI.h"
#include "model/GamePlayer.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/LoginEvents.h"
#include "session/GameNetworkStream.h"
#include "webapi/AccountDigest.h"

namespace GameMain
{
void GameNetworkStream::SetLoginInfo(const std::string& username, const std::string& password)
{
    _username = username;
    _password = password;
    // Web services need a digest long after the password has been cleared.
    API::AccountDigest::SetLogin(username, password);
}

bool GameNetworkStream::SendLoginPacket(const std::string& username, const std::string& password)
{
    const bool isSent = Send(PacketCGLogin2{username, _loginKey, _securityKey, password});
    // In spite of its text, this is about the login at the game server.
    if (!isSent) Log::Error("AccountConnector.SendLoginPacket - SendLogin Error.");
    return isSent;
}

// During the handshake phase the server expects a handshake as the reply, later a time sync.
template<> void GameNetworkStream::Recv(const PacketGCHandshake& packet)
{
    const bool isSent = _phase == Phase_Handshake ? Send(_serverTimeSync.Synchronize<PacketCGHandshake>(packet))
                                                  : Send(_serverTimeSync.Synchronize<PacketCGTimeSync>(packet));
    if (isSent) Timer::Instance().SetBaseTime(); // nothing reads this time yet
}

// The server has accepted a time sync. In the handshake phase, PacketKeyAgreement sets the clock instead.
template<> void GameNetworkStream::Recv(const PacketGCBlank&) { _serverTimeSync.SetServerClock(); }

template<> void GameNetworkStream::Recv(const PacketKeyAgreement& packet)
{
    _serverTimeSync.SetServerClock();
    if (const auto reply = AgreeOnKeys(*Channel(), packet); reply && Send(*reply)) return;
    Disconnect();
    OnConnectFailure();
}

template<> void GameNetworkStream::Recv(const PacketGCLoginSuccess& packet)
{
    _characters = packet;
    if (!DirectEnterMode_IsSet()) GameEventUIToUI::Instance().Refresh(); // does nothing yet
}

template<> void GameNetworkStream::Recv(const PacketGCLoginFailure& packet)
{
    LoginEvents::Instance().OnLoginFailure(packet.Status, packet.IsBlocked, packet.Reason, packet.Time);
}

template<> void GameNetworkStream::Recv(const PacketGCEmpire& packet)
{
    _empireId = packet.Empire;
    ConnectionEvents::Instance().OnEmpireChange(packet.Empire);
}

template<> void GameNetworkStream::Recv(const PacketGCLoginKey& packet) { _loginKey = packet.LoginKey; }

void GameNetworkStream::RegisterLoginHandlers()
{
    On<PacketGCHandshake>({Phase_Handshake, Phase_Select, Phase_Game});
    On<PacketGCBlank>({Phase_Select, Phase_Game});
    On<PacketKeyAgreement>({Phase_Handshake});
    Ignore(Phase_Handshake, {Opcode::HEADER_GC_KEY_AGREEMENT_COMPLETED}); // handled by the channel
    On<PacketGCLoginSuccess>({Phase_Login, Phase_Select});
    On<PacketGCLoginSuccess>({Phase_Login}, Opcode::HEADER_GC_LOGIN_SUCCESS3);
    On<PacketGCLoginFailure>({Phase_Login});
    On<PacketGCEmpire>({Phase_Login, Phase_Select});
    On<PacketGCLoginKey>({Phase_Login});
}

void GameNetworkStream::SetGuildId(uint32_t guildId)
{
    for (size_t i = 0; i < _characters.GuildIds.size(); ++i)
        if (_characters.SimplePlayerInformation[i].Name == GamePlayer::Instance().GetName())
            _characters.GuildIds[i] = guildId;
}

uint32_t GameNetworkStream::GetAccountCharacterSlotData(size_t index, EnumAccountCharacterSlot slot) const
{
    if (index >= _characters.SimplePlayerInformation.size()) return 0;
    const SimplePlayerInformation& character = _characters.SimplePlayerInformation[index];
    switch (slot)
    {
    case ACCOUNT_CHARACTER_SLOT_ID: return character.Id;
    case ACCOUNT_CHARACTER_SLOT_RACE: return uint32_t(character.Job);
    case ACCOUNT_CHARACTER_SLOT_LEVEL: return character.Level;
    case ACCOUNT_CHARACTER_SLOT_STR: return character.Stat_STR;
    case ACCOUNT_CHARACTER_SLOT_DEX: return character.Stat_DEX;
    case ACCOUNT_CHARACTER_SLOT_HTH: return character.Stat_VIT;
    case ACCOUNT_CHARACTER_SLOT_INT: return character.Stat_INT;
    case ACCOUNT_CHARACTER_SLOT_PLAYTIME: return character.PlayMinutes;
    case ACCOUNT_CHARACTER_SLOT_FORM: return character.MainPartId;
    case ACCOUNT_CHARACTER_SLOT_PORT: return character.Port;
    case ACCOUNT_CHARACTER_SLOT_GUILD_ID: return _characters.GuildIds[index];
    case ACCOUNT_CHARACTER_SLOT_CHANGE_NAME_FLAG: return character.ChangeName;
    case ACCOUNT_CHARACTER_SLOT_HAIR: return uint32_t(character.HairPartId);
    case ACCOUNT_CHARACTER_SLOT_ACCE: return uint32_t(character.AccePartId);
    default: return 0;
    }
}

std::string GameNetworkStream::GetAccountCharacterSlotDataStr(size_t index, EnumAccountCharacterSlot slot) const
{
    if (index >= _characters.SimplePlayerInformation.size()) return {};
    const SimplePlayerInformation& character = _characters.SimplePlayerInformation[index];
    switch (slot)
    {
    case ACCOUNT_CHARACTER_SLOT_NAME: return character.Name;
    case ACCOUNT_CHARACTER_SLOT_GUILD_NAME: return _characters.GuildNames[index].Value;
    case ACCOUNT_CHARACTER_SLOT_ADDR: return AddressText(character.Addr);
    default: return {};
    }
}
}
