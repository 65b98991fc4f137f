#include "server/GameVisitor.h"

namespace DevServer
{
void GameVisitor::Welcome()
{
    On<PacketCGClientVersion>([](const PacketCGClientVersion&) {});
    On(&GameVisitor::Login);
    Send(PacketGCPhase{PHASE_HANDSHAKE});
    ShakeHands([this] { Send(PacketGCPhase{PHASE_LOGIN}); });
}

void GameVisitor::Login(const PacketCGLogin2& request)
{
    _account = _world.Redeem(request.Username, request.LoginKey, request.SecurityKey);
    if (!_account) return Send(PacketGCLoginFailure{.Status = "WRONGPWD", .Reason = ""});
    OpenCharacters();
    Send(PacketGCLoginKey{request.LoginKey}); // good for the next game server, too
    Send(PacketGCPhase{PHASE_SELECT});
    SyncTime();
}
}
