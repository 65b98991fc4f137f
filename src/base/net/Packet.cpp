#include "net/Packet.h"
#include "core/Log.h"

namespace VuriZaz
{
std::vector<uint8_t> Detail::Pack(const std::string& name, uint8_t header, PacketFraming framing, const void* packet,
                                  void (*write)(const void*, PacketWriter&))
{
    const bool hasLength = framing != PacketFraming::Static;
    try
    {
        PacketWriter writer;
        writer(header);
        if (hasLength) writer(uint16_t(0)); // filled in below
        write(packet, writer);
        std::vector<uint8_t> bytes = std::move(writer.Bytes());
        if (hasLength)
        {
            if (bytes.size() > UINT16_MAX)
                throw PacketError(fmt::format("{} bytes are more than a packet can say", bytes.size()));
            bytes[1] = uint8_t(bytes.size());
            bytes[2] = uint8_t(bytes.size() >> 8);
        }
        return bytes;
    }
    catch (const PacketError& e)
    {
        Log::Error("{}.Pack - {}", name, e.what());
        return {};
    }
}
}
