#pragma once
#include "session/Handshake.h"

namespace GameMain
{
// The connection to the account server, which checks name and password and issues the login key for a game server. Each
// packet is handled as it arrives. If the connection ends before the server has accepted or refused the login,
// LoginEvents::OnConnectFailure or ProgramEvents::OnExit is raised. Despite its name, OnExit doesn't end the program.
class AccountConnector final : public NetworkStream, public Singleton<AccountConnector>
{
public:
    enum EnumAccountState : uint8_t { STATE_OFFLINE, STATE_HANDSHAKE, STATE_AUTH };

    AccountConnector();

    void SetLoginInfo(const std::string& username, const std::string& password);
    void ClearLoginInfo() { _password.clear(); }
    static std::string ComputeHash(std::string_view input) { return Hex(Md5(BytesOf(input))); } // 32 lower-case digits
    EnumAccountState GetState() const { return _state; }

    // Logs in at the account server, then connects to the game server. Always returns true; an invalid port raises
    // OnConnectFailure.
    bool Connect(const std::string& address, int32_t port, const std::string& accountAddress, int32_t accountPort);
    void Disconnect() override;

    void OnConnectSuccess() override;
    void OnConnectFailure() override;
    void OnDisconnect(bool isRemote) override;
    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override;

private:
    using NetworkStream::Connect;
    bool Process(const IncomingPacket& packet); // false = unexpected packet or unsent reply; the caller disconnects
    bool SendReply(const auto& reply, const char* logName);
    bool OnReceive_Phase(EnumNetworkPhase phase);
    bool Login();
    void OnReceive_AuthSuccess(const PacketGCAuthSuccess& packet);
    void OnReceive_AuthFailure(const PacketGCLoginFailure& packet);

    EnumAccountState _state = STATE_OFFLINE;
    bool _isLoggingIn = false;        // until the server accepts or refuses the login
    std::string _username, _password; // the password is stored as a digest
    std::string _address;             // of the game server, to which the client connects after the login
    uint16_t _port = 0;
    ServerTimeSync _serverTimeSync;

public:
    Lifetime Life; // event handlers of this object end with it
};
}
