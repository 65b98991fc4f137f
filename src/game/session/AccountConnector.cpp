#include "session/AccountConnector.h"
#include "core/EnumHelper.h"
#include "log/Crash.h"
#include "machine/Random.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/LoginEvents.h"
#include "model/events/ProgramEvents.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
AccountConnector::AccountConnector() : NetworkStream("Login") { Log::Info("Account connector initialized."); }

void AccountConnector::SetLoginInfo(const std::string& username, const std::string& password)
{
    _username = username;
    _password = ComputeHash(password);
}

bool AccountConnector::Connect(const std::string& address, int32_t port, const std::string& accountAddress,
                               int32_t accountPort)
{
    const auto isPort = [](int32_t number) { return number > 0 && number <= UINT16_MAX; };
    if (!isPort(port) || !isPort(accountPort))
    {
        Log::Error("AccountConnector.Connect(port={}, accountPort={}) - No such port", port, accountPort);
        Disconnect();
        OnConnectFailure();
        return true;
    }
    _address = address;
    _port = uint16_t(port);
    _isLoggingIn = true;
    BeginConnect(accountAddress, uint16_t(accountPort));
    return true;
}

void AccountConnector::Disconnect()
{
    NetworkStream::Disconnect();
    _state = STATE_OFFLINE;
}

void AccountConnector::OnConnectSuccess()
{
    Channel()->EventDisconnect.Add(*this, [this](bool isRemote) { OnDisconnect(isRemote); });
    _state = STATE_HANDSHAKE;
}

// The next two functions clear the password before they raise their event: a listener may start the next login at once.
void AccountConnector::OnConnectFailure()
{
    _state = STATE_OFFLINE;
    _isLoggingIn = false;
    ClearLoginInfo();
    GameNetworkStream::Instance().ClearLoginInfo();
    LoginEvents::Instance().OnConnectFailure();
}

void AccountConnector::OnDisconnect(bool)
{
    _state = STATE_OFFLINE;
    ClearLoginInfo();
    GameNetworkStream::Instance().ClearLoginInfo();
    if (std::exchange(_isLoggingIn, false)) ProgramEvents::Instance().OnExit(); // only reports the lost connection
}

void AccountConnector::ProcessPacket(std::unique_ptr<IncomingPacket> packet)
{
    if (_state == STATE_OFFLINE) return;
    try
    {
        if (Process(*packet)) return;
        Disconnect();
        OnDisconnect(false);
    }
    catch (const std::exception& failure)
    {
        Log::Error("AccountConnector - {} failed in state {}: {}",
                   EnumHelper<Opcode::Response>::GetName(Opcode::Response(packet->OpCode)), int(_state),
                   failure.what());
        Crash::Report(failure);
    }
}

bool AccountConnector::Process(const IncomingPacket& packet)
{
    using namespace Opcode;
    const bool isAuth = _state == STATE_AUTH;
    switch (packet.OpCode)
    {
    case HEADER_GC_PING: return SendReply(PacketCGPong{}, "OnReceive_Ping - Send Pong");
    case HEADER_GC_HANDSHAKE:
        return SendReply(_serverTimeSync.Synchronize<PacketCGHandshake>(packet.As<PacketGCHandshake>()),
                         "OnReceive_Handshake - Send Handshake");
    case HEADER_GC_KEY_AGREEMENT:
    {
        _serverTimeSync.SetServerClock();
        const auto& offer = packet.As<PacketKeyAgreement>();
        if (offer.AgreedLength == 0) return false; // the server refuses the connection
        const auto reply = AgreeOnKeys(*Channel(), offer);
        return reply && SendReply(*reply, "OnReceive_KeyAgreement - SendKeyAgreement");
    }
    case HEADER_GC_KEY_AGREEMENT_COMPLETED: return true; // handled by the channel
    case HEADER_GC_PHASE: return OnReceive_Phase(packet.As<PacketGCPhase>().Type);
    case HEADER_GC_AUTH_SUCCESS:
        if (isAuth)
        {
            OnReceive_AuthSuccess(packet.As<PacketGCAuthSuccess>());
            return true;
        }
        break;
    case HEADER_GC_LOGIN_FAILURE:
        if (isAuth)
        {
            OnReceive_AuthFailure(packet.As<PacketGCLoginFailure>());
            return true;
        }
        break;
    default: break;
    }
    Log::Error("AccountConnector.Process_State_{} - Unknown Opcode: {}", isAuth ? "Auth" : "Handshake",
               EnumHelper<Response>::GetName(Response(packet.OpCode)));
    return false;
}

bool AccountConnector::SendReply(const auto& reply, const char* logName)
{
    const bool isSent = Send(reply);
    if (!isSent) Log::Error("AccountConnector.{} Error.", logName);
    return isSent;
}

bool AccountConnector::OnReceive_Phase(EnumNetworkPhase phase)
{
    ConnectionEvents::Instance().OnAccountPhaseChanged(phase);
    if (phase == PHASE_HANDSHAKE) _state = STATE_HANDSHAKE;
    return phase != PHASE_AUTH || Login();
}

bool AccountConnector::Login()
{
    if (!SendReply(ClientVersionPacket(), "OnReceive_Phase - Opcode.Request.HEADER_CG_VERSION")) return false;

    std::array<uint32_t, 4> securityKey;
    std::memcpy(securityKey.data(), Random::SecureBytes(sizeof securityKey).data(), sizeof securityKey);
    GameNetworkStream& game = GameNetworkStream::Instance();
    game.SetSecurityKey(securityKey);
    const PacketCGLogin3 login{_username, std::exchange(_password, {}), securityKey};
    game.ClearLoginInfo(); // passwords are cleared as soon as they aren't needed
    if (!SendReply(login, "OnReceive_Phase - Opcode.Request.HEADER_CG_LOGIN3")) return false;
    _state = STATE_AUTH;
    return true;
}

void AccountConnector::OnReceive_AuthSuccess(const PacketGCAuthSuccess& packet)
{
    _isLoggingIn = false;
    const auto channel = Channel();
    if (packet.Result)
    {
        LoginEvents::Instance().OnLoginSuccess();
        GameNetworkStream& game = GameNetworkStream::Instance();
        game.SetLoginKey(packet.LoginKey);
        game.BeginConnect(_address, _port);
    }
    else
        // This code stands for a refusal without a reason.
        LoginEvents::Instance().OnLoginFailure(std::string("BESAMEKEY"), false, std::string(), 0u);
    if (Channel() == channel) Disconnect(); // unless a listener has already started the next login
}

// The connection stays open; the next login replaces it.
void AccountConnector::OnReceive_AuthFailure(const PacketGCLoginFailure& packet)
{
    _isLoggingIn = false;
    LoginEvents::Instance().OnLoginFailure(packet.Status, packet.IsBlocked, packet.Reason, packet.Time);
}
}
