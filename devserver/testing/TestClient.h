#pragma once
#include "machine/Random.h"
#include "net/NetworkStream.h"
#include "net/packets/CGLogin.h"
#include "net/packets/GCLogin.h"
#include "testing/Script.h"

namespace DevServer::Testing
{
// Answers handshakes, key agreements and pings as the game does, and keeps the rest.
struct TestClient : NetworkStream
{
    using NetworkStream::NetworkStream;
    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override
    {
        switch (packet->OpCode)
        {
        case Opcode::HEADER_GC_HANDSHAKE:
        {
            const auto& handshake = packet->As<PacketGCHandshake>();
            if (phase == PHASE_SELECT) // the server repeats the time sync
                Send(PacketCGTimeSync{handshake.Handshake, handshake.Time, 0});
            else
                Send(PacketCGHandshake{handshake.Handshake, handshake.Time, 0});
            break;
        }
        case Opcode::HEADER_GC_KEY_AGREEMENT:
        {
            Key256 serverKey;
            std::copy_n(packet->As<PacketKeyAgreement>().Data.begin(), serverKey.size(), serverKey.begin());
            const auto agreed = KeyAgreement::With(serverKey);
            Channel()->CreateCipher(agreed.key, agreed.counter);
            PacketCGKeyAgreement answer{32, 32, {}}; // both are the length of the public key
            std::ranges::copy(agreed.publicKey, answer.Data.begin());
            Send(answer);
            break;
        }
        case Opcode::HEADER_GC_KEY_AGREEMENT_COMPLETED: break;
        case Opcode::HEADER_GC_PING: Send(PacketCGPong{}); break;
        case Opcode::HEADER_GC_PHASE: phase = packet->As<PacketGCPhase>().Type; break;
        default: packets.push_back(std::move(packet));
        }
    }
    // Events: "closed" by the client, because of invalid data; "lost" because the server has closed the connection.
    void OnDisconnect(bool) override { Platform::Testing::RecordEvent("closed"); }
    void OnConnectFailure() override { Platform::Testing::RecordEvent("failure"); }
    void OnConnectSuccess() override
    {
        Channel()->EventDisconnect.Add(*this, [](bool) { Platform::Testing::RecordEvent("lost"); });
    }

    // Runs frames until the server has sent this; what came before is dropped.
    template<class Record> Record WaitFor()
    {
        std::optional<Record> found;
        EXPECT_TRUE(Platform::Testing::FramesUntil([&] {
            while (!packets.empty() && !found)
            {
                if (packets.front()->OpCode == Record::Header) found = packets.front()->template As<Record>();
                packets.pop_front();
            }
            return found.has_value();
        })) << EnumName(Record::Header)
            << " never came";
        return found.value_or(Record{});
    }
    bool WaitForPhase(EnumNetworkPhase wanted)
    {
        return Platform::Testing::FramesUntil([&] { return phase == wanted; });
    }

    EnumNetworkPhase phase = PHASE_CLOSE;
    std::deque<std::unique_ptr<IncomingPacket>> packets;
    Lifetime Life;
};
}
