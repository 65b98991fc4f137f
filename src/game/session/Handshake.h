#pragma once
#include "core/Timer.h"
#include "net/NetworkStream.h"
#include "net/packets/CGLogin.h"
#include "net/packets/GCLogin.h"

// The handshake before the login, for the account and the game connection.
namespace GameMain
{
// The server's and the client's time at the last handshake, in milliseconds that wrap around.
struct ServerTimeSync
{
    uint32_t ChangeServerTime = 0, ChangeClientTime = 0;

    template<class Answer> Answer Reply(const PacketGCHandshake& handshake)
    {
        const uint32_t now = ElapsedTimer::GetMSec();
        if (handshake.Delta == 0) ChangeClientTime = now; // the first handshake
        const Answer answer{handshake.Handshake, handshake.Time, now - ChangeClientTime};
        *this = {handshake.Time + handshake.Delta, now};
        return answer;
    }
    void SetServerClock() const
    {
        ElapsedTimer::SetServerTime(ElapsedTimer::GetMSec() + ChangeServerTime - ChangeClientTime);
    }
};

PacketCGClientVersion OurVersion();

// Sets the connection's cipher and returns the client's answer. Null if the server's key is weak: the secret would be
// the same for everybody.
std::optional<PacketCGKeyAgreement> AgreeOnKeys(ProtocolTcpChannel& channel, const PacketKeyAgreement& offer);
}
