#pragma once
#include "core/Timer.h"
#include "net/NetworkStream.h"
#include "net/packets/CGLogin.h"
#include "net/packets/GCLogin.h"

// What both connections do before anybody logs in.
namespace GameMain
{
// The server's clock and ours at the last handshake, milliseconds that wrap.
struct ServerTimeSync
{
    uint32_t ChangeServerTime = 0, ChangeClientTime = 0;

    template<class Answer> Answer Reply(const PacketGCHandshake& handshake)
    {
        const uint32_t now = ElapsedTimer::GetMSec();
        if (handshake.Delta == 0) ChangeClientTime = now; // the first one
        const Answer answer{handshake.Handshake, handshake.Time, now - ChangeClientTime};
        *this = {handshake.Time + handshake.Delta, now};
        return answer;
    }
    void SetServerClock() const { ElapsedTimer::SetServerTime(ElapsedTimer::GetMSec() + ChangeServerTime - ChangeClientTime); }
};

PacketCGClientVersion OurVersion();

// Gives the connection its cipher and makes our answer. None when the server's key gives everybody the same secret.
std::optional<PacketCGKeyAgreement> AgreeOnKeys(ProtocolTcpChannel& channel, const PacketKeyAgreement& offer);
}
