#include "server/AccountVisitor.h"

namespace DevServer
{
void AccountVisitor::Welcome()
{
    On<PacketCGClientVersion>([](const PacketCGClientVersion&) {});
    On(&AccountVisitor::Login);
    ShakeHands([this] { Send(PacketGCPhase{PHASE_AUTH}); });
}

void AccountVisitor::Login(const PacketCGLogin3& request)
{
    const Account* account = _world.FindAccount(request._username);
    if (!account) return Send(PacketGCLoginFailure{._status = "NOID", ._reason = ""});
    if (request._password != Hex(Md5(BytesOf(account->password)))) return Send(PacketGCLoginFailure{._status = "WRONGPWD", ._reason = ""});
    Send(PacketGCAuthSuccess{_world.GrantKey(*account, request._securityKey), 1});
}
}
