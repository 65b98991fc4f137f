#include "server/connections/AccountConnection.h"

namespace DevServer
{
void AccountConnection::Welcome()
{
    On<PacketCGClientVersion>([](const PacketCGClientVersion&) {}); // any version may play
    On(&AccountConnection::Login);
    // Needs no PHASE_HANDSHAKE, unlike the game server: here, clients are in that phase from the beginning.
    ShakeHands([this] { Send(PacketGCPhase{PHASE_AUTH}); });
}

void AccountConnection::Login(const PacketCGLogin3& request)
{
    const Account* account = _world.FindAccount(request.Username);
    if (!account) return Send(PacketGCLoginFailure{.Status = "NOID", .Reason = ""});
    if (request.Password != Hex(Md5(BytesOf(account->password))))
        return Send(PacketGCLoginFailure{.Status = "WRONGPWD", .Reason = ""});
    Send(PacketGCAuthSuccess{.LoginKey = _world.loginKeys.Create(account->name, request.SecurityKey), .Result = 1});
}
}
