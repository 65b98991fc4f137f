#include "session/Handshake.h"
#include "machine/Device.h"
#include "text/Encoding.h"

namespace GameMain
{
PacketCGClientVersion OurVersion()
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
        PacketCGKeyAgreement answer{uint16_t(agreed.publicKey.size()), uint16_t(agreed.publicKey.size()), {}};
        std::ranges::copy(agreed.publicKey, answer.Data.begin());
        return answer;
    }
    catch (const std::runtime_error& refused)
    {
        Log::Error("AgreeOnKeys - {}", refused.what());
        return {};
    }
}
}
