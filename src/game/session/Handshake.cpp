#include "session/Handshake.h"
#include "machine/Device.h"
#include "text/Encoding.h"

namespace GameMain
{
PacketCGClientVersion ClientVersionPacket()
{
    return {Lower(Device::PlatformName()), PacketCGClientVersion::VersionNumber(Device::Version()),
            Device::UniqueId().value_or("")};
}

std::optional<PacketCGKeyAgreement> AgreeOnKeys(ProtocolTcpChannel& channel, const PacketKeyAgreement& offer)
{
    Key256 serverKey;
    std::copy_n(offer.Data.begin(), serverKey.size(), serverKey.begin());
    try
    {
        const KeyAgreement agreed = KeyAgreement::With(serverKey);
        channel.CreateCipher(agreed.key, agreed.counter);
        const auto size = uint16_t(agreed.publicKey.size());
        PacketCGKeyAgreement reply{.AgreedLength = size, .DataLength = size};
        std::ranges::copy(agreed.publicKey, reply.Data.begin());
        return reply;
    }
    catch (const std::runtime_error& refused)
    {
        Log::Error("AgreeOnKeys - {}", refused.what());
        return {};
    }
}
}
