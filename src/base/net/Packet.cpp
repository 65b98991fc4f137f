#include "net/Packet.h"
#include "core/Log.h"

namespace VuriZaz
{
std::vector<uint8_t> Detail::Pack(const std::string& name, uint8_t header, PacketFraming size, const void* packet,
                                  void (*write)(const void*, PacketWriter&))
{
    try
    {
        PacketWriter writer;
        writer(header);
        if (size != PacketFraming::Static) writer(uint16_t(0));
        write(packet, writer);
        std::vector<uint8_t> bytes = std::move(writer.Bytes());
        if (size != PacketFraming::Static)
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
