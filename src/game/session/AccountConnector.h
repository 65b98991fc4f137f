#pragma once
#include "session/Handshake.h"

namespace GameMain
{
// The connection to an account server, which checks name and password and lets us into a game server. It handles each
// packet as it arrives. However a login ends without the server's word about it, the screens hear OnConnectFailure or OnExit.
class AccountConnector final : public NetworkStream, public Singleton<AccountConnector>
{
public:
    enum EnumAccountState : uint8_t { STATE_OFFLINE, STATE_HANDSHAKE, STATE_AUTH };

    AccountConnector();

    void SetLoginInfo(const std::string& username, const std::string& password);
    void ClearLoginInfo() { _password.clear(); }
    static std::string ComputeHash(std::string_view input) { return Hex(Md5(BytesOf(input))); }
    EnumAccountState GetState() const { return _state; }

    // Logs in at the account server, then goes on to the game server. Always true; ports as the server list has them.
    bool Connect(const std::string& address, int32_t port, const std::string& accountAddress, int32_t accountPort);
    void Disconnect() override;

    void OnConnectSuccess() override;
    void OnConnectFailure() override;
    void OnDisconnect(bool isRemote) override;
    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override;

private:
    using NetworkStream::Connect;
    bool Process(const IncomingPacket& packet); // false: it has no place here, or the line is useless now
    bool Answer(const char* failure, const auto& request);
    bool OnReceive_Phase(EnumNetworkPhase phase);
    bool Login();
    void OnReceive_AuthSuccess(const PacketGCAuthSuccess& packet);
    void OnReceive_AuthFailure(const PacketGCLoginFailure& packet);

    EnumAccountState _state = STATE_OFFLINE;
    bool _isLoggingIn = false;        // until the server has let us in or told why not
    std::string _username, _password; // its digest
    std::string _address;             // of the game server
    uint16_t _port = 0;
    ServerTimeSync _serverTimeSync;

public:
    Lifetime Life;
};
}
