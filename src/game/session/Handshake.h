#pragma once
#include "core/Timer.h"
#include "net/NetworkStream.h"
#include "net/packets/CGLogin.h"
#include "net/packets/GCLogin.h"

// The handshake before the login, for the account and the game connection.
namespace GameMain
{
// Synchronises the client's idea of the server's clock. Times are milliseconds that wrap around.
struct ServerTimeSync
{
    uint32_t ChangeServerTime = 0, ChangeClientTime = 0; // both clocks at the last handshake

    // Remembers both clocks, and returns the reply: a PacketCGHandshake or PacketCGTimeSync.
    template<class Reply> Reply Synchronize(const PacketGCHandshake& handshake)
    {
        const uint32_t now = ElapsedTimer::GetMSec();
        if (handshake.Delta == 0) ChangeClientTime = now; // the first handshake
        const Reply reply{handshake.Handshake, handshake.Time, now - ChangeClientTime};
        *this = {handshake.Time + handshake.Delta, now};
        return reply;
    }
    void SetServerClock() const
    {
        ElapsedTimer::SetServerTime(ElapsedTimer::GetMSec() + ChangeServerTime - ChangeClientTime);
    }
};

PacketCGClientVersion ClientVersionPacket();

// Sets the connection's cipher and returns the client's reply. Null if the server's key is weak: the secret would be
// the same for every client.
std::optional<PacketCGKeyAgreement> AgreeOnKeys(ProtocolTcpChannel& channel, const PacketKeyAgreement& offer);
}
